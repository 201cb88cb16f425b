-- Every building at every level. A row's price, time and conditions are those of the step to the next level.
local weapons = require "tables.ConfWeapon"

local GOLD, OIL, STEEL, CRYSTAL, POWER, LOAD, SEA_GOLD, SEA_OIL = 3, 4, 5, 6, 7, 8, 1001, 1002
local HEADQUARTERS, ARMY, COMMON, WALL, DEFENCE, MINE, PRODUCER, STORAGE, SEA, TRAINING = 1, 2, 3, 6, 7, 9, 10, 11, 12, 18
local CELL = 80                     -- ranges count so many to a cell
local DOME, DOCK, BOSS, BOSS_CANNON, BOSS_ROCKETS = 10, 71, 90, 91, 92

-- The lines of a building's panels: rows of ConfBuildAttributeInfo.
local HIT_POINTS, DAMAGE, HOUSING, PROTECTION, COMMAND_POINTS, STATUES, LEVELS_IN_REACH, COLOSSUS = 1, 14, 16, 17, 18, 43, 45, 60
local OUTPUT = { [GOLD] = 2, [OIL] = 3, [CRYSTAL] = 4, [STEEL] = 5, [POWER] = 38 }
local CAPACITY = { [GOLD] = 6, [OIL] = 7, [CRYSTAL] = 8, [STEEL] = 9 }
local STORED = { [GOLD] = 10, [OIL] = 11, [CRYSTAL] = 12, [STEEL] = 13, [LOAD] = 39, [POWER] = 40, [SEA_GOLD] = 49, [SEA_OIL] = 50 }

-- Prices and times grow by half from level to level, what a building does by a quarter.
local function steps(first, level, factor) return math.floor(first * factor ^ (level - 1) / 10 + 0.5) * 10 end

