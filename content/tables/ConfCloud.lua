-- Clouds over the world map; the key is area * 1000000 + number * 1000. A new player finds the open ones gone. Radar
-- levels never fall with the key: the game offers a cloud only when none before it needs less.
local OIL = 4
local function cloud(sn, radarLevel, oil) return { sn = sn, radarLevel = radarLevel, resourceType = OIL, openCost = oil } end
return {
    { sn = 1001000, radarLevel = 1, open = true },
    { sn = 1002000, radarLevel = 1, open = true },
    cloud(1003000, 1, 200),
    cloud(1004000, 1, 400),
    cloud(2001000, 2, 1500),
    cloud(2002000, 3, 4000),
    cloud(3001000, 4, 9000),
    cloud(3002000, 6, 30000),
    cloud(4001000, 8, 120000),
}
