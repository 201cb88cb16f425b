-- What an order that is carried out ("finish") or left undone ("undo") does to the lord's prestige (1) and to his subject's
-- contribution (2); together they stay 100.
return { { sn = 2, type = 2, finish1 = 10, finish2 = -10, undo1 = -10, undo2 = 10 } }
