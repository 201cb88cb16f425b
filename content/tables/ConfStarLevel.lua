-- The stars of each kind that is trained; level 1 has none. A row's price and "needLevel" are those of the step to the next.
local BLUEPRINT, LEVELS = 40001, 6

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 and (actor.barrackBuildingType or 0) > 0 then
        for level = 1, LEVELS do
            rows[#rows + 1] = { sn = 10 * actor.category + level, category = actor.category, name = actor.name, starLevel = level,
                                blueprintId = BLUEPRINT, quantity = level < LEVELS and 3 * level or 0, needLevel = math.min(level, LEVELS - 1),
                                hitpointsAdd = 10 * (level - 1), damageAdd = 8 * (level - 1) }
        end
    end
end
return rows
