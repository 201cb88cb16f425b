-- What the player's skills do, at every level: sn = 100 * its place in the list + level. Skills name theirs through find().
local INFANTRY, BUILDINGS, AIR, VEHICLES, SEA = 1, 2, 4, 16, 64
local TROOPS = INFANTRY + VEHICLES + SEA + AIR
local GROUND = INFANTRY + VEHICLES + SEA + BUILDINGS
local DAMAGE, GATHER, CURE, HOLD, STRENGTHEN, BURN, COMMON = 1, 2, 3, 5, 6, 7, 10
local FASTER_FIRE, FASTER_MOVE = 3, 5
local ATTACKERS = 1
local LEVELS = 8 -- the last three are reached only by strengthening

-- name, class, the field that grows with the level: damage as fast as buildings get tougher, the others by a fifth; then its fields.
local effects = {
    { "shelling", DAMAGE, "damagePH", damagePH = 700, attackInterval = 0.2, maxDamageRadius = 160, targetType = GROUND, attackMine = 1 },
    { "flare", GATHER, "persist", persist = 8, targetType = TROOPS },
    { "carpet", DAMAGE, "damagePH", damagePH = 1100, maxDamageRadius = 260, targetType = GROUND, attackMine = 1 },
    { "medkit", CURE, "damagePH", damagePH = -30, attackInterval = 0.5, persist = 6, maxDamageRadius = 320, targetType = TROOPS },
    { "pulse", HOLD, "persist", persist = 6, effectRange = 300, specEffectTargetType = GROUND + AIR },
    { "particles", DAMAGE, "damagePH", damagePH = 450, damageNum = 6, attackInterval = 0.9, persist = 6, maxDamageRadius = 110, targetType = GROUND },
    -- The rate of fire is given as a change of the pause between shots.
    { "adrenaline", STRENGTHEN, "persist", persist = 8, effectRange = 360, specEffectType = FASTER_MOVE, specEffectTargetType = TROOPS,
      specEffectParam = 50, specEffectType2 = FASTER_FIRE, specEffectTargetType2 = TROOPS, specEffectParam2 = -35 },
    { "warhead", DAMAGE, "damagePH", damagePH = 2400, maxDamageRadius = 440, targetType = GROUND, attackMine = 1 },
    { "firestorm", BURN, "damagePH", damagePH = 60, attackInterval = 1, persist = 8, maxDamageRadius = 440, targetType = GROUND },
    { "paratroopers", COMMON, "summoningNum", summoningNum = 6, triggerSummoningSn = 1, summoningRange = 2, effectRange = 160 },
    { "shield", COMMON, "effectRange", effectRange = 280, enableType = ATTACKERS, targetType = TROOPS, triggerIds = "9001" },
}

local rows, byName = {}, {}
for place, effect in ipairs(effects) do
    local name, class, growing = unpack(effect, 1, 3)
    byName[name] = {}
    for level = 1, LEVELS do
        local row = { sn = 100 * place + level, name = name, level = level, effectClass = class }
        for field, value in pairs(effect) do
            if type(field) == "string" then row[field] = value end
        end
        row[growing] = math.floor(row[growing] * (growing == "damagePH" and 1.5 ^ (level - 1) or 1 + (level - 1) / 5) + 0.5)
        rows[#rows + 1] = row
        byName[name][level] = row
    end
end

function rows.find(name, level) return assert(byName[name], name)[level] end
return rows
