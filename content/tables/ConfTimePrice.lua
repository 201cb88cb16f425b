-- What a wait costs: the longer, the cheaper. time in seconds.
return {
    { sn = 1, time = 60, diamond = 1 },
    { sn = 2, time = 3600, diamond = 20 },
    { sn = 3, time = 86400, diamond = 260 },
    { sn = 4, time = 604800, diamond = 1000 },
}
