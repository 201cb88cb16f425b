-- What an item of supplies holds.
return {
    { sn = 10001, resourceType = 3, count = 2000 },
    { sn = 10002, resourceType = 4, count = 2000 },
    { sn = 10003, resourceType = 5, count = 500 },
    { sn = 10004, resourceType = 6, count = 100 },
    { sn = 30002, resourceType = 103, count = 100 },
}
