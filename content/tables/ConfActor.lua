-- Every unit at every level; the levels of one lie 100 apart. A row's upgrade price is that of the step to the next.
-- How a kind moves and behaves stands in ConfActorType, what its weapons do in ConfWeapon.
local weapons = require "tables.ConfWeapon"
local trigger = require("tables.ConfTrigger").snOf

local GOLD, OIL = 3, 4
local BARRACKS, FACTORY, AIRFIELD, DOCK = 31, 32, 33, 71
local DEFENCES, PRODUCERS = 7, 10
local HIT_POINTS, DAMAGE, HEALING, SIZE, TRAINING_TIME, SPEED = 1, 14, 20, 34, 35, 68
local PROTOTYPE_PART = 40002
local LEVELS, DOCK_LEVELS = 5, 5

-- category, name, description, picture, hit points, speed, weapons;
-- trained = { where, from which level of it, size, seconds, price: resource, amount }; then the rest of its fields.
local kinds = {
    { 1, "Rifleman", "Cheap, quick to train and strong in numbers.", "rifleman", 140, 200, { "rifle" },
      trained = { BARRACKS, 1, 1, 2, GOLD, 20 } },
    { 2, "Gunner", "Takes the hits that others can't, and shakes some of them off.", "gunner", 1000, 160, { "machine gun" },
      trained = { BARRACKS, 1, 4, 9, GOLD, 90 }, recoveryTriggerPer = 40, damageRecovery = 10,
      recoveryEffect = "hit_heal", triggerId1 = trigger "spin up" },
    { 3, "Tank", "Slow, and no wall stands in its way for long.", "tank", 2200, 120, { "tank gun" },
      trained = { FACTORY, 1, 10, 30, OIL, 300 }, triggerId1 = trigger "reactive armour" },
    { 4, "Patrol boat", "Keeps the coast clear.", "patrol_boat", 900, 240, { "boat gun" },
      trained = { DOCK, 1, 5, 20, OIL, 150 } },
    { 5, "Rocketeer", "Goes for the defences first, from behind the others.", "rocketeer", 110, 170, { "bazooka" },
      trained = { BARRACKS, 2, 2, 5, GOLD, 60 }, targetBuildingClass = DEFENCES, triggerId1 = trigger "shaped charge" },
    { 6, "Medic", "Patches up soldiers and vehicles in the middle of the fight.", "medic", 360, 200, { "first aid" },
      trained = { BARRACKS, 3, 4, 10, GOLD, 120 }, triggerId1 = trigger "triage" },
    { 7, "Sniper", "Outranges most towers. His shot goes through all that stands in line.", "sniper", 160, 170, { "rail rifle" },
      trained = { BARRACKS, 4, 4, 12, GOLD, 160 }, triggerId1 = trigger "headshot", triggerId2 = trigger "camouflage", invisibility = 1 },
    { 8, "Jeep", "Races to mines and pumps, and shoots shells out of the sky.", "jeep", 750, 300, { "jeep gun", "interceptor" },
      trained = { FACTORY, 1, 5, 12, OIL, 120 }, targetBuildingClass = PRODUCERS, triggerId1 = trigger "bail out" },
    { 9, "Artillery", "Shells a base from beyond its walls, and crowds that stand still.", "artillery", 700, 100, { "howitzer" },
      trained = { FACTORY, 2, 10, 35, OIL, 340 }, triggerId1 = trigger "blast wave" },
    { 10, "Rocket truck", "Covers a whole corner with one salvo.", "rocket_truck", 850, 140, { "rocket rack" },
      trained = { FACTORY, 3, 10, 40, OIL, 380 }, unlockItemId = PROTOTYPE_PART, unlockItemNum = 5 },
    { 11, "Gunship", "Flies over walls, mines and cannons. Fears the flak.", "gunship", 1100, 240, { "gunship rockets" },
      trained = { AIRFIELD, 1, 10, 35, OIL, 360 } },
    { 12, "Bomber", "Flattens defences, and whatever it falls on.", "bomber", 1900, 190, { "bombs", death = "bomber crash" },
      trained = { AIRFIELD, 2, 20, 70, OIL, 700 }, targetBuildingClass = DEFENCES },
    { 13, "Destroyer", "Its guns reach far inland.", "destroyer", 2400, 170, { "naval gun" },
      trained = { DOCK, 1, 10, 45, OIL, 420 } },
    { 14, "Carrier", "Stays out of reach and sends its fighters.", "carrier", 4200, 120, { "flight deck" },
      trained = { DOCK, 3, 20, 100, OIL, 900 }, planes = 17 },
    { 15, "Submarine", "Comes up only to fire.", "submarine", 1500, 190, { "torpedo" },
      trained = { DOCK, 2, 10, 50, OIL, 450 }, otherImage = "submarine_under", unlockItemId = PROTOTYPE_PART, unlockItemNum = 8 },
    { 16, "Hovercraft", "Drives out of the water and on up the beach.", "hovercraft", 1700, 220, { "hovercraft gun" },
      trained = { DOCK, 2, 10, 35, OIL, 340 }, otherImage = "hovercraft" },

    { 17, "Fighter", "Flies from a carrier.", "fighter", 400, 460, { "strafing" } },
    { 18, "Colossus", "A walking fortress.", "mech", 6000, 130, { "mech cannon", "mech flak", "mech storm", "mech flak", death = "mech blast" },
      skillImage = "mech", breakImage = "mech" },
    { 19, "Colossus", "A walking fortress.", "mech", 6000, 130, { "mech cannon", "mech flak", "mech storm", "mech flak", death = "mech blast" },
      skillImage = "mech", breakImage = "mech" },
    { 20, "Commando", "A hero who leads his squad in person.", "commando", 1800, 200, { "commando rifle" } },
    { 21, "Stormcloud", "An airship that guards a base.", "airship", 5000, 110, { "gunship rockets", "mech flak", "mech storm", "mech flak" },
      skillImage = "airship" },
    { 22, "Stormcloud", "An airship that guards a harbour.", "airship", 5000, 110, { "gunship rockets", "mech flak", "mech storm", "mech flak" },
      skillImage = "airship", effectY = 70, effect1Y = 0, buffY = 170 },
}

