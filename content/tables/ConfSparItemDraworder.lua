-- The items in the bar of the statues' panels: three metals, and polish.
return { { sn = 50001, draworder = 1 }, { sn = 50002, draworder = 2 }, { sn = 50003, draworder = 3 }, { sn = 50004, draworder = 4 } }
