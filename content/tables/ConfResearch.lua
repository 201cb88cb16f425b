-- The golden line of research: so many diamonds rent it for so many seconds.
return { { sn = 2, type = 2, cost = 100, time = 24 * 3600 } }
