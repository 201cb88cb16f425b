return {
    { sn = 1, type = 1, star = 1, maxStar = 1, hp = 400 },
}
