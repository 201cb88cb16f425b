-- Every unit can show its attack multipliers.
local EVERY_UNIT, MULTIPLIER = 0, 517

return { { sn = 1, ownerType = EVERY_UNIT, csbSn = MULTIPLIER } }
