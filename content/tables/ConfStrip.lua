-- The gauge of the grid: up to so much capacity it has this share of its whole length.
return {
    { sn = 1, maxPower = 200, lengthPercentage = 0.7 },
    { sn = 2, maxPower = 500, lengthPercentage = 0.8 },
    { sn = 3, maxPower = 2000, lengthPercentage = 0.9 },
    { sn = 4, maxPower = 1000000, lengthPercentage = 1 },
}
