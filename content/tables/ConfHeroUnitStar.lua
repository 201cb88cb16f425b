-- The triggers of a red hero's own unit when he attacks, and of the units that he leads when he defends.
local triggers = require("tables.ConfTrigger").listOf

local stars = {
    { atkTriggerList = triggers "challenge", defTriggerList = triggers "thorns" },
    { atkTriggerList = triggers("challenge", "brothers in arms"), defTriggerList = triggers("thorns", "bloodlust") },
}

local rows = {}
for _, hero in ipairs(require "tables.ConfHeroUnit") do
    for star, lists in ipairs(stars) do
        rows[#rows + 1] = { sn = 1000 * hero.sn + star, heroSn = hero.sn, heroStar = star, atkTriggerList = lists.atkTriggerList,
                            defTriggerList = lists.defTriggerList }
    end
end
return rows
