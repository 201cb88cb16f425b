-- Group 1: twin guns for the tank of every level.
local weapons = require "tables.ConfWeapon"
local TANK = 3

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.category == TANK then
        rows[#rows + 1] = { sn = actor.sn, skinWeaponGroup = 1, actorSn = actor.sn, weaponSn = weapons.find("twin tank gun", actor.level).sn }
    end
end
return rows
