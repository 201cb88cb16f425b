-- From which headquarters level on there is what.
return {
    { sn = 200, level = 1 }, { sn = 2001, level = 2 }, { sn = 2002, level = 4 }, { sn = 2003, level = 6 },      -- teams
    { sn = 4001, level = 5 },                                                               -- stronger defence buildings
    { sn = 5001, level = 4 },                                                               -- stronger skills
    { sn = 7001, level = 5 }, { sn = 10001, level = 7 },                                    -- the war room's cards
    { sn = 8001, level = 2 },                                                               -- shop
    { sn = 9001, level = 3 },                                                               -- daily activity
}
