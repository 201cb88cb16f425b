-- Every weapon at every level: sn = 100 * its place in the list + level, so a new one goes to the end: saved replays have
-- the numbers. Distances are in grid space, 80 a cell; a volley of `shots` comes every `every` seconds. Units and buildings
-- name theirs through find().
local INFANTRY, BUILDINGS, AIR, BULLETS, VEHICLES, SEA = 1, 2, 4, 8, 16, 64
local TROOPS = INFANTRY + VEHICLES + SEA
local GROUND = TROOPS + BUILDINGS
local PROJECTILE, BEAM, INSTANT, ARC = 1, 2, 3, 4
local HOMING, AIMED = 1, 2
local HOLDS = 1
local WALL, TANK = 8, 3
local LEVEL, DIVE, LOB, STRAIGHT, STANDING, STANDING_TOO, BRAKING, CHASING = 0, 1, 2, 3, 4, 5, 6, 7

-- How a shot flies and what is seen of it (ConfBattleEffect, models/shots.py); then the sounds of the shot and of its hit.
local function flying(mode, speed, track, bullet, flash, hit, trail)
    return { attackMode = PROJECTILE, bulletMode = mode, bulletSpeed = speed, trackId = track, bulletId = bullet, fireEffect = flash,
             fireEffect2 = flash, hitEffect = hit, smokeEffect = trail }
end
local function shining(mode, name)
    return { attackMode = mode, bulletMode = HOMING, laserEffect = "beam_" .. name, frontEffect = "front_" .. name, hitEffect = "hit_" .. name }
end
local looks = {
    bullet = { flying(HOMING, 2200, LEVEL, "tracer", "flash_gun", "hit_spark"), "shot_rifle", "hit_small" },
    burst = { flying(HOMING, 2200, LEVEL, "tracer", "flash_gun", "hit_spark"), "shot_burst", "hit_small" },
    flak = { flying(HOMING, 2200, STRAIGHT, "tracer_flak", "flash_gun", "hit_flak"), "shot_burst", "hit_small" },
    shell = { flying(HOMING, 1600, STRAIGHT, "shell", "flash_cannon", "hit_shell"), "shot_cannon", "hit_heavy" },
    rocket = { flying(HOMING, 900, BRAKING, "rocket", "flash_launch", "hit_shell", "trail_smoke"), "shot_rocket", "hit_heavy" },
    missile = { flying(HOMING, 900, CHASING, "rocket", "flash_launch", "hit_shell", "trail_smoke"), "shot_rocket", "hit_heavy" },
    lob = { flying(AIMED, 600, LOB, "grenade", "flash_cannon", "hit_blast"), "shot_mortar", "hit_heavy", bulletHit = 1 },
    bomb = { flying(AIMED, 400, DIVE, "bomb", nil, "hit_blast"), nil, "hit_heavy", bulletTime = 0.6 },
    torpedo = { flying(HOMING, 600, LEVEL, "torpedo", nil, "hit_water"), "shot_rocket", "hit_heavy" },
    -- Nothing flies: a field stands round the shooter, and the shell that it was meant for is gone.
    jammer = { flying(HOMING, 2200, STANDING, "jamming"), "shot_beam" },
    ["slow jammer"] = { flying(HOMING, 900, STANDING_TOO, "jamming"), "shot_beam" },
    beam = { shining(BEAM, "rail"), "shot_beam" },
    heal = { shining(BEAM, "heal"), "shot_heal" },
    arc = { shining(ARC, "arc"), "shot_beam" },
    flame = { { attackMode = INSTANT, bulletMode = AIMED, fireEffect = "flash_flames" }, "shot_flames" },
    blast = { { attackMode = INSTANT, bulletMode = AIMED } },
}

local UNIT = { levels = 5, gain = function(level) return 1.3 ^ (level - 1) end }
-- Its last three levels are reached only by strengthening.
local TOWER = { levels = 13, gain = function(level) return 1.15 ^ (level - 1) end }

