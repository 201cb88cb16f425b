-- A weapon of -1 is the unit's own.
return {
    { sn = 1, type = 1, skinId = 1, level = 1, maxLevel = 1, weapon1 = -1, weapon2 = -1, weapon3 = -1, weapon4 = -1 },
    { sn = 2, type = 2, skinId = 2, level = 1, maxLevel = 1, weapon1 = -1, weapon2 = -1, weapon3 = -1, weapon4 = -1 },
}
