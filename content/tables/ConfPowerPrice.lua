-- What a missing amount costs: the larger, the cheaper.
return {
    { sn = 1, resource = 100, diamond = 8 },
    { sn = 2, resource = 1000, diamond = 64 },
    { sn = 3, resource = 10000, diamond = 480 },
    { sn = 4, resource = 100000, diamond = 3600 },
}
