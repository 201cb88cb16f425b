-- What may be done with the buildings of a class.
local rows = {}
for sn, name in pairs { "Headquarters", "Army", "Common", [7] = "Defence", [8] = "Wall", [10] = "Production", [11] = "Storage", [12] = "Sea" } do
    rows[#rows + 1] = { sn = sn, name = name, canBuy = sn > 1 and 1 or 0, canUpgrade = sn ~= 8 and 1 or 0, block = 1, attack = 1, defence = sn == 7 and 1 or 0,
                        battleReport = 1, sendViewData = 1, sendBattleData = 1 }
end
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
