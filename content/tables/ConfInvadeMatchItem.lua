-- Items that shorten a march, by so many seconds.
return {
    { sn = 70001, type = 1, value = 60 },
    { sn = 70002, type = 1, value = 300 },
    { sn = 70003, type = 1, value = 900 },
}