-- By category: what its triggers mean to the player.
local special = {
    [2] = "The longer he shoots, the harder he hits.",
    [3] = "Half dead, it raises a shield.",
    [5] = "A quarter more damage to defences.",
    [6] = "Also frees those around him of frost and fear.",
    [7] = "Unseen until he shoots. Every third shot hits twice as hard.",
    [8] = "When it is lost, its crew fights on.",
    [9] = "Every third shell throws infantry back.",
}

-- By picture: how large effects are worn, in percent; how high its middle and its bar are; what its end looks like.
local FLYING = 260
local soldier, vehicle, ship = { 55, 24, 62 }, { 100, 24, 78, "wreck_vehicle", "trail_dust" }, { 150, 24, 100, "wreck_ship" }
local aircraft = { 120, FLYING + 16, FLYING + 70, "wreck_vehicle" }
local builds = {
    jeep = vehicle, tank = vehicle, artillery = vehicle, rocket_truck = vehicle, hovercraft = { 120, 24, 80, "wreck_vehicle" },
    gunship = aircraft, fighter = aircraft, bomber = { 170, FLYING + 16, FLYING + 70, "wreck_large" }, mech = { 180, 70, 170, "wreck_large" },
    patrol_boat = ship, submarine = ship, destroyer = ship, carrier = { 240, 30, 130, "wreck_ship" },
    airship = { 220, FLYING + 50, FLYING + 130, "wreck_large" },
}

local function dress(row)
    local size, middle, top, wreck, trail = unpack(builds[row.battleImage] or soldier)
    row.effectSX, row.effectSY, row.effect1SX, row.effect1SY = size, size, size, size
    row.effectY, row.effect1Y, row.buffX, row.buffY = middle, middle > FLYING and FLYING or 0, -12, top + 20
    row.deathEffect, row.smokeEffect, row.smokeInterval = wreck, trail, 0.4
end

local function snOf(category, level) return 1000 + category + 100 * (level - 1) end

