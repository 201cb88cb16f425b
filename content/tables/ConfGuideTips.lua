-- What the overlay suggests at a level of the headquarters, until the building "cancel" stands. A tap starts the step plotSn
-- at hqMaxlevel, and before names that level.
return {
    { sn = 1, hqMinLevel = 2, hqMaxlevel = 2, image = "face_builder.png", desc = "Next: build a vehicle factory", cancel = 321001, plotSn = 31001 },
    { sn = 2, hqMinLevel = 2, hqMaxlevel = 2, image = "face_builder.png", desc = "Next: guard your base with a cannon", cancel = 141001, plotSn = 32001 },
    { sn = 3, hqMinLevel = 3, hqMaxlevel = 4, image = "face_builder.png", desc = "Next: build an airfield", cancel = 331001, plotSn = 33001 },
}
