-- What a raid on a limited point finds beside its blueprint: of each row with the place's "dropId" from L to H pieces.
local RESEARCH_PLANS = 40001
return {
    { sn = 1, dropType = RESEARCH_PLANS, itemId = 40002, dropNumL = 0, dropNumH = 1 },
    { sn = 2, dropType = RESEARCH_PLANS, itemId = 10003, dropNumL = 1, dropNumH = 3 },
    { sn = 3, dropType = RESEARCH_PLANS, itemId = 70001, dropNumL = 0, dropNumH = 2 },
}
