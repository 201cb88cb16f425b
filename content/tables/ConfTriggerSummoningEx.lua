-- Summoning about units that are chosen first.
local who = require("tables.ConfTriggerSummoning").snOf
local OTHER, FARTHEST, AT_ONCE = 999, 2, 1
local CELL = 80
local LONG_RANGE = "7,9,10"

return require "config.named" {
    { "ambush", summSn = who "riflemen", num = 2, delayTime = 1500, sizeMin = 1, sizeMax = 3, summSizeW = 1, summSizeH = 1, showType = AT_ONCE,
      targetUnitType = OTHER, targetActorTypes = LONG_RANGE, targetRadius = 20 * CELL, targetInOrOut = true, targetDisType = FARTHEST,
      targetNum = 2 },
}
