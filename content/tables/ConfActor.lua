-- Every unit at every level; the levels of one lie 100 apart. A row's upgrade price is that of the step to the next.
local GOLD, OIL, STEEL = 3, 4, 5
local BARRACKS, DOCK = 31, 71
local LEVELS = 5

-- category, name, description, size, training price {resource, amount ...}, seconds, hit points, damage, speed, who unlocks its levels
local kinds = {
    { 1, "Rifleman", "Cheap, quick to train and strong in numbers.", 1, { GOLD, 20 }, 2, 140, 30, 200, BARRACKS },
    { 2, "Gunner", "Takes the hits that others can't.", 4, { GOLD, 90, OIL, 20 }, 9, 1000, 20, 160, BARRACKS },
    { 3, "Tank", "Slow, and nothing stands in its way for long.", 10, { OIL, 300, STEEL, 80 }, 30, 2200, 150, 120, BARRACKS },
    { 4, "Patrol boat", "Keeps the coast clear.", 5, { OIL, 150, STEEL, 40 }, 20, 900, 80, 240, DOCK },
}

local rows = {}
for _, kind in ipairs(kinds) do
    local category, name, description, size, price, seconds, hp, damage, speed, building = unpack(kind)
    for level = 1, LEVELS do
        local sn = 1000 + category + 100 * (level - 1)
        local strength = 1 + (level - 1) / 5
        rows[#rows + 1] = {
            sn = sn, name = name, infoDesc = description, category = category, icon = category, level = level, population = size,
            nextLevelSn = level < LEVELS and sn + 100 or 0, maxLevelSn = sn + 100 * (LEVELS - level),
            barrackBuildingType = building, barrackLevel = level, laboratoryLevel = level,
            trainingTime = seconds, trainingResource = price[1], trainingCost = math.floor(price[2] * strength), trainingResource2 = price[3], trainingCost2 = price[4],
            upgradeResource = GOLD, upgradeCost = 500 * category * level, upgradeTime = 120 * level, upgradeExp = 5 * level,
            hp = math.floor(hp * strength), damage1 = math.floor(damage * strength), runSpeed = speed,
        }
    end
end
return rows
