-- What a missing amount costs: the larger, the cheaper.
return {
    { sn = 1, resource = 500, diamond = 14 },
    { sn = 2, resource = 5000, diamond = 112 },
    { sn = 3, resource = 50000, diamond = 840 },
    { sn = 4, resource = 500000, diamond = 6300 },
}
