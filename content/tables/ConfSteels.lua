-- What a missing amount costs: the larger, the cheaper.
return {
    { sn = 1, resource = 100, diamond = 2 },
    { sn = 2, resource = 1000, diamond = 14 },
    { sn = 3, resource = 10000, diamond = 112 },
    { sn = 4, resource = 100000, diamond = 840 },
    { sn = 5, resource = 1000000, diamond = 6300 },
}
