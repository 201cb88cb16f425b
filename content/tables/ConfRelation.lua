-- The strengthened forms of each level of a skill.
local rows, ofSkill = {}, {}
for _, variant in ipairs((require "tables.ConfSkill").variants()) do
    local row = ofSkill[variant.of.sn] or { sn = variant.of.sn }
    if not ofSkill[row.sn] then ofSkill[row.sn], rows[#rows + 1] = row, row end
    row["skillSn" .. variant.option] = variant.sn
end
return rows
