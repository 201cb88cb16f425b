-- What the rest of a site's shift costs. time in seconds.
return {
    { sn = 1, time = 60, diamond = 1 },
    { sn = 2, time = 3600, diamond = 6 },
    { sn = 3, time = 28800, diamond = 30 },
}
