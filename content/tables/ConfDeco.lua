-- The statues: four kinds, each in three metals. Melted down, half of its metal comes back.
local STATUE, CLASS, BRONZE = 45, 14, 50001

local kinds = {
    { "guardian", "A guardian watches over your buildings." },
    { "champion", "A champion gives your troops heart." },
    { "worker", "A worker spurs on your mines, pumps and steel works." },
    { "strategist", "A strategist serves your weapon command." },
}
local metals = { "Bronze", "Silver", "Titanium" }
local castingSeconds = { 120, 1200, 7200 }

local rows = {}
for kind, words in ipairs(kinds) do
    for grade, metal in ipairs(metals) do
        rows[#rows + 1] = {
            sn = STATUE * 10000 + kind * 1000 + grade, name = metal .. " " .. words[1], infoDesc = words[2], gradeID = grade, gradeName = metal,
            grade = grade, level = 1, buildingClass = CLASS, buildingType1 = STATUE, buildingType2 = kind, width = 3, height = 3, hp = 500,
            needItemID = BRONZE + grade - 1, needItemNum = 6, removeGetID = BRONZE + grade - 1, removeGetNum = 3, upgradeTime = castingSeconds[grade],
            buildingCsdImage = tostring(STATUE * 100 + kind * 10 + grade), imageScaleX = 1, imageScaleY = 1,
        }
    end
end
return rows
