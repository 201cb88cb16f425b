-- What may lie in the bag. "label" is its tab there, "overlap" the size of a stack; function 1 gives what
-- ConfGiftResource says.
local function supplies(sn, name, icon, grade, level)
    return { sn = sn, name = name, itemDesc = "Open it to fill your stores.", iconId = icon, label = 1, type = 1, grade = grade,
             sequenceNumber = sn, overlap = 99, isoverlapUse = true, func = 1, needHumanLevel = level }
end

return {
    supplies(10001, "Crate of gold", "icon_res_gold", 1, 1),
    supplies(10002, "Barrel of oil", "icon_res_oil", 1, 1),
    supplies(10003, "Pallet of steel", "icon_res_steel", 2, 1),
    supplies(10004, "Case of crystal", "icon_res_crystal", 3, 5),
    { sn = 30001, name = "Rename card", itemDesc = "Lets your commander take another name.", iconId = "icon_prop_31", label = 2, type = 2,
      grade = 2, sequenceNumber = 30001, overlap = 1, func = 3, needHumanLevel = 1 },
}
