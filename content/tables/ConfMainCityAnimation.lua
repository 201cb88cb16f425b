-- The round of a gold mine's truck, each as least and most.
return {
    { sn = 101, value = 120 }, { sn = 102, value = 900 },       -- frames that it waits at the mine
    { sn = 201, value = 0 }, { sn = 202, value = 2 },           -- further heaps of ore that it goes to
}
