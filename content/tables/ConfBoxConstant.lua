-- What it costs in diamonds to open a box without its key, by that key.
return {
    { sn = 60001, keyPrice = 20 },
    { sn = 60002, keyPrice = 60 },
    { sn = 60003, keyPrice = 120 },
}
