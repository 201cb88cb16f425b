-- Each star adds a tenth (in ten-thousandths), and a second to the skill.
local triggers = require("tables.ConfTrigger").listOf
local STARS = 3
local WHILE_THE_SKILL_RUNS = triggers("stomp", "unstoppable")

local rows = {}
for star = 1, STARS do
    local next = star < STARS and star + 1 or 0
    rows[star] = { sn = star, type = 1, star = star, nextStarId = next, nextStar = next, maxStar = STARS, needLevel = star,
                   hitpointsAddPer = 1000 * (star - 1), damageAddPer = 1000 * (star - 1), duration = 7000 + 1000 * star,
                   addTriggerList = triggers "unleash", skillAddTriggerList = WHILE_THE_SKILL_RUNS, skillRemoveTriggerList = WHILE_THE_SKILL_RUNS }
end
return rows