-- type, name, description, class, levels, size, price {resource, amount ...}, seconds, the rest of its fields;
-- in "grows" they grow with the level, and by what "gains" says with each one. "from" is the
-- level of the headquarters that it needs to be built.
local kinds = {
    { 1, "Headquarters", "The heart of your base. Others can be one level higher, no more.", HEADQUARTERS, 10, 5, { GOLD, 400, STEEL, 200 }, 60,
      specialDesc = "Whoever destroys it wins a star.",
      grows = { hp = 4000, maxStoredResource1 = 25000, maxStoredResource2 = 25000, maxStoredResource3 = 8000, maxStoredResource4 = 1000 },
      storedResourceType1 = GOLD, storedResourceType2 = OIL, storedResourceType3 = STEEL, storedResourceType4 = CRYSTAL, hqActorSn = 99901 },
    { 2, "Assembly yard", "Here a squad waits for its orders.", ARMY, 10, 4, { GOLD, 200 }, 40,
      grows = { hp = 900 }, housingSpace = 20, gains = { housingSpace = 2 }, forbidenAreaWidth = 0 },
    { 11, "Rally flag", "Its guards defend the base, and patrol from flag to flag.", ARMY, 3, 3, { GOLD, 150 }, 30,
      grows = { hp = 300 }, housingSpace = 8, forbidenAreaWidth = 0 },
    { 3, "Bunker", "What lies down here no raider finds.", COMMON, 10, 3, { GOLD, 300, STEEL, 150 }, 60,
      grows = { hp = 2000 }, reservePercentage = 10, gains = { reservePercentage = 2 }, from = 2, lines = { PROTECTION } },
    { 5, "Research agency", "Better weapons begin on paper.", COMMON, 10, 4, { GOLD, 300, CRYSTAL, 40 }, 60, grows = { hp = 1000 } },
    { 27, "Weapon command", "Calls fire from afar in a battle.", COMMON, 10, 4, { GOLD, 300, POWER, 50 }, 60,
      grows = { hp = 1000, commandPoint = 30 }, lines = { COMMAND_POINTS, COLOSSUS } },
    { 30, "Radar", "Sees through the clouds of the world map.", COMMON, 10, 3, { GOLD, 250, STEEL, 50 }, 40, grows = { hp = 800 } },
    { 37, "Titanium smelter", "Casts statues of the hardest metal.", COMMON, 5, 4, { STEEL, 900 }, 300,
      grows = { hp = 900 }, statueMaxNum = 3, gains = { statueMaxNum = 1 }, from = 4, lines = { STATUES } },
    { 31, "Barracks", "Trains infantry.", TRAINING, 10, 4, { GOLD, 250 }, 45, grows = { hp = 900 } },
    { 32, "Vehicle factory", "Builds jeeps, tanks and guns.", TRAINING, 10, 4, { OIL, 400, STEEL, 200 }, 90, grows = { hp = 1200 }, from = 2 },
    { 33, "Airfield", "Builds what flies.", TRAINING, 10, 4, { OIL, 800, STEEL, 400 }, 180, grows = { hp = 1000 }, from = 4 },

    { 18, "Gold mine", "Brings in gold, hour after hour.", PRODUCER, 10, 3, { OIL, 100 }, 20,
      grows = { hp = 500, resourcePerHour = 240, resourceMax = 960 }, producesResource = GOLD },
    { 20, "Oil pump", "Brings in oil, hour after hour.", PRODUCER, 10, 3, { GOLD, 120 }, 20,
      grows = { hp = 500, resourcePerHour = 200, resourceMax = 800 }, producesResource = OIL },
    { 25, "Steel works", "Brings in steel, hour after hour.", PRODUCER, 10, 3, { GOLD, 150 }, 30,
      grows = { hp = 600, resourcePerHour = 160, resourceMax = 640 }, producesResource = STEEL },
    { 23, "Power plant", "Charges the weapon command.", PRODUCER, 10, 3, { OIL, 200, STEEL, 100 }, 60,
      grows = { hp = 600, resourcePerHour = 60, resourceMax = 240 }, producesResource = POWER, from = 2 },
    { 29, "Crystal drill", "Brings in crystals, slowly.", PRODUCER, 10, 3, { GOLD, 200, STEEL, 100 }, 60,
      grows = { hp = 600, resourcePerHour = 40, resourceMax = 160 }, producesResource = CRYSTAL, from = 2 },

    { 19, "Gold vault", "Keeps gold, and a part of it safe from raids.", STORAGE, 10, 3, { OIL, 150 }, 30,
      grows = { hp = 1200, maxStoredResource1 = 15000 }, storedResourceType1 = GOLD, reservePercentage = 20 },
    { 21, "Oil tank", "Keeps oil, and a part of it safe from raids.", STORAGE, 10, 3, { GOLD, 150 }, 30,
      grows = { hp = 1100, maxStoredResource1 = 15000 }, storedResourceType1 = OIL, reservePercentage = 20 },
    { 28, "Steel store", "Keeps steel, and a part of it safe from raids.", STORAGE, 10, 3, { GOLD, 200 }, 30,
      grows = { hp = 1300, maxStoredResource1 = 7000 }, storedResourceType1 = STEEL, reservePercentage = 20 },
    { 24, "Battery house", "Keeps power, and carries the load of more buildings.", STORAGE, 10, 3, { GOLD, 200, STEEL, 80 }, 40,
      grows = { hp = 1000, maxStoredResource1 = 1000, maxStoredResource2 = 100 }, storedResourceType1 = POWER, storedResourceType2 = LOAD },
    { 22, "Crystal store", "Keeps crystals, and a part of them safe from raids.", STORAGE, 10, 3, { GOLD, 300, STEEL, 100 }, 60,
      grows = { hp = 1200, maxStoredResource1 = 1500 }, storedResourceType1 = CRYSTAL, reservePercentage = 20, from = 3 },

    { 8, "Wall", "Slows down who wants to come in.", WALL, 3, 1, { GOLD, 50 }, 0, grows = { hp = 500 }, forbidenAreaWidth = 0 },
    { 9, "Gun tower", "Watches all around and fires at what comes near, on the ground or in the air.", DEFENCE, 10, 2, { GOLD, 250, STEEL, 100 }, 45,
      grows = { hp = 1400 }, weapon = "gun tower", groundTargets = 1, airTargets = 1 },
    { 14, "Cannon", "Cracks the armour of what drives.", DEFENCE, 10, 3, { GOLD, 350, STEEL, 150 }, 60,
      grows = { hp = 1800 }, weapon = "cannon", groundTargets = 1 },
    { 17, "Mortar", "Shells crowds from afar, and is blind at its own feet.", DEFENCE, 10, 3, { GOLD, 450, STEEL, 200 }, 90,
      grows = { hp = 1200 }, weapon = "mortar", groundTargets = 1, from = 2 },
    { 38, "Flame tower", "Sets fire to all that stands before it.", DEFENCE, 10, 2, { OIL, 500, STEEL, 200 }, 90,
      grows = { hp = 2000 }, weapon = "flame tower", groundTargets = 1, from = 3 },
    { 16, "Flak", "Keeps the sky clear.", DEFENCE, 10, 3, { GOLD, 500, STEEL, 250 }, 120,
      grows = { hp = 1300 }, weapon = "flak", airTargets = 1, from = 3 },
    { DOME, "Cannon dome", "Hides its gun until the enemy is in range.", DEFENCE, 10, 3, { GOLD, 900, STEEL, 500 }, 240,
      grows = { hp = 2600 }, weapon = "dome cannon", groundTargets = 1, from = 4 },
    { DOME, "Missile dome", "Hides its missiles until the enemy is in range, on the ground or in the air.", DEFENCE, 10, 3, { GOLD, 900, STEEL, 500 }, 240,
      grows = { hp = 2600 }, weapon = "dome missiles", groundTargets = 1, airTargets = 1, from = 4, buildingType2 = 2 },
    -- Mines rise all at once, by research.
    { 12, "Mine", "Unseen until somebody steps on it.", MINE, 5, 1, { GOLD, 80 }, 0,
      grows = { hp = 10 }, weapon = "mine", groundTargets = 1, triggerRadius = 1.5 * CELL, deathDelay = 0.4, invisibility = 1, forbidenAreaWidth = 0 },
    { 15, "Air mine", "Leaps at what flies over it.", MINE, 5, 1, { OIL, 120 }, 0,
      grows = { hp = 10 }, weapon = "air mine", airTargets = 1, triggerRadius = 2.5 * CELL, deathDelay = 0.2, invisibility = 1, forbidenAreaWidth = 0, from = 3 },

    { DOCK, "Dock", "Sends ships out to raid harbours, and keeps what they bring.", SEA, 5, 6, { STEEL, 1200, SEA_GOLD, 100 }, 600,
      grows = { hp = 3000, maxStoredResource1 = 500, maxStoredResource2 = 500 }, storedResourceType1 = SEA_GOLD, storedResourceType2 = SEA_OIL, from = 4 },
    { 72, "Landing ship", "Carries a squad over the water.", SEA, 5, 4, { STEEL, 800, SEA_OIL, 100 }, 300,
      grows = { hp = 1500 }, housingSpace = 20, gains = { housingSpace = 2 }, from = 4, seaDockLevel = 1 },
    { 73, "Harbour yard", "Here ships wait for their orders.", SEA, 5, 4, { STEEL, 600 }, 300,
      grows = { hp = 1200 }, housingSpace = 20, gains = { housingSpace = 2 }, from = 4, seaDockLevel = 1, forbidenAreaWidth = 0 },

    -- Only enemies have these. Troops land on a beach when its batteries are silent; the boss's guns take up no ground.
    { 78, "Coast battery", "Keeps landing parties off the beach.", DEFENCE, 10, 3, {}, 0,
      grows = { hp = 1600 }, weapon = "coast battery", groundTargets = 1, battleImage = 7801, buildingCsdImage = "7801" },
    { BOSS, "Behemoth", "A fortress on tracks.", COMMON, 10, 6, {}, 0, grows = { hp = 30000 }, battleImage = 9901, buildingCsdImage = "9901" },
    { BOSS_CANNON, "Behemoth's cannon", "", DEFENCE, 10, 0, {}, 0,
      grows = { hp = 1000 }, weapon = "boss cannon", battleImage = 9902, buildingCsdImage = "9902", bloodBar = 0 },
    { BOSS_ROCKETS, "Behemoth's rockets", "", DEFENCE, 10, 0, {}, 0,
      grows = { hp = 1000 }, weapon = "boss rockets", battleImage = 9903, buildingCsdImage = "9903", bloodBar = 0 },
}
local NO_FIELD = { weapon = true, grows = true, gains = true, from = true, lines = true }

