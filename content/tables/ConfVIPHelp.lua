return {
    { sn = 1, desc = "Points raise your VIP level, and it never falls. Every day's first login brings some, more for each day in a row; packs bring many at once.\n\n" ..
                     "Most privileges hold only while you have VIP time, which comes from cards.\n\nA level's gift is on sale once, and only while you are at that level." },
}
