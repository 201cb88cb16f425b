-- The flags that a league may choose from.
return {
    { sn = 1, flagIcon = "flag_default.png", defaultFlag = 1 },
}
