-- What a side of a league battle is paid for beside its victories: "targetSn" is how many of them it takes.
return {
    { sn = 1, targetName = "First blood", targetPoint = 20, targetSn = 1 },
    { sn = 2, targetName = "Five victories", targetPoint = 30, targetSn = 5 },
    { sn = 3, targetName = "Ten victories", targetPoint = 50, targetSn = 10 },
    { sn = 4, targetName = "Twenty victories", targetPoint = 80, targetSn = 20 },
    { sn = 5, targetName = "Forty victories", targetPoint = 120, targetSn = 40 },
}
