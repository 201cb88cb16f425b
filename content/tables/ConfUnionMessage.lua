-- The lines of a league's chat that no player has said: such a line has its row's number as its sender. infoType 1 is
-- news, 2 an alert, 4 the league's notice.
return {
    { sn = 1, infoType = 1, infoTitle = "News" },
    { sn = 2, infoType = 2, infoTitle = "Alert" },
    { sn = 4, infoType = 4, infoTitle = "League notice" },
}
