-- The price of founding a league.
return {
    { sn = 1, resourceType = 3, resourceNum = 10000 },
}
