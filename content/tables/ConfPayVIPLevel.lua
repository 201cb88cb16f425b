-- The VIP window's pages tell of the privileges that hold.
local rows = {}
for i, level in ipairs(require "tables.ConfVIPPrivilege") do
    rows[i] = { sn = level.sn, grade = level.grade, vipName = level.vipName, desc = level.desc, vipShopItemSn = level.vipShopItemSn, vipValue = level.vipValue }
end
return rows
