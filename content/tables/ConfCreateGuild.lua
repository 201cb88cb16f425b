-- The price of founding a league.
return {
    { sn = 1, resourceType = 2, resourceNum = 200 },
}
