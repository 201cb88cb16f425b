-- Row: a type that is at work on a unit. Column: a new effect. Everything is let in but what stands here.
local types = require "tables.ConfTriggerEffectType"
local NO, YES, ONLY_GOOD = 0, 1, 300

local function proofAgainstHarm()
    return { ATTACK = ONLY_GOOD, SPEED = ONLY_GOOD, ATT_SPEED = ONLY_GOOD, DEFENCE = ONLY_GOOD, ATT_RANGE = ONLY_GOOD, DISABLE_CURE = NO,
             IMMOBLIZE = NO, SILENT = NO, MIND_CONTROL = NO, TAUNT = NO, FEAR = NO, FORCE_PUSH = NO, FORCE_MASS = NO, FROZEN = NO,
             FATAL_BONDS = NO }
end

local refusals = {
    IMMUNE = proofAgainstHarm(),
    INVINCIBLE = proofAgainstHarm(),
    MIND_CONTROL = { MIND_CONTROL = NO, TAUNT = NO, FEAR = NO },
    TAUNT = { TAUNT = NO },
    FORCE_PUSH = { FORCE_PUSH = NO, FORCE_MASS = NO },
    FORCE_MASS = { FORCE_PUSH = NO, FORCE_MASS = NO },
    IMMOBLIZE = { FORCE_PUSH = NO, FORCE_MASS = NO, FEAR = NO },
    FROZEN = { FROZEN = NO, FORCE_PUSH = NO, FORCE_MASS = NO, FEAR = NO, TAUNT = NO },
}

local rows = {}
for i, active in ipairs(types) do
    local row, refused = { sn = active.sn, desc = active.desc }, refusals[active.desc] or {}
    for _, new in ipairs(types) do row[new.desc] = refused[new.desc] or YES end
    rows[i] = row
end
return rows
