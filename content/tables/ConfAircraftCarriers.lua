-- A carrier's wing, under the sn of its planes: two go out first, then all four.
local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    local planes = actor.aircraftCarriersInfo or 0
    if planes > 0 then rows[#rows + 1] = { sn = planes, planSn = planes, num = 4, planBatchNum = "2", lastPlanNum = 4 } end
end
return rows
