-- The boxes that a day's activity points open.
return {
    { sn = 1, needActivePoint = 15, itemSn = 10001, itemCount = 1 },
    { sn = 2, needActivePoint = 30, itemSn = 20001, itemCount = 5 },
    { sn = 3, needActivePoint = 45, itemSn = 10003, itemCount = 2 },
    { sn = 4, needActivePoint = 60, itemSn = 20002, itemCount = 2 },
    { sn = 5, needActivePoint = 80, itemSn = 40001, itemCount = 3 },
    { sn = 6, needActivePoint = 100, itemSn = 20003, itemCount = 1 },
}
