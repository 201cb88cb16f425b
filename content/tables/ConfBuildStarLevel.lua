-- The stars of the mines, from none on. A row's price and "needLevel" are those of the step that leads to it.
local BLUEPRINT, PROTOTYPE_PART, DEFENCES, MINES, STARS = 40001, 40002, 7, 9, 5

local rows = {}
for _, type in ipairs { 12, 15 } do
    for stars = 0, STARS do
        rows[#rows + 1] = { sn = 10 * type + stars, buildingClass = MINES, buildingType1 = type, starLevel = stars, isTeck = 1, needLevel = stars,
                            blueprintId1 = BLUEPRINT, quantity1 = 2 * stars,
                            blueprintId2 = stars > 1 and PROTOTYPE_PART or 0, quantity2 = math.max(stars - 1, 0),
                            hitpointsAdd = 20 * stars, hitpointsAddSpecial = 20 * stars, damageAdd = 10 * stars, damageAddSpecial = 10 * stars }
    end
end
-- Those of the towers come with their level.
for _, type in ipairs { 9, 10, 14, 16, 17, 38 } do
    for stars = 1, STARS do
        rows[#rows + 1] = { sn = 10 * type + stars, buildingClass = DEFENCES, buildingType1 = type, starLevel = stars, needLevel = 2 * stars,
                            hitpointsAdd = 2 * stars, damageAdd = 2 * stars }
    end
end
return rows
