-- The research of each level of a unit, under the unit's own number. Page 1 is the army's, page 11 the fleet's.
local UNIT, DOCK = 2, 71

local rows = {}
for i, actor in ipairs(require "tables.ConfActor") do
    rows[i] = {
        sn = actor.sn, techName = actor.name, techType = UNIT, pageSign = actor.barrackBuildingType == DOCK and "11" or "1", order = actor.category,
        icon = actor.icon, level = actor.level, nextLevelSn = actor.nextLevelSn, maxLevelSn = actor.maxLevelSn,
        barrackBuildingType = actor.barrackBuildingType, barrackLevel = actor.barrackLevel, laboratoryLevel = actor.laboratoryLevel,
        upgradeResource1 = actor.upgradeResource, upgradeCost1 = actor.upgradeCost, upgradeTime = actor.upgradeTime,
        workerTypes = "1,2", imageScaleX = 1, imageScaleY = 1,
    }
end
return rows
