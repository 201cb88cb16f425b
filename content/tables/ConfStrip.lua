-- The power gauge: up to so much power it is so long, in percent.
return {
    { sn = 1, maxPower = 500, lengthPercentage = 20 },
    { sn = 2, maxPower = 2000, lengthPercentage = 50 },
    { sn = 3, maxPower = 10000, lengthPercentage = 80 },
    { sn = 4, maxPower = 100000, lengthPercentage = 100 },
}
