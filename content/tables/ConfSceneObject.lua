-- What grows and lies about in a base until it is cleared, and the things beside it that can be tapped.
local DIAMONDS, GOLD, OIL, STEEL = 2, 3, 4, 5
local OBSTACLE_CLASS, OBSTACLE_TYPE = 13, 26

-- name, description, picture, size, seconds to clear, price, what it leaves, how often it is met
local obstacles = {
    { "Pine", "It was here first.", "pine_1", 2, 10, { GOLD, 100 }, { DIAMONDS, 2 }, 10 },
    { "Tree", "Gives shade, and takes room.", "tree_1", 2, 10, { GOLD, 100 }, { DIAMONDS, 2 }, 8 },
    { "Rock", "Nothing that a builder couldn't move.", "rock_2", 2, 15, { OIL, 150 }, { STEEL, 120 }, 5 },
    { "Boulder", "There is good ore in it.", "rock_3", 3, 30, { OIL, 400 }, { STEEL, 400 }, 2 },
    { "Bush", "Something glitters under it.", "bush_1", 1, 5, { GOLD, 40 }, { DIAMONDS, 1 }, 8 },
    { "Wreck", "Somebody has tried to take this coast before.", "wreck_1", 2, 20, { GOLD, 250 }, { STEEL, 300 }, 1 },
    { "Old pine", "It has seen many storms.", "pine_2", 2, 10, { GOLD, 120 }, { DIAMONDS, 3 }, 8 },
    { "Old tree", "Gives shade, and takes room.", "tree_2", 2, 10, { GOLD, 120 }, { DIAMONDS, 3 }, 6 },
    { "Stone", "Easy to stumble over.", "rock_1", 1, 5, { OIL, 40 }, { STEEL, 30 }, 5 },
}

local rows = {}
for number, obstacle in ipairs(obstacles) do
    local name, description, image, size, seconds, price, loot, weight = unpack(obstacle)
    rows[number] = {
        sn = 261000 + number, name = name, desc = description, buildingCsdImage = image, width = size, height = size, hp = 100,
        buildingClass = OBSTACLE_CLASS, buildingType1 = OBSTACLE_TYPE, buildingType2 = 1, clearTimeSeconds = seconds, clearExp = size,
        clearResource = price[1], clearCost = price[2], lootResource = loot[1], lootCount = loot[2], respawnWeight = weight,
    }
end

-- sn, name, picture
local things = {
    { 41001, "League post", "help_post" }, { 463001, "Supply crate", "gift_crate" }, { 481001, "Duty board", "duty_board" },
    { 483001, "Ferry", "sail_ship" },
}
for _, thing in ipairs(things) do
    rows[#rows + 1] = { sn = thing[1], name = thing[2], buildingCsdImage = thing[3], width = 2, height = 2, buildingType1 = math.floor(thing[1] / 10000) }
end
return rows
