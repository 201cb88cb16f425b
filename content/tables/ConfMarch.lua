-- What the rest of a march costs. time in seconds.
return {
    { sn = 1, time = 60, diamond = 2 },
    { sn = 2, time = 600, diamond = 15 },
    { sn = 3, time = 3600, diamond = 60 },
}
