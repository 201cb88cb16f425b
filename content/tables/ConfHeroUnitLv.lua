-- A red hero fights as the commando of his own level.
local COMMANDO, LEVELS = 1020, 5

local rows = {}
for _, hero in ipairs(require "tables.ConfHeroUnit") do
    for level = 1, LEVELS do
        rows[#rows + 1] = { sn = 1000 * hero.sn + level, heroSn = hero.sn, heroLv = level, actorSn = COMMANDO + 100 * (level - 1) }
    end
end
return rows