-- How a building ends in a battle, unless it collapses.
local WRECKS = { [8] = "wreck_wall", [12] = "wreck_vehicle", [15] = "wreck_air_mine", [BOSS_CANNON] = "wreck_vehicle", [BOSS_ROCKETS] = "wreck_vehicle" }

local function snOf(type, variant, level) return type * 10000 + variant * 1000 + level end

-- A building changes its look twice on the way to its last level. A dome keeps one: the panel that changes its weapon
-- takes the name for the stem of its rows' numbers. A mine keeps one too.
local function imageOf(type, class, variant, level, levels)
    if type == DOME then return snOf(type, variant, 0) / 10 end
    return type * 100 + (class == MINE and 1 or math.ceil(level * 3 / levels))
end

local function addLines(row, own)
    local lines = {}
    local function add(line) lines[#lines + 1] = line end
    if row.damage then add(DAMAGE) end
    if row.buildingClass ~= MINE then add(HIT_POINTS) end
    add(OUTPUT[row.producesResource])
    add(CAPACITY[row.producesResource])
    for i = 1, 4 do add(STORED[row["storedResourceType" .. i]]) end
    if row.housingSpace then add(HOUSING) end
    for _, line in ipairs(own or {}) do add(line) end
    if row.buildingClass ~= MINE and row.buildingClass ~= HEADQUARTERS then add(LEVELS_IN_REACH) end
    for i, line in ipairs(lines) do row["attributeInfo" .. i] = line end
end

-- It sees a little further than it shoots.
local function arm(row, weapon)
    row.weapon1, row.damage, row.minAttackRange, row.maxAttackRange = weapon.sn, weapon.damage, weapon.minAttackRange, weapon.maxAttackRange
    row.alertRange, row.turnSpeed = weapon.maxAttackRange + CELL, 360
end

-- For half an hour it has the weapon of a higher level. The third way comes with the fifth level.
local function addPowerUps(row, weapon)
    for option = 1, row.level < 5 and 2 or 3 do
        local alt, stronger = "alt" .. option, weapons.find(weapon, row.level + option)
        row[alt .. "Weapon1"], row[alt .. "Damage"] = stronger.sn, stronger.damage
        row[alt .. "NeedPower"], row[alt .. "Duration"] = (8 + 2 * row.level) * option, 1800
    end
end

-- What a tower or a mine fires at.
local GROUND, AIR = 1, 2
local targets = { [GROUND] = "Fires at the ground only.", [AIR] = "Fires at aircraft only.", [GROUND + AIR] = "Fires at the ground and at aircraft." }

local BEYOND_REACH = 99 -- of the step after the last level

local function rowOf(kind, level)
    local type, name, description, class, levels, size, price, seconds = unpack(kind, 1, 8)
    local variant = kind.buildingType2 or 1
    local sn, image = snOf(type, variant, level), imageOf(type, class, variant, level, levels)
    local row = {
        sn = sn, name = name, infoDesc = description, buildingClass = class, buildingType1 = type, buildingType2 = variant, level = level,
        nextLevelSn = level < levels and sn + 1 or 0, maxLevelSn = snOf(type, variant, levels), width = size, height = size,
        specialDesc = targets[GROUND * (kind.groundTargets or 0) + AIR * (kind.airTargets or 0)],
        townHallLevel = level == levels and class ~= MINE and BEYOND_REACH or math.max(level, kind.from or 1),
        upgradeTime = steps(seconds, level, 1.8), buildExp = 5 * level, destroyPoint = 1,
        buildingCsdImage = tostring(image), battleImage = image, imageScaleX = 1, imageScaleY = 1,
        effectY = 40, effectSX = 120 + 15 * size, effectSY = 120 + 15 * size, effect1SX = 70 * size, effect1SY = 70 * size, buffX = 58, buffY = 90,
        deathEffect = WRECKS[type] or "collapse_" .. size,
        forbidenAreaWidth = 1, regenTime = 5 + size, bloodBar = 1, defenceTower = class == DEFENCE and 1 or 0,
    }
    for i = 1, #price, 2 do
        row["upgradeResource" .. (i + 1) / 2] = price[i]
        row["upgradeCost" .. (i + 1) / 2] = steps(price[i + 1], level, 1.5)
    end
    for field, first in pairs(kind.grows) do row[field] = steps(first, level, 1.25) end
    for field, value in pairs(kind) do
        if _G.type(field) == "string" and not NO_FIELD[field] then row[field] = value end
    end
    if type == DOME then row.w1 = snOf(DOME, 3 - variant, level) end
    for field, more in pairs(kind.gains or {}) do row[field] = row[field] + more * (level - 1) end
    if kind.weapon then arm(row, weapons.find(kind.weapon, level)) end
    if kind.weapon and class == DEFENCE then addPowerUps(row, kind.weapon) end
    addLines(row, kind.lines)
    if type == DOCK then row.specialDesc = "Keeps up to " .. row.maxStoredResource1 .. " gold and as much oil." end
    return row
end

local rows = {}
for _, kind in ipairs(kinds) do
    for level = 1, kind[5] do rows[#rows + 1] = rowOf(kind, level) end
end
return rows
