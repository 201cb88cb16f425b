-- Every building at every level. A row's price, time and conditions are those of the step to the next level.
local GOLD, OIL, STEEL, CRYSTAL, POWER, SEA_GOLD, SEA_OIL = 3, 4, 5, 6, 7, 1001, 1002
local HEADQUARTERS, ARMY, COMMON, DEFENCE, WALL, COLLECTOR, STORAGE, SEA = 1, 2, 3, 7, 8, 10, 11, 12

-- Prices and times grow by half from level to level, what a building does by a quarter.
local function steps(first, level, factor) return math.floor(first * factor ^ (level - 1) / 10 + 0.5) * 10 end

-- type, name, description, class, levels, size, price {resource, amount ...}, seconds, the rest of its fields;
-- in "grows" they grow with the level.
local kinds = {
    { 1, "Headquarters", "The heart of your base. Nothing can be higher than it.", HEADQUARTERS, 10, 5, { GOLD, 400, STEEL, 200 }, 60,
      grows = { hp = 4000, maxStoredResource1 = 5000, maxStoredResource2 = 5000 }, storedResourceType1 = GOLD, storedResourceType2 = STEEL },
    { 2, "Assembly yard", "Here a squad waits for its orders.", ARMY, 10, 4, { GOLD, 200 }, 40, grows = { hp = 900 }, housingSpace = 20 },
    { 3, "Bunker", "What lies down here no raider finds.", COMMON, 10, 3, { GOLD, 300, STEEL, 150 }, 60, grows = { hp = 2000 }, reservePercentage = 10, townHallLevel = 2 },
    { 5, "Research agency", "Better weapons begin on paper.", COMMON, 10, 4, { GOLD, 300, CRYSTAL, 40 }, 60, grows = { hp = 1000 } },
    { 8, "Fence", "Slows down who wants to come in.", WALL, 1, 1, {}, 0, grows = { hp = 500 } },
    { 11, "Rally flag", "Where your squads gather.", COMMON, 1, 2, {}, 0, grows = { hp = 300 } },
    { 27, "Weapon command", "Calls fire from afar in a battle.", COMMON, 10, 4, { GOLD, 300, POWER, 50 }, 60, grows = { hp = 1000 } },
    { 31, "Barracks", "Trains infantry.", ARMY, 10, 4, { GOLD, 250 }, 45, grows = { hp = 900 } },
    { 37, "Titanium smelter", "Turns ore into the hardest metal.", COMMON, 5, 4, { STEEL, 900 }, 300, grows = { hp = 900 }, townHallLevel = 4 },

    { 21, "Gold mine", "Brings in gold, hour after hour.", COLLECTOR, 10, 3, { OIL, 100 }, 20,
      grows = { hp = 500, resourcePerHour = 240, resourceMax = 960 }, producesResource = GOLD },
    { 22, "Oil pump", "Brings in oil, hour after hour.", COLLECTOR, 10, 3, { GOLD, 120 }, 20,
      grows = { hp = 500, resourcePerHour = 200, resourceMax = 800 }, producesResource = OIL },
    { 23, "Steel works", "Brings in steel, hour after hour.", COLLECTOR, 10, 3, { GOLD, 150 }, 30,
      grows = { hp = 600, resourcePerHour = 160, resourceMax = 640 }, producesResource = STEEL },
    { 24, "Crystal drill", "Brings in crystals, slowly.", COLLECTOR, 10, 3, { GOLD, 200, STEEL, 100 }, 60,
      grows = { hp = 600, resourcePerHour = 40, resourceMax = 160 }, producesResource = CRYSTAL, townHallLevel = 2 },
    { 25, "Power plant", "Charges the weapon command.", COLLECTOR, 10, 3, { OIL, 200, STEEL, 100 }, 60,
      grows = { hp = 600, resourcePerHour = 60, resourceMax = 240 }, producesResource = POWER, townHallLevel = 2 },

    { 41, "Gold vault", "Keeps gold, and a part of it safe from raids.", STORAGE, 10, 3, { OIL, 150 }, 30,
      grows = { hp = 1200, maxStoredResource1 = 6000 }, storedResourceType1 = GOLD, reservePercentage = 20 },
    { 42, "Oil tank", "Keeps oil, and a part of it safe from raids.", STORAGE, 10, 3, { GOLD, 150 }, 30,
      grows = { hp = 1100, maxStoredResource1 = 6000 }, storedResourceType1 = OIL, reservePercentage = 20 },
    { 43, "Steel store", "Keeps steel, and a part of it safe from raids.", STORAGE, 10, 3, { GOLD, 200 }, 30,
      grows = { hp = 1300, maxStoredResource1 = 5000 }, storedResourceType1 = STEEL, reservePercentage = 20 },

    { 51, "Gun tower", "Watches all around and fires at what comes near.", DEFENCE, 10, 2, { GOLD, 250, STEEL, 100 }, 45,
      grows = { hp = 1400, damage = 40 }, defenceTower = 1, groundTargets = 1, maxAttackRange = 9 },
    { 52, "Pillbox", "A squad inside fights from behind thick walls.", DEFENCE, 10, 3, { GOLD, 300, STEEL, 150 }, 60, grows = { hp = 2400 }, housingSpace = 6 },

    { 71, "Dock", "Opens the sea: ships, islands, trade.", SEA, 5, 6, { STEEL, 1200, SEA_GOLD, 100 }, 600, grows = { hp = 3000 }, townHallLevel = 4 },
    { 72, "Landing ship", "Carries a squad over the water.", SEA, 5, 4, { STEEL, 800, SEA_OIL, 100 }, 300, grows = { hp = 1500 }, townHallLevel = 4, seaDockLevel = 1 },
    { 73, "Harbour yard", "Here ships wait for their orders.", SEA, 5, 4, { STEEL, 600 }, 300, grows = { hp = 1200 }, housingSpace = 20, townHallLevel = 4, seaDockLevel = 1 },
}

local rows = {}
for _, kind in ipairs(kinds) do
    local type, name, description, class, levels, size, price, seconds = unpack(kind, 1, 8)
    for level = 1, levels do
        local sn = type * 10000 + 1000 + level
        local row = {
            sn = sn, name = name, infoDesc = description, buildingClass = class, buildingType1 = type, buildingType2 = 1, level = level,
            nextLevelSn = level < levels and sn + 1 or 0, maxLevelSn = sn - level + levels, width = size, height = size,
            townHallLevel = level, upgradeTime = steps(seconds, level, 1.8), buildExp = 5 * level, destroyPoint = 1,
        }
        for i = 1, #price, 2 do
            row["upgradeResource" .. (i + 1) / 2] = price[i]
            row["upgradeCost" .. (i + 1) / 2] = steps(price[i + 1], level, 1.5)
        end
        for field, first in pairs(kind.grows) do row[field] = steps(first, level, 1.25) end
        for field, value in pairs(kind) do
            if _G.type(field) == "string" and field ~= "grows" then row[field] = math.max(value, row[field] or value) end
        end
        rows[#rows + 1] = row
    end
end
return rows
