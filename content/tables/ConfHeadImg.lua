-- The pictures that a commander can have, with a second line for those that he owns. useCost in the currency costType; 0 is free.
return {
    { sn = 1001, name = "Sergeant", name1 = "First ashore", HeadImg = "head_1.png", PhotoImg = "head_1.png", sort = 1 },
    { sn = 1002, name = "Engineer", name1 = "Pioneers", HeadImg = "head_2.png", PhotoImg = "head_2.png", sort = 2 },
    { sn = 1003, name = "Scout", name1 = "Far horizons", HeadImg = "head_3.png", PhotoImg = "head_3.png", sort = 3 },
    { sn = 1004, name = "Diver", name1 = "Coast guard", HeadImg = "head_4.png", PhotoImg = "head_4.png", sort = 4 },
    { sn = 1005, name = "Captain", name1 = "Patrol boats", HeadImg = "head_5.png", PhotoImg = "head_5.png", sort = 5 },
    { sn = 1006, name = "Pilot", name1 = "Air wing", HeadImg = "head_6.png", PhotoImg = "head_6.png", sort = 6 },
    { sn = 1007, name = "Admiral", name1 = "High seas", HeadImg = "head_7.png", PhotoImg = "head_7.png", sort = 7, costType = 2, useCost = 200 },
    { sn = 1008, name = "Miner", name1 = "Crystal pits", HeadImg = "head_8.png", PhotoImg = "head_8.png", sort = 8, costType = 3, useCost = 5000 },
    { sn = 1009, name = "Banker", name1 = "War bonds", HeadImg = "head_9.png", PhotoImg = "head_9.png", sort = 10, costType = 3, useCost = 120000 },
    { sn = 1010, name = "Empress", name1 = "Old empire", HeadImg = "head_10.png", PhotoImg = "head_10.png", sort = 9, costType = 2, useCost = 800 },
}
