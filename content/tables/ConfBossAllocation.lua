-- The boss at every level: a body of the buildings' table, and its guns, placed in cells from its corner.
local BODY, CANNON, ROCKETS = 901000, 911000, 921000
local LEVELS = 10

local guns = { { CANNON, 4.5, 1.5 }, { CANNON, 1.5, 4.5 }, { ROCKETS, 1.5, 1.5 }, { ROCKETS, 4.5, 4.5 } }

local bodies = {}
for _, building in ipairs(require "tables.ConfBuilding") do bodies[building.sn] = building end

local rows = {}
for level = 1, LEVELS do
    local body = bodies[BODY + level]
    local row = { sn = level, level = tostring(level), portrait = "boss_head.png", buildingSn = body.sn }
    for _, field in ipairs { "name", "infoDesc", "buildingClass", "buildingType1", "buildingType2", "width", "height", "battleImage",
                             "buildingCsdImage", "deathEffect" } do
        row[field] = body[field]
    end
    for slot, gun in ipairs(guns) do row["w" .. slot], row["xLocation" .. slot], row["yLocation" .. slot] = gun[1] + level, gun[2], gun[3] end
    rows[level] = row
end
return rows
