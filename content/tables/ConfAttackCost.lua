-- What a headquarters of a level pays on the world map: for an attack, for a march, and after one for plunder or conquest.
-- An attack costs all the same, since the scout names a garrison's own price (ConfMissionNpc) for it.
local OIL, POWER = 4, 7
local rows = {}
for level = 1, 10 do
    rows[level] = {
        sn = level,
        attResType = OIL, attackCost = 50,
        intrusionResType = POWER, intrusionCost = 10 + 5 * level,
        intrusionAttResType = OIL, intrusionAttCost = 30 * level,
        intrusionConquerResType = OIL, intrusionConquerCost = 80 * level,
    }
end
return rows
