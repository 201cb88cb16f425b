-- Clouds over the world map; the key is area * 1000000 + number * 1000. A new player finds the open ones gone.
return {
    { sn = 1001000, radarLevel = 1, open = true },
    { sn = 1002000, radarLevel = 1, open = true },
    { sn = 1003000, radarLevel = 2, resourceType = 3, openCost = 5000 },
}
