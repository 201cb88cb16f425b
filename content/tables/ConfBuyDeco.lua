-- What casting a statue takes. Who cancels it gets all but one ingot back.
local rows = {}
for i, statue in ipairs(require "tables.ConfDeco") do
    rows[i] = { sn = statue.sn, name = statue.name, grade = statue.grade, gradeID = statue.gradeID, buildingType2 = statue.buildingType2,
                upgradeTime = statue.upgradeTime, buyItemID = statue.needItemID, buyItemNum = statue.needItemNum,
                cancelBuyItemID = statue.needItemID, cancelBuyItemNum = statue.needItemNum - 1 }
end
return rows
