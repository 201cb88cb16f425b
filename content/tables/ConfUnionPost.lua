-- The roles in a league, and how many may hold each. The first three are its officers.
return {
    { sn = 1, postName = "Leader", humanNumber = 1 },
    { sn = 2, postName = "Deputy", humanNumber = 2 },
    { sn = 3, postName = "Marshal", humanNumber = 3 },
    { sn = 4, postName = "Envoy", humanNumber = 3 },
    { sn = 5, postName = "Veteran", humanNumber = 4 },
    { sn = 6, postName = "Elite", humanNumber = 6 },
    { sn = 7, postName = "Member", humanNumber = 30 },
}
