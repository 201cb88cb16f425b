-- Summoning into a ring about a unit; its radii are in cells.
local who = require("tables.ConfTriggerSummoning").snOf
local AT_ONCE = 1

return require "config.named" {
    { "garrison", summSn = who "guards", num = 4, sizeMin = 0, sizeMax = 2, summSizeW = 1, summSizeH = 1, showType = AT_ONCE },
}
