-- Places on the world map; the key is that of their cloud and a number, as their node in layouts/map/world_map_item says it.
local SITE, POINT, CITY, LAND, LIMITED = 0, 1, 2, 3, 4
local GOLD, OIL, STEEL, CRYSTAL = 3, 4, 5, 6
local RESEARCH_PLANS = 40001
-- "layoutId": how a player finds the place on the local server (server/world/Clouds.cpp). Without one a garrison holds it.
local STRANGER, VASSAL, ELITE, HELD, INVADER, OWN, RESTING = 1, 2, 3, 4, 5, 6, 7

local places = {
    -- key    kind  level  name
    { 1001001, CITY, 1, "Border Post" },
    { 1001002, POINT, 1, "Old Mine", resourceType = GOLD },
    { 1001003, CITY, 1, "Millbrook", layoutId = STRANGER },
    { 1001004, CITY, 2, "Fernhill", layoutId = VASSAL },
    { 1001005, CITY, 3, "Eagle Rock", layoutId = ELITE },
    { 1001006, CITY, 1, "Reedham", layoutId = STRANGER },
    { 1001007, CITY, 1, "Southwick", layoutId = HELD },
    { 1001008, CITY, 1, "Larkfield", layoutId = VASSAL },
    { 1001009, CITY, 2, "Crow's Nest", layoutId = INVADER },
    { 1002001, SITE, 1, "Oil Sands", resourceType = OIL, layoutId = RESTING },
    { 1002002, LAND, 1, "Gold Creek", resourceType = GOLD },
    { 1002003, LAND, 2, "Iron Hill", resourceType = STEEL, layoutId = STRANGER },
    { 1002004, LAND, 1, "Tar Flats", resourceType = OIL, layoutId = OWN },
    { 1002005, LIMITED, 2, "Smugglers' Den", resourceType = CRYSTAL, dropId = RESEARCH_PLANS },
    { 1002006, LIMITED, 1, "Arms Depot", resourceType = STEEL, dropId = RESEARCH_PLANS },
    { 1002007, POINT, 2, "Pirate Rig", resourceType = OIL, isWater = true },

    { 1003001, CITY, 2, "Harbour Fort" },
    { 1003002, POINT, 2, "Quarry", resourceType = STEEL },
    { 1003003, CITY, 2, "Eastgate", layoutId = STRANGER },
    { 1004001, CITY, 3, "High Keep", layoutId = INVADER },
    { 1004002, POINT, 2, "Prospectors' Camp", resourceType = GOLD },
    { 1004003, CITY, 2, "Westmoor", layoutId = STRANGER },

    { 2001001, CITY, 3, "North Watch" },
    { 2001002, CITY, 3, "Pinecrest", layoutId = STRANGER },
    { 2001003, LAND, 3, "Crystal Vale", resourceType = CRYSTAL },
    { 2002001, CITY, 4, "Frosthaven", layoutId = VASSAL },
    { 2002002, POINT, 4, "Deep Shaft", resourceType = STEEL },
    { 2002003, LIMITED, 4, "Secret Lab", resourceType = CRYSTAL, dropId = RESEARCH_PLANS },

    { 3001001, CITY, 5, "Dune Fort" },
    { 3001002, CITY, 5, "Saltmarket", layoutId = STRANGER },
    { 3001003, POINT, 5, "Gulf Rig", resourceType = OIL, isWater = true },
    { 3002001, CITY, 7, "Red Citadel", layoutId = ELITE },
    { 3002002, LAND, 6, "Black Wells", resourceType = OIL, layoutId = STRANGER },
    { 3002003, POINT, 6, "Sun Mine", resourceType = GOLD },

    { 4001001, CITY, 10, "Storm Bastion" },
    { 4001002, CITY, 9, "Last Light", layoutId = STRANGER },
    { 4001003, POINT, 8, "Ocean Rig", resourceType = OIL, isWater = true },
}

-- The pictures of models/world_places.py. A cleared site has one of the game's choice.
local RESOURCES = { [GOLD] = "gold", [OIL] = "oil", [STEEL] = "steel", [CRYSTAL] = "crystal" }
local function pictureOf(place, kind, level)
    if place.isWater then return "rig" end
    if kind == LIMITED then return "depot" end
    if kind == LAND then return "land_" .. RESOURCES[place.resourceType] end
    if kind ~= CITY then return "point_" .. RESOURCES[place.resourceType] end
    if not place.layoutId then return level < 3 and "fort_1" or "fort_2" end
    return "town_" .. math.min(level, 3)
end

local rows = {}
for i, place in ipairs(places) do
    local sn, kind, level, name = unpack(place)
    local guarded = kind ~= SITE and (kind ~= CITY or not place.layoutId)
    rows[i] = {
        sn = sn, cloud = sn - sn % 1000, type = kind, level = level, name = name, npc = guarded and sn or 0,
        icon = "world_" .. pictureOf(place, kind, level) .. ".png",
        resourceType = place.resourceType, dropId = place.dropId, layoutId = place.layoutId, isWater = place.isWater,
        dropBlueprintId = kind == LIMITED and RESEARCH_PLANS or nil,
    }
end
return rows
