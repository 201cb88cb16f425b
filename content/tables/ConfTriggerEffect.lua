-- What triggers do. Values are in ten-thousandths where they are shares, times in milliseconds. Of the entries of one type
-- on a unit only the strongest of each subType counts: each row here has its own.
local of = require("tables.ConfTriggerEffectType").of
local condition = require("tables.ConfTriggerCondition").snOf
local summoning = require("tables.ConfTriggerSummoning").snOf
local sound = require("tables.ConfAudioFile").snOf

local UP, DOWN, IN_A_RING = 1, -1, 100
local FOR_GOOD = 3600 * 1000
local OF_MAX_HP = 11
local OF_THE_SHOT, OF_OWN_MAX_HP = 999001, 999002
local AWAY_FROM_SELF, AWAY_FROM_TARGET = 123900, 123901
local EVENLY, FIRST_WEAPON, AT_ONCE = 21, 1, 1
-- Rows of ConfResCsb and of ConfAniLine.
local HEAL, SPARK, BUBBLE, FROST, GLOW, DAZED, RING, SHIMMER = "501", "502", "511", "512", "513", "514", "515", "516"
local VANISH, APPEAR, HARDEN, HARD, SOFTEN, LOCK, UNLOCK = "531", "533", "534", "535", "536", "537", "538"
local BEAM = 2

local effects = {
    { "spin up", of.ATT_MUL, UP, duration = FOR_GOOD, param1 = 5, param2 = EVENLY, param3 = 600, param4 = FIRST_WEAPON },
    { "shaped charge", of.ATT_ADDITION, UP, value = 2500, duration = FOR_GOOD, param1 = require("tables.ConfTriggerAttAddition").snOf "defences" },
    { "headshot", of.HP_PER, DOWN, value = 10000, param2 = OF_THE_SHOT, aniOnTop = SPARK },
    { "camouflage", of.INVISIBLE, UP, duration = 12000, forceEndCondition = condition "shoots", aniDurationBottom = SHIMMER,
      aniOnTop = VANISH, aniOffTop = APPEAR },
    { "bandage", of.HP, UP, value = 400, param1 = OF_MAX_HP, aniOnTop = HEAL },
    { "cleanse", of.ALL_POSITIVE, UP },
    { "reactive armour", of.SHIELD_PER, UP, value = 2000, param2 = OF_OWN_MAX_HP, aniOnTop = SPARK, audioOn = sound "armour" },
    { "bail out", of.SUMMONING, UP, param1 = summoning "riflemen", param2 = 1, param3 = 2, param5 = AT_ONCE },
    { "blast wave", of.FORCE_PUSH, DOWN, duration = 400, param1 = 600, param2 = AWAY_FROM_TARGET },
    { "energy shield", of.SHIELD_VAL, UP, value = 400, duration = 8000, aniDurationTop = BUBBLE },

    { "unleash", of.SW_SKILL, UP },
    { "terror", of.FEAR, DOWN, duration = 2500, aniDurationTop = DAZED },
    { "stomp", of.FORCE_PUSH, DOWN, duration = 400, param1 = 600, param2 = AWAY_FROM_SELF },
    { "unstoppable", of.IMMUNE, UP, duration = 8000, aniOnTop = HARDEN, aniDurationTop = HARD, aniOffTop = SOFTEN, aniDurationBottom = GLOW },

    { "challenge", of.TAUNT, DOWN, duration = 4000, aniDurationTop = DAZED },
    { "brothers in arms", of.SPIRIT_LINK, UP, value = 5000, duration = 6000, aniDurationBottom = RING },
    { "bloodlust", of.ATTACK, UP, value = 3000, duration = 5000, aniDurationBottom = GLOW },
    { "thorns", of.COUNTER, UP, value = 1500, duration = FOR_GOOD },

    { "chill", of.SPEED, DOWN, value = 4000, duration = 3000, aniDurationBottom = FROST },
    { "numb", of.ATT_SPEED, DOWN, value = 3000, duration = 3000 },
    { "deep freeze", of.FROZEN, DOWN, duration = 2000, aniDurationTop = FROST, aniOnTop = LOCK, aniOffTop = UNLOCK },
    { "arc", of.HP_PER, DOWN, value = 5000, param2 = OF_THE_SHOT, aniOnTop = SPARK },
    { "stun", of.IMMOBLIZE, DOWN, duration = 800, aniDurationTop = DAZED },
    { "turncoat", of.MIND_CONTROL, DOWN, duration = 5000, aniDurationTop = DAZED },
    { "tractor", of.FORCE_MASS, UP, value = 200, duration = 2500, aniDurationBottom = RING },

    { "bulwark", of.SHIELD_VAL, UP, value = 1500, duration = 10000, aniDurationTop = BUBBLE, audioOn = sound "armour" },
    { "garrison", of.SUMMONING, IN_A_RING, param1 = require("tables.ConfTriggerSummoningMore").snOf "garrison" },
    { "ambush", of.SUMMONING_EX, UP, param1 = require("tables.ConfTriggerSummoningEx").snOf "ambush", aniLine = BEAM },
    { "overdrive", of.ATT_SPEED, UP, value = 4000, duration = 8000, aniDurationBottom = GLOW },
    { "intelligence", of.COMMAND, UP, value = 3, aniOnTop = SPARK },

    { "shackles", of.FATAL_BONDS, DOWN, value = 3000, duration = 6000, aniDurationBottom = RING },
    { "silence", of.SILENT, DOWN, duration = 4000, aniDurationTop = DAZED },

    -- What the order to retreat gives every attacker: nothing holds him back.
    { "retreat", of.IMMUNE, UP, sn = 999999, duration = FOR_GOOD },
}

for place, effect in ipairs(effects) do
    effect.triggerEffectType, effect.incOrDec, effect.subType = effect[2], effect[3], place
end
return require "config.named" (effects)
