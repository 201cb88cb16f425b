-- What the tutorial's last panel shows: a unit (p1 = 1) or a skill, and the level of the headquarters that it takes. The player
-- has reached the second.
return {
    { sn = 1, p1 = 1, p2 = 1007, p3 = 3 },
    { sn = 2, p1 = 2, p2 = 20301, p3 = 3 },
    { sn = 3, p1 = 1, p2 = 1011, p3 = 4 },
    { sn = 4, p1 = 2, p2 = 30001, p3 = 4 },
}
