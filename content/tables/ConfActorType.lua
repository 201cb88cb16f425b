-- The kinds of units, each with its first level: what hits it, where it is dropped and goes, and how it behaves.
local AIR, GROUND, SHIP, SEA, BEACH = 1, 2, 4, 8, 16
local WATER = SHIP + SEA
local SPLASH = "504" -- ConfResCsb

-- "armorType", the behaviour trees in attack and defence, where it is dropped, where it goes; then the rest of its fields.
local foot = { 1, 1, 2, GROUND, GROUND, speedEffScale = 0.6 }
local healer = { 1, 3, 3, GROUND, GROUND, speedEffScale = 0.6 }
local vehicle = { 2, 1, 2, GROUND, GROUND }
local aircraft = { 3, 7, 8, AIR, AIR, air = 1, hover = 1, sizew = 2, sizeh = 2 }
local ship = { 4, 9, 10, WATER, WATER, landSea = 1, sizew = 2, sizeh = 2, sprayImage = "spray" }
local carrier = { 5, 11, 12, WATER, WATER, landSea = 1, sizew = 3, sizeh = 3, sprayImage = "spray" }
local carrierPlane = { 6, 13, 13, AIR, AIR, air = 1 }
local submarine = { 7, 9, 10, WATER, WATER, landSea = 1, sizew = 2, sizeh = 2 }
local amphibian = { 8, 9, 10, WATER, WATER + BEACH + GROUND, landSea = 1, sizew = 2, sizeh = 2, sprayImage = "spray",
                    aniSea2Ground = SPLASH, aniGround2Sea = SPLASH }
local walker = { 1002, 1, 2, GROUND, GROUND, speedEffScale = 1.5 }
local wader = { 1008, 9, 10, WATER, WATER + BEACH + GROUND, landSea = 1, speedEffScale = 1.5 }
local airship = { 1003, 7, 8, AIR, AIR, air = 1, hover = 1, sizew = 2, sizeh = 2 }
local skimmer = { 1009, 9, 10, WATER, WATER, landSea = 1, sizew = 2, sizeh = 2, speedEffScale = 1.5 }

local ways = {
    rifleman = foot, gunner = foot, rocketeer = foot, sniper = foot, commando = foot, medic = healer,
    jeep = vehicle, tank = vehicle, artillery = vehicle, rocket_truck = vehicle, gunship = aircraft, bomber = aircraft,
    patrol_boat = ship, destroyer = ship, carrier = carrier, fighter = carrierPlane, submarine = submarine, hovercraft = amphibian,
    [18] = walker, [19] = wader, [21] = airship, [22] = skimmer,
}

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    local way = actor.level == 1 and (ways[actor.category] or ways[actor.battleImage])
    if way then
        local row = { sn = actor.category, name = actor.name, actorSn = actor.sn, targetChangeTime = 2, sizew = 1, sizeh = 1, speedEffScale = 1,
                      sprayScaleX = 1, sprayScaleY = 1, checkHp = 1, checkBullet = 1 }
        row.armorType, row.aiTypeAtk, row.aiTypeDef, row.droopAreaValue, row.areaValue = unpack(way, 1, 5)
        for field, value in pairs(way) do
            if type(field) == "string" then row[field] = value end
        end
        rows[#rows + 1] = row
    end
end
return rows
