-- An attack on a base, the defence against waves, the boss, and the two at sea. All end on the common result screen.
return {
    { sn = 1, isSea = false },
    { sn = 7, isSea = false },
    { sn = 8, isSea = false },
    { sn = 13, isSea = true },
    { sn = 14, isSea = true },
}
