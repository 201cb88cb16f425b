-- Whom a trigger hits. "The target" is the unit that the trigger's own unit last shot at.
local SELF, AROUND_SELF, TARGET, AROUND_TARGET = 1, 2, 11, 12
local OWN, OTHER = 1, 999
local NEAREST = 1
local CELL = 80
local INFANTRY = "1,2,5,6,7,20"
local NONE = "-1" -- a list that admits nothing

return require "config.named" {
    { "self", type = SELF },
    { "target", type = TARGET },
    { "comrades near", type = AROUND_SELF, unitType = OWN, radius = 4 * CELL, inOrOut = true, num = 6, disType = NEAREST, buildingTypes = NONE },
    { "foes near", type = AROUND_SELF, unitType = OTHER, radius = 6 * CELL, inOrOut = true, buildingTypes = NONE },
    { "three at the target", type = AROUND_TARGET, unitType = OTHER, radius = 3 * CELL, inOrOut = true, num = 3, disType = NEAREST },
    { "infantry at the target", type = AROUND_TARGET, unitType = OTHER, radius = 2 * CELL, inOrOut = true, actorTypes = INFANTRY,
      buildingTypes = NONE },
}
