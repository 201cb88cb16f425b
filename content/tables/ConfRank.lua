-- The frames of those who have led a ranking; the limits are days times 60.
return {
    { sn = 1, timeLower = 0, timeUpper = 360, icon = "rank_frame_1.png" },
    { sn = 2, timeLower = 360, timeUpper = 6000000, icon = "rank_frame_2.png" },
}
