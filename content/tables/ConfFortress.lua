-- Places on the world map; the key is that of their cloud and a number.
local SITE, RESOURCE_POINT, CITY = 0, 1, 2
return {
    { sn = 1001001, cloud = 1001000, type = CITY, level = 1, name = "Border Post" },
    { sn = 1001002, cloud = 1001000, type = RESOURCE_POINT, level = 1, resourceType = 3, name = "Old Mine" },
    { sn = 1002001, cloud = 1002000, type = SITE, level = 1, resourceType = 4, name = "Oil Sands" },
    { sn = 1003001, cloud = 1003000, type = CITY, level = 3, name = "Harbour Fort" },
}
