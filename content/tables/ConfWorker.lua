-- What a builder costs in diamonds, and for how many days. The first one is the player's own.
return {
    { sn = 1 },
    { sn = 2, cost = 300, time = 3 },
}
