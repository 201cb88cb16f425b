-- Who comes when units are summoned, and how often each.
local RIFLEMAN, ROCKETEER = 1001, 1005

return require "config.named" {
    { "riflemen", snList = tostring(RIFLEMAN), skinSnList = "0", weightList = "1" },
    { "guards", snList = RIFLEMAN .. "," .. ROCKETEER, skinSnList = "0,0", weightList = "3,1" },
}
