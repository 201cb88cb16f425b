-- The Colossus at every level. Its unit and weapons grow by themselves; at sea it is dropped on the beach.
local OIL, STEEL = 4, 5
local ON_LAND, AT_SEA = 1018, 1019
local LEVELS = 5

local rows = {}
for level = 1, LEVELS do
    local next = level < LEVELS and level + 1 or 0
    rows[level] = {
        sn = level, type = 1, actorSn = ON_LAND + 100 * (level - 1), actorSnSea = AT_SEA + 100 * (level - 1), level = level,
        nextLevel = next, maxLevel = LEVELS, nextLevelSn = next, maxLevelSn = LEVELS,
        upgradeResource = OIL, upgradeCost = 4000 * level, upgradeResource2 = STEEL, upgradeCost2 = 1500 * level,
    }
end
return rows
