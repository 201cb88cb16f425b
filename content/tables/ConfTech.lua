-- The research of each level of a unit, a mine or a skill, under its own number. Page 1 is the army's, 2 the skills', 3 the
-- fleet's; 11 marks what belongs to the sea.
local BUILDING, UNIT, SKILL = 1, 2, 3
local HEADQUARTERS, DOCK, MINES = 1, 71, 9

-- The last step of the bomber and of the carrier; that of the artillery, which takes a naval gun.
local VIP_LEVELS = { [1312] = 3, [1314] = 3 }
local DOCK_LEVELS = { [1309] = 3 }

local rows = {}
local function add(subject, techType, page, order)
    local scale = techType == BUILDING and 3 or 1
    rows[#rows + 1] = {
        sn = subject.sn, techName = subject.name, techType = techType, pageSign = page, order = order,
        icon = subject.icon, level = subject.level, nextLevelSn = subject.nextLevelSn, maxLevelSn = subject.maxLevelSn,
        barrackBuildingType = subject.barrackBuildingType, barrackLevel = subject.barrackLevel, laboratoryLevel = subject.laboratoryLevel,
        upgradeResource1 = subject.upgradeResource, upgradeCost1 = subject.upgradeCost, upgradeTime = subject.upgradeTime,
        workerTypes = "1,2", unlockType = subject.barrackBuildingType == DOCK and 1 or 0, imageScaleX = scale, imageScaleY = scale,
        needVipSn = VIP_LEVELS[subject.sn] or subject.needVipSn, seaDockLevel = DOCK_LEVELS[subject.sn],
    }
end

for _, actor in ipairs(require "tables.ConfActor") do
    if (actor.barrackBuildingType or 0) > 0 then add(actor, UNIT, actor.barrackBuildingType == DOCK and "3;11" or "1", actor.category) end
end
for _, mine in ipairs(require "tables.ConfBuilding") do
    if mine.buildingClass == MINES then
        add(setmetatable({ icon = mine.battleImage, barrackBuildingType = HEADQUARTERS, barrackLevel = mine.townHallLevel, laboratoryLevel = mine.level,
                           upgradeResource = mine.upgradeResource1, upgradeCost = 8 * mine.upgradeCost1, upgradeTime = 120 * mine.level },
                         { __index = mine }), BUILDING, "1", 100 + mine.buildingType1)
    end
end
for _, skill in ipairs((require "tables.ConfSkill").researched()) do add(skill, SKILL, "2", skill.barrackLevel - skill.level + 1) end
return rows
