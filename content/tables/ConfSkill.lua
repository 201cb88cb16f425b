-- The player's skills at every level. The weapon command unlocks them; each use costs command points, and the next one more.
local effects = require "tables.ConfSkillEffect"

local OIL = 4
local WEAPON_COMMAND = 27
local COMMON = 100
local GROUND = 2 -- where troops may land
local LEVELS = 5
local STRENGTHENED_ICONS = 90000

-- number (its "skillType" up to 100, and its icon), name, description, level of the weapon command, points, effects; then the rest.
local skills = {
    { 1, "Bombing", "Three bombers strike a spot of your choice.", 1, 3, { "shelling" } },
    { 2, "Flare", "All troops go where it burns, or attack the building under it.", 1, 2, { "flare" } },
    { 4, "Medkit", "Heals the troops around it for some seconds.", 1, 5, { "medkit" } },
    { 6, "Pulse", "Stops every defence and defender in reach.", 2, 7, { "pulse" } },
    { 8, "Adrenaline", "Troops in reach run and fire faster.", 3, 5, { "adrenaline" } },
    { 3, "Air strike", "One heavy bomb, which you steer while it falls.", 4, 9, { "carpet" } },
    { 100, "Paratroopers", "A squad of riflemen, wherever there is room to land.", 5, 8, { "paratroopers" }, delayTime = 0, areaValue = GROUND,
      starEffectTop = "landing_zone.csb", succEffectTop = "paratroopers.csb" },
    { 101, "Shield", "Troops in reach shrug off the next hits.", 6, 8, { "shield" }, delayTime = 300,
      succEffectTop = "shield_cast.csb", succEffectBottom = "landing_zone.csb" },
    { 7, "Particle cannon", "Six shots from orbit, each where you point.", 7, 12, { "particles" } },
    { 9, "Missile", "Levels a quarter of a base and leaves it burning.", 8, 20, { "warhead", "firestorm" }, needVipSn = 2 },
}

-- A skill's panels show those of its values that it has, by the rows of ConfSkillAttributeInfo.
local function describe(row, heals)
    local slot = 0
    for _, line in ipairs { { heals and 27 or 14, "damage1" }, { 32, "damage2" }, { 28, "effectRange" }, { 29, "skillPersist" }, { 26, "costPoint" }, { 41, "addPoint" } } do
        if (row[line[2]] or 0) >= 1 then
            slot = slot + 1
            row["attributeInfo" .. slot] = line[1]
        end
    end
end

local function giveEffects(row, names, level)
    local first = effects.find(names[1], level)
    row.effectClass, row.damage1, row.skillPersist = first.effectClass, math.abs(first.damagePH or 0), first.persist
    row.damage2 = first.summoningNum
    row.effectRange = math.max(first.effectRange or 0, first.maxDamageRadius or 0)
    for slot, effect in ipairs(names) do row["skillEffect" .. slot] = effects.find(effect, level).sn end
end

-- A strengthened form has the effects of a higher level. The first skills have three, the others two.
local variants = {}
local function strengthen(skill, names, options)
    for option = 1, options do
        local row = {}
        for field, value in pairs(skill) do row[field] = value end
        row.sn, row.icon, row.nextLevelSn, row.barrackBuildingType = skill.sn + 100000 * option, STRENGTHENED_ICONS + skill.icon, 0, 0
        row.maxLevelSn = row.sn
        giveEffects(row, names, skill.level + option)
        variants[#variants + 1] = { sn = row.sn, of = skill, option = option, row = row }
    end
end

local rows = {}
for _, skill in ipairs(skills) do
    local number, name, description, unlockedAt, points, names = unpack(skill, 1, 6)
    for level = 1, LEVELS do
        local sn = 20000 + 100 * number + level
        local row = {
            sn = sn, name = name, infoDesc = description, skillType = math.min(number, COMMON), icon = number, level = level,
            nextLevelSn = level < LEVELS and sn + 1 or 0, maxLevelSn = sn - level + LEVELS,
            barrackBuildingType = WEAPON_COMMAND, barrackLevel = math.min(unlockedAt + level - 1, 10), laboratoryLevel = level,
            upgradeResource = OIL, upgradeCost = 400 * unlockedAt * level, upgradeTime = 120 * level, upgradeExp = 5 * level,
            costPoint = points, addPoint = points, combatPower = 20 * points * level,
        }
        giveEffects(row, names, level)
        describe(row, names[1] == "medkit")
        for field, value in pairs(skill) do
            if type(field) == "string" then row[field] = value end
        end
        rows[#rows + 1] = row
        strengthen(row, names, unlockedAt == 1 and 3 or 2)
    end
end

local researched = { unpack(rows) }
for _, variant in ipairs(variants) do rows[#rows + 1] = variant.row end

function rows.researched() return researched end
function rows.variants() return variants end
return rows