local weapons = {
    -- name, who carries it, look, targets, damage of a shot, shots, every, range; then the rest of its fields
    { "rifle", UNIT, "bullet", GROUND, 30, 1, 1, 360 },
    { "machine gun", UNIT, "burst", GROUND + AIR, 8, 4, 1.6, 280, attMulBullets = "tracer,tracer_warm,tracer_warm,tracer_hot" },
    { "bazooka", UNIT, "rocket", GROUND + AIR, 150, 1, 2, 520, restraintActorCategory1 = TANK, restraintActorRatio1 = 50 },
    { "first aid", UNIT, "heal", INFANTRY + VEHICLES, -45, 1, 1, 360 },
    { "rail rifle", UNIT, "beam", GROUND, 210, 1, 3, 720, laserLength = 1200, laserWidth = 30, killEffectValue = 1 },
    { "jeep gun", UNIT, "burst", GROUND + AIR, 28, 3, 1, 400 },
    { "interceptor", UNIT, "jammer", AIR + BULLETS, 10, 1, 2.5, 480 },
    { "tank gun", UNIT, "shell", GROUND, 340, 1, 2, 440, restraintBuildingType1 = WALL, restraintBuildingRatio1 = 100 },
    { "twin tank gun", UNIT, "shell", GROUND, 185, 2, 2, 440, restraintBuildingType1 = WALL, restraintBuildingRatio1 = 100 },
    { "howitzer", UNIT, "lob", GROUND, 560, 1, 4, 880, minAttackRange = 240, maxDamageRadius = 110, acrossWall = true },
    { "rocket rack", UNIT, "rocket", GROUND, 80, 6, 4, 720, maxDamageRadius = 210, acrossWall = true },
    { "gunship rockets", UNIT, "missile", GROUND + AIR, 105, 2, 1.5, 440, acrossWall = true },
    { "bombs", UNIT, "bomb", GROUND, 260, 3, 3.5, 200, maxDamageRadius = 130, acrossWall = true },
    { "bomber crash", UNIT, "blast", GROUND, 400, 1, 1, 0, maxDamageRadius = 160 },
    { "boat gun", UNIT, "burst", GROUND + AIR, 32, 3, 1.2, 640, acrossWall = true },
    { "naval gun", UNIT, "lob", GROUND, 300, 2, 3, 1200, maxDamageRadius = 90, acrossWall = true },
    { "flight deck", UNIT, "blast", GROUND, 1, 1, 6, 1700, acrossWall = true },
    { "strafing", UNIT, "missile", GROUND + AIR, 90, 2, 1, 320, attackNumMax = 3, acrossWall = true },
    { "torpedo", UNIT, "torpedo", SEA + BUILDINGS, 520, 1, 3, 960, acrossWall = true },
    { "hovercraft gun", UNIT, "shell", GROUND, 170, 1, 1.5, 480 },
    { "commando rifle", UNIT, "burst", GROUND + AIR, 70, 3, 1.2, 440 },
    -- A super weapon's splash is only what its row gives it; all others splash as hard as they hit.
    { "mech cannon", UNIT, "shell", GROUND, 260, 2, 2, 520, maxDamageRadius = 80, rangeDamagePH = 130 },
    { "mech flak", UNIT, "slow jammer", AIR + BULLETS, 120, 1, 2, 560 },
    { "mech storm", UNIT, "arc", GROUND + AIR, 380, 1, 1, 600, maxDamageRadius = 70, rangeDamagePH = 190, acrossWall = true,
      scatteringNumber = 4, scatteringMinRange = 100, scatteringMaxRange = 240, scatteringDamage = 120 },
    { "mech blast", UNIT, "blast", GROUND, 600, 1, 1, 0, maxDamageRadius = 240 },

    { "gun tower", TOWER, "burst", TROOPS + AIR, 15, 3, 1, 560 },
    { "flame tower", TOWER, "flame", INFANTRY + VEHICLES, 6, 6, 2.5, 440, attackInterval = 0.25, maxDamageRadius = 460,
      dotDamage = 4, dotInterval = 0.5, dotDuration = 3 },
    { "cannon", TOWER, "shell", TROOPS, 230, 1, 2.5, 680 },
    { "flak", TOWER, "flak", AIR, 30, 4, 1.2, 760 },
    { "mortar", TOWER, "lob", TROOPS, 70, 1, 4.5, 960, minAttackRange = 320, maxDamageRadius = 130 },
    { "dome cannon", TOWER, "shell", TROOPS, 170, 2, 2.5, 640 },
    { "dome missiles", TOWER, "missile", TROOPS + AIR, 45, 4, 3, 800, maxDamageRadius = 80 },
    { "mine", TOWER, "blast", INFANTRY + VEHICLES, 110, 1, 1, 0, maxDamageRadius = 170,
      specEffectType = HOLDS, specEffectTargetType = VEHICLES, effectRange = 170, persist = 2 },
    { "air mine", TOWER, "blast", AIR, 380, 1, 1, 0, maxDamageRadius = 240 },
    { "coast battery", TOWER, "shell", TROOPS, 150, 1, 2.5, 1000 },
    { "boss cannon", TOWER, "shell", TROOPS, 120, 1, 3, 760, topFireEffect = "flash_gun" },
    { "boss rockets", TOWER, "missile", TROOPS + AIR, 12, 3, 5, 960, maxDamageRadius = 70, topFireEffect = "flash_gun" },
}

local kGrowing = { "damagePH", "rangeDamagePH", "dotDamage", "scatteringDamage" }

local rows, byName, sounds = {}, {}, {}
for place, weapon in ipairs(weapons) do
    local name, carrier, look, targets, damage, shots, every, range = unpack(weapon, 1, 8)
    byName[name] = {}
    for level = 1, carrier.levels do
        local row = { sn = 100 * place + level, name = name, level = level, targetType = targets, damagePH = damage, bulletNumber = shots,
                      attackSpeed = every, attackInterval = 0.12, maxAttackRange = range, attackNumMax = 1 }
        for _, fields in ipairs { looks[look][1], looks[look], weapon } do
            for field, value in pairs(fields) do
                if type(field) == "string" then row[field] = value end
            end
        end
        for _, field in ipairs(kGrowing) do
            row[field] = row[field] and math.floor(row[field] * carrier.gain(level) + 0.5)
        end
        row.damage = math.floor(row.damagePH * shots / every + 0.5) -- a second, as the panels show it
        rows[#rows + 1] = row
        byName[name][level] = row
        sounds[row.sn] = { shot = looks[look][2], hit = looks[look][3] }
    end
end

function rows.find(name, level) return assert(byName[name], name)[level] end
function rows.soundsOf(sn) return sounds[sn] or {} end
return rows
