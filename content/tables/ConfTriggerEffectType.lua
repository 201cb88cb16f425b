-- Every effect type, from 100 on, and how the entries of one type on a unit combine. rows.of gives a type by its key.
local FLAG, SUM, FACTOR = 0, 1, 2

local keys = [[
    NONE HP HP_MAXHP DIE ATTACK SPEED ATT_SPEED DAMNATION DEFENCE RESIST
    ATT_RANGE DAMAGE_RANGE COUNTER IMMOBLIZE SILENT MIND_CONTROL DISABLE_CURE INVISIBLE TAUNT FEAR
    INVINCIBLE REDUCE IMMUNE FORCE_PUSH ATT_MUL SUMMONING EXTEND1 EXTEND2 SPIRIT_LINK FATAL_BONDS
    ATT_ADDITION ALL_POSITIVE SHIELD_VAL SHIELD_PER HP_VAL HP_PER FROZEN FORCE_MASS FORCE_DIE SW_SKILL
    COMMAND SUMMONING_EX]]

-- All others are flags. "Turned" types scale what the unit wants less of: the pause between its shots, the damage that it
-- takes, the time for which it is held. So an increase is always for the better.
local kinds = {
    ATTACK = FACTOR, SPEED = FACTOR, ATT_SPEED = FACTOR, DEFENCE = FACTOR, RESIST = FACTOR, ATT_RANGE = FACTOR, DAMAGE_RANGE = FACTOR,
    COUNTER = FACTOR, DISABLE_CURE = FACTOR, ATT_MUL = FACTOR, ATT_ADDITION = FACTOR, SHIELD_VAL = SUM, FORCE_MASS = SUM,
}
local turned = { ATT_SPEED = 1, DEFENCE = 1, RESIST = 1 }

local rows = { of = {} }
for key in keys:gmatch("%S+") do
    local kind = kinds[key] or FLAG
    rows.of[key] = 100 + #rows
    rows[#rows + 1] = { sn = rows.of[key], desc = key, valType = kind, defVal = kind == FACTOR and 10000 or 0, isTurn = turned[key] }
end
return rows
