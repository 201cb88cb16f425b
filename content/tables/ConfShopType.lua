-- The pages of the build menu.
return {
    { sn = 2, name = "Economy", type = 2 },
    { sn = 3, name = "Army", type = 3 },
    { sn = 4, name = "Defence", type = 4 },
    { sn = 8, name = "Special", type = 8 },
}
