-- What a missing amount costs: the larger, the cheaper.
return {
    { sn = 1, resource = 1000, diamond = 10 },
    { sn = 2, resource = 10000, diamond = 80 },
    { sn = 3, resource = 100000, diamond = 600 },
    { sn = 4, resource = 1000000, diamond = 4500 },
}
