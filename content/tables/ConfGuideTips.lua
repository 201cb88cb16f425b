-- What the overlay suggests at a level of the headquarters, until the building "cancel" stands. A tap starts the step plotSn.
return {
    { sn = 1, hqMinLevel = 2, hqMaxlevel = 2, image = "face_builder.png", desc = "Next: build a vehicle factory", cancel = 321001, plotSn = 31001 },
    { sn = 2, hqMinLevel = 2, hqMaxlevel = 2, image = "face_builder.png", desc = "Next: guard your base with a cannon", cancel = 141001, plotSn = 32001 },
}
