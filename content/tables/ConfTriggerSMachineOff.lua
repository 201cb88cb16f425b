-- Row: a new effect. Column: what it ends of a type that is at work on the unit.
local of = require("tables.ConfTriggerEffectType").of
local THE_BAD, TURNED_BAD, ALL = 4, 30, 1000 -- a turned type's lists are swapped

local function cleansing(key)
    return { sn = of[key], desc = key, ATTACK = THE_BAD, SPEED = THE_BAD, ATT_SPEED = TURNED_BAD, DEFENCE = TURNED_BAD, ATT_RANGE = THE_BAD,
             IMMOBLIZE = ALL, FROZEN = ALL, SILENT = ALL, TAUNT = ALL, FEAR = ALL, FORCE_MASS = ALL, FATAL_BONDS = ALL, DISABLE_CURE = ALL }
end

return {
    cleansing "IMMUNE",
    cleansing "ALL_POSITIVE",
    { sn = of.FROZEN, desc = "FROZEN", FEAR = ALL, FORCE_PUSH = ALL, FORCE_MASS = ALL },
}
