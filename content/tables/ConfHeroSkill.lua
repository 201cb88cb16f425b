-- name, the hero's call, whom it watches, for what; its buffs: { target, buff }; casts in a battle, seconds between them.
local target = require("tables.ConfSkillTarget").snOf
local trigger = require("tables.ConfSkillTrigger").snOf
local buffs = require "tables.ConfSkillBuff"
local OVER_THE_UNIT, UNDER_THE_UNIT = 521, 522 -- ConfResCsb

local skills = {
    { "Dig in", "Hold the line!", "led", "is hurt", { { "led", "dug in" } }, 3, 20 },
    { "Focus fire", "Fire at will!", "led", "attacks", { { "led", "focused" } }, 3, 20 },
    { "Charge", "Move, move!", "led", "has landed", { { "led", "charging" } }, 1, 0 },
    { "Field hospital", "Stay with me!", "led", "is hurt", { { "led", "patched up" } }, 3, 15 },
    { "Vengeance", "Make them pay!", "own side", "dies", { { "led", "vengeful" }, { "led", "rapid fire" } }, 2, 25 },
    { "Barrage", "All guns, fire!", "led", "attacks", { { "led", "rapid fire" } }, 3, 20 },
    { "Suppression", "Pin them down!", "led", "is hurt", { { "other side", "pinned" } }, 2, 25 },
    { "Iron Company", "We stand as one!", "led", "attacks", { { "led", "united" } }, 1, 0 },
}

for _, skill in ipairs(skills) do
    local name, call, watched, event, given, casts, pause = unpack(skill, 1, 7)
    skill.name, skill.heroText, skill.trigger, skill.triggerId1 = name, call, target(watched), trigger(event)
    skill.count, skill.skillCD = casts, 1000 * pause
    for slot, pair in ipairs(given) do skill["targetId" .. slot], skill["buffId" .. slot] = target(pair[1]), buffs.snOf(pair[2]) end
    skill.skillIcon, skill.skillEffect, skill.skillEffectBase, skill.duration = buffs[skill.buffId1].icon, OVER_THE_UNIT, UNDER_THE_UNIT, 1200
end
return require "config.named" (skills)
