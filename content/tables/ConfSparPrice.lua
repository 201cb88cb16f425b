-- What a missing amount costs: the larger, the cheaper.
return {
    { sn = 1, resource = 100, diamond = 12 },
    { sn = 2, resource = 1000, diamond = 96 },
    { sn = 3, resource = 10000, diamond = 720 },
    { sn = 4, resource = 100000, diamond = 5400 },
}
