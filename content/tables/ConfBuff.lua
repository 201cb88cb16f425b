-- What items do to a building, under the item's own number.
local SHORTER_WORK, MORE_OUTPUT, SHORTER_RESEARCH = 1, 2, 4

return {
    -- parameter1: seconds
    { sn = 20001, buffType = SHORTER_WORK, parameter1 = 60 },
    { sn = 20002, buffType = SHORTER_WORK, parameter1 = 900 },
    { sn = 20003, buffType = SHORTER_WORK, parameter1 = 7200 },
    { sn = 20011, buffType = SHORTER_RESEARCH, parameter1 = 900 },
    -- percent, for so many seconds
    { sn = 20021, buffType = MORE_OUTPUT, parameter1 = 100, parameter2 = 3600 },
}
