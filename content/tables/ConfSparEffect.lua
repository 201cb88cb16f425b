-- The effects that each statue may draw, and how often. rows.amounts has their amounts, for ConfSparAttribute.
-- By kind: the effect, its amount in bronze, its weight. A better metal doubles and trebles the amount.
local ofKind = {
    { { 6001, 5, 3 }, { 5001, 4, 2 } },
    { { 13001, 4, 3 }, { 14001, 3, 2 } },
    { { 1001, 10, 3 }, { 2001, 10, 3 }, { 3001, 10, 3 }, { 4001, 6, 1 } },
    { { 7001, 3, 2 }, { 9001, 15, 3 } },
}

local words = {}
for _, type in ipairs(require "tables.ConfEffectType") do words[type.sn] = type.effectInfo end

local rows = { amounts = {} }
for _, statue in ipairs(require "tables.ConfDeco") do
    for _, effect in ipairs(ofKind[statue.buildingType2]) do
        local sn, type, amount = #rows + 1, effect[1], effect[2] * statue.grade
        rows[sn] = { sn = sn, statueId = statue.sn, effectId = sn, effectTypeId = type, weight = effect[3], desc = words[type]:format(amount) }
        rows.amounts[sn] = amount
    end
end
return rows
