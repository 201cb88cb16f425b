-- The research of each level of a unit or a skill, under its own number. Page 1 is the army's, 2 the skills', 3 the fleet's;
-- 11 marks what belongs to the sea.
local UNIT, SKILL = 2, 3
local DOCK = 71

local rows = {}
local function add(subject, techType, page, order)
    rows[#rows + 1] = {
        sn = subject.sn, techName = subject.name, techType = techType, pageSign = page, order = order,
        icon = subject.icon, level = subject.level, nextLevelSn = subject.nextLevelSn, maxLevelSn = subject.maxLevelSn,
        barrackBuildingType = subject.barrackBuildingType, barrackLevel = subject.barrackLevel, laboratoryLevel = subject.laboratoryLevel,
        upgradeResource1 = subject.upgradeResource, upgradeCost1 = subject.upgradeCost, upgradeTime = subject.upgradeTime,
        workerTypes = "1,2", unlockType = subject.barrackBuildingType == DOCK and 1 or 0, imageScaleX = 1, imageScaleY = 1,
    }
end

for _, actor in ipairs(require "tables.ConfActor") do
    if (actor.barrackBuildingType or 0) > 0 then add(actor, UNIT, actor.barrackBuildingType == DOCK and "3;11" or "1", actor.category) end
end
for _, skill in ipairs((require "tables.ConfSkill").researched()) do add(skill, SKILL, "2", skill.barrackLevel - skill.level + 1) end
return rows
