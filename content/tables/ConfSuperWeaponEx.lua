-- Long barrels.
return {
    { sn = 1, type = 1, level = 1, maxLevel = 1, damagePH1 = 30, attackRange = 40 },
}
