-- What another builder costs in diamonds, and for how many days.
return {
    { sn = 1 },
    { sn = 2 },
    { sn = 3, cost = 300, time = 3 },
    { sn = 4, cost = 600, time = 7 },
}
