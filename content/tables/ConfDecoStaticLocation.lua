return {
    { sn = 1, buildingType1 = 45, buildingType2 = 1, building = 1, gridX = 16, gridY = 26 },
    { sn = 2, buildingType1 = 45, buildingType2 = 1, building = 2, gridX = 22, gridY = 26 },
}
