-- What may lie in the bag. "label" is its tab there, "overlap" the size of a stack; function 1 gives what
-- ConfGiftResource says. Supplies other than gold sell for gold.
local held = {}
for _, gift in ipairs(require "tables.ConfGiftResource") do held[gift.sn] = gift.count end
local function supplies(sn, resource, grade, level)
    return { sn = sn, name = "Crate of " .. resource, itemDesc = "Holds " .. held[sn] .. " " .. resource .. " for your stores.",
             iconId = "icon_item_" .. resource, label = 1, type = 1, grade = grade,
             sequenceNumber = sn, overlap = 99, isoverlapUse = true, func = 1, needHumanLevel = level,
             sell = resource ~= "gold", resourceType = 3, amount = 400 * grade }
end

-- Function 2: used on a building, it does what the row of ConfBuff with its own number says.
local function buff(sn, name, description, icon, grade)
    return { sn = sn, name = name, itemDesc = description, iconId = icon, label = 3, type = 3, grade = grade, sequenceNumber = sn,
             overlap = 99, func = 2, p1 = sn, autoClose = icon == "icon_item_boost", needHumanLevel = grade < 3 and 1 or 10 }
end

-- Used from the menus of the world map.
local function onTheMap(sn, name, description, icon, grade)
    return { sn = sn, name = name, itemDesc = description, iconId = icon, label = 3, type = 3, grade = grade, sequenceNumber = sn,
             overlap = 99, needHumanLevel = grade < 3 and 1 or 10 }
end

-- Opens a supply box of that grade; see ConfBoxType.
local function key(grade, name)
    return { sn = 60000 + grade, name = name, itemDesc = "Opens a supply box of its colour.", iconId = "world_box_key_" .. grade, label = 4,
             type = 2, grade = grade, sequenceNumber = 60000 + grade, overlap = 99, needHumanLevel = grade == 1 and 1 or 10 }
end

-- For statues. No beginner has these, nor those of VIP.
local function material(sn, name, description, icon, grade)
    return { sn = sn, name = name, itemDesc = description, iconId = icon, label = 2, type = 2, grade = grade, sequenceNumber = sn,
             overlap = 999, needHumanLevel = 2 }
end

-- Functions 20 and 21: it gives the VIP points or the time of the goods with its own number.
local function vip(goods, func)
    return { sn = goods.sn, name = goods.name, itemDesc = goods.desc, iconId = goods.icon:gsub("%.png", ""), label = 3, type = 3, grade = goods.sn % 10,
             sequenceNumber = goods.sn, overlap = 99, isoverlapUse = true, func = func, needHumanLevel = 2 }
end
local packs, cards = require "tables.ConfPayVIPGrade", require "tables.ConfPayVIPCard"

return {
    key(1, "Green key"), key(2, "Blue key"), key(3, "Violet key"),
    supplies(10001, "gold", 1, 1),
    supplies(10002, "oil", 1, 1),
    supplies(10003, "steel", 2, 1),
    supplies(10004, "crystal", 3, 5),
    material(50001, "Bronze ingot", "The smelter casts plain statues of it. Every base you defeat outside the arenas brings some.", "icon_item_bronze", 1),
    material(50002, "Silver ingot", "For statues of twice the effect. Two stars outside the arenas bring it.", "icon_item_silver", 2),
    material(50003, "Titanium ingot", "For the best statues. Three stars outside the arenas bring it.", "icon_item_titanium", 3),
    material(50004, "Polish", "Doubles the effect of a statue in your base for some hours.", "icon_item_polish", 2),
    vip(packs[1], 20), vip(packs[2], 20), vip(packs[3], 20),
    vip(cards[1], 21), vip(cards[2], 21), vip(cards[3], 21),
    buff(20001, "Overtime", "The builders are done 1 minute sooner.", "icon_item_speed_1", 1),
    buff(20002, "Night shift", "The builders are done 15 minutes sooner.", "icon_item_speed_2", 2),
    buff(20003, "Pioneer company", "The builders are done 2 hours sooner.", "icon_item_speed_3", 3),
    buff(20011, "Flash of genius", "A research is done 15 minutes sooner.", "icon_item_research", 2),
    buff(20021, "Bonus pay", "A mine or plant brings in twice as much for 1 hour.", "icon_item_boost", 2),
    onTheMap(70001, "Tailwind", "A marching army arrives 1 minute sooner.", "icon_item_march_1", 1),
    onTheMap(70002, "Forced march", "A marching army arrives 5 minutes sooner.", "icon_item_march_2", 2),
    onTheMap(70003, "Airlift", "A marching army arrives at once.", "icon_item_march_3", 3),
    onTheMap(70010, "Scouting order", "Finds another opponent for a city on the world map at once.", "icon_item_scouts", 1),
    { sn = 30001, name = "Rename card", itemDesc = "Lets your commander take another name.", iconId = "icon_prop_31", label = 4, type = 1,
      grade = 2, sequenceNumber = 30001, overlap = 1, func = 3, needHumanLevel = 1 },
    -- type2 4: it lifts morale, and the bag is marked as long as it can be used.
    { sn = 30002, name = "Victory parade", itemDesc = "Lifts morale: the army earns 100 merits.", iconId = "icon_prop_32", label = 4, type = 1,
      type2 = 4, grade = 3, sequenceNumber = 30002, overlap = 99, func = 1, needHumanLevel = 2 },
    { sn = 40001, name = "Blueprint", itemDesc = "Adds stars to units in the research agency. They take 3, 6 and 9.", iconId = "icon_item_blueprint",
      label = 2, type = 2, grade = 2, sequenceNumber = 40001, overlap = 999, needHumanLevel = 1 },
    { sn = 40002, name = "Prototype part", itemDesc = "5 to 8 of them activate a new unit in the research agency.", iconId = "icon_item_prototype",
      label = 2, type = 2, grade = 3, sequenceNumber = 40002, overlap = 999, needHumanLevel = 1 },
    { sn = 40003, name = "Mining permit", itemDesc = "Allows one more gold mine. Build it from the last page of the build menu.",
      iconId = "icon_item_permit", label = 2, type = 2, grade = 3, sequenceNumber = 40003, overlap = 1, needHumanLevel = 5 },
}
