-- Buildings that stand where they are, by type and number.
return {
    { sn = 1, buildingType = 1, building = 1, gridX = 18, gridY = 18 },
    { sn = 2, buildingType = 2, building = 1, gridX = 28, gridY = 12 },
    { sn = 3, buildingType = 2, building = 2, gridX = 28, gridY = 18 },
    { sn = 4, buildingType = 2, building = 3, gridX = 28, gridY = 24 },
    { sn = 5, buildingType = 71, building = 1, gridX = 40, gridY = 18 },
}