local function arm(row, names)
    for slot, name in ipairs(names) do row["weapon" .. slot] = weapons.find(name, row.level).sn end
    if names.death then row.deathDamage, row.deathHurtDelay = weapons.find(names.death, row.level).sn, 1.2 end
    local first = weapons.find(names[1], row.level)
    row.damage1, row.minAttackRange, row.maxAttackRange = math.abs(first.damage), first.minAttackRange, first.maxAttackRange
    row.lockRange = first.maxAttackRange + 240
end

local function price(row, strength, building, firstLevel, size, seconds, resource, cost)
    row.barrackBuildingType, row.barrackLevel, row.laboratoryLevel = building, math.min(firstLevel + row.level - 1, building == DOCK and DOCK_LEVELS or 10), row.level
    row.population, row.trainingTime = size, seconds
    row.attributeInfo4, row.attributeInfo5 = SIZE, TRAINING_TIME
    row.trainingResource, row.trainingCost = resource, math.floor(cost * strength)
    row.upgradeResource, row.upgradeCost = GOLD, 500 * math.min(row.category, 6) * row.level
    row.upgradeTime, row.upgradeExp = 120 * row.level, 5 * row.level
end

-- How it fights and whom, in the words of its panel.
local function describe(row, weapon, second)
    local INFANTRY, AIR = 1, 4
    local function aimsAt(arm, kind) return arm ~= nil and math.floor(arm.targetType / kind) % 2 == 1 end
    local heals = weapon.damagePH < 0
    if heals then row.attributeInfo2, row.damage2 = HEALING, row.damage1 end
    row.attackTypeText = heals and "Heals" or weapon.maxDamageRadius and "An area" or weapon.laserLength and "A line" or "One target"
    row.attackTargetText = heals and "Own troops" or not aimsAt(weapon, INFANTRY) and "Ships and bases" or
                           (aimsAt(weapon, AIR) or aimsAt(second, AIR)) and "Ground and air" or "Ground"
end

local rows = {}
for _, kind in ipairs(kinds) do
    local category, name, description, picture, hp, speed, arms = unpack(kind, 1, 7)
    local parts = kind.unlockItemNum and " " .. kind.unlockItemNum .. " prototype parts activate it." or ""
    for level = 1, LEVELS do
        local strength = 1.3 ^ (level - 1)
        local row = {
            sn = snOf(category, level), name = name, infoDesc = description .. parts, specialDesc = special[category],
            category = category, type = 1, icon = category, level = level,
            nextLevelSn = level < LEVELS and snOf(category, level + 1) or 0, maxLevelSn = snOf(category, LEVELS),
            hp = math.floor(hp * strength), runSpeed = speed, turnSpeed = 360, battleImage = picture,
            attributeInfo1 = HIT_POINTS, attributeInfo2 = DAMAGE, attributeInfo3 = SPEED,
        }
        arm(row, arms)
        describe(row, weapons.find(arms[1], level), arms[2] and weapons.find(arms[2], level))
        dress(row)
        if kind.trained then price(row, strength, unpack(kind.trained)) end
        for field, value in pairs(kind) do
            if type(field) == "string" and field ~= "trained" and field ~= "planes" then row[field] = value end
        end
        -- A carrier's wing has the sn of its planes, and their fire is the carrier's.
        if kind.planes then
            row.aircraftCarriersInfo, row.damage1 = snOf(kind.planes, level), 2 * weapons.find("strafing", level).damage
        end
        row.combatPower = math.floor(row.hp / 20 + row.damage1 / 2)
        rows[#rows + 1] = row
    end
end

-- What only drives through the city: sn, name, picture, points a second.
for _, vehicle in ipairs {
    { 999901, "Gold truck", "gold_truck", 220 }, { 999902, "Steel truck", "steel_truck", 220 }, { 999903, "Oil truck", "oil_truck", 220 },
    { 999904, "Cargo helicopter", "cargo_helicopter", 420 }, { 99901, "Mobile headquarters", "mobile_hq", 0 }, { 99902, "Command truck", "hq_truck", 300 },
} do
    rows[#rows + 1] = { sn = vehicle[1], name = vehicle[2], battleImage = vehicle[3], runSpeed = vehicle[4], turnSpeed = 360 }
end
return rows
