-- What hero skills give, in ten-thousandths and for milliseconds. Each is a type of its own, so all of them multiply.
local MORE_DAMAGE, LESS_HURT, HEALING, FASTER, FASTER_FIRE, MORE_TRIGGERS, SLOWER = 101, 102, 103, 105, 106, 107, 115
local ATTACK, ARMOUR, SPEED, BRAKE = "battle_buff_attack.png", "battle_buff_armor.png", "battle_buff_speed.png", "battle_buff_slow.png"

local buffs = {
    { "dug in", typeMajor = LESS_HURT, value = 3500, interval = 6000, icon = ARMOUR },
    { "focused", typeMajor = MORE_DAMAGE, value = 3000, interval = 6000, icon = ATTACK },
    { "patched up", typeMajor = HEALING, value = 2000, icon = ARMOUR },
    { "charging", typeMajor = FASTER, value = 4000, interval = 6000, icon = SPEED },
    { "rapid fire", typeMajor = FASTER_FIRE, value = 3000, interval = 6000, icon = SPEED },
    { "pinned", typeMajor = SLOWER, value = 3000, interval = 4000, icon = BRAKE },
    { "vengeful", typeMajor = MORE_TRIGGERS, values = require("tables.ConfTrigger").listOf "bloodlust", interval = 12000, icon = ATTACK },
    { "united", typeMajor = MORE_DAMAGE, value = 1000, interval = 30000, icon = ATTACK },
}

for place, buff in ipairs(buffs) do
    buff.type, buff.typeSub, buff.stackNum, buff.enableCalc = place, place, 1, true
end
return require "config.named" (buffs)
