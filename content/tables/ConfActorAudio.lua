-- The sounds of units follow from their weapons and from what they are made of.
local weapons = require "tables.ConfWeapon"

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 then
        local first, second = weapons.soundsOf(actor.weapon1), weapons.soundsOf(actor.weapon2)
        local wrecked, flies = actor.deathEffect, actor.effectY > 200
        rows[#rows + 1] = { sn = actor.category, category = actor.category, type = actor.type, w1FireAudio = first.shot, w2FireAudio = second.shot,
                            hitAudio = first.hit, deathAudio = not wrecked and "fall_soldier" or nil,
                            crashAudio = flies and "plane_down" or wrecked and "wreck" or nil }
    end
end
return rows
