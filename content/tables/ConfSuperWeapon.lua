-- The super weapons at every level: sn = 100 * (type - 1) + level. Their units and weapons grow by themselves.
local OIL, STEEL = 4, 5
local LEVELS = 5
-- By type: its unit on land and at sea.
local units = { { 1018, 1019 }, { 1021, 1022 } }

local rows = {}
for type, unit in ipairs(units) do
    for level = 1, LEVELS do
        local sn = 100 * (type - 1) + level
        local next = level < LEVELS and sn + 1 or 0
        rows[#rows + 1] = {
            sn = sn, type = type, actorSn = unit[1] + 100 * (level - 1), actorSnSea = unit[2] + 100 * (level - 1), level = level,
            nextLevel = next, maxLevel = LEVELS, nextLevelSn = next, maxLevelSn = sn - level + LEVELS,
            upgradeResource = OIL, upgradeCost = 4000 * level, upgradeResource2 = STEEL, upgradeCost2 = 1500 * level,
        }
    end
end
return rows
