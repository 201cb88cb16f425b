-- What units do by themselves: name, condition, target, effects; then the rest of its fields, times in milliseconds.
-- Unless its row says otherwise a trigger is sure to fire, and may do so any number of times.
local condition = require("tables.ConfTriggerCondition").snOf
local target = require("tables.ConfTriggerTarget").snOf
local effect = require("tables.ConfTriggerEffect").snOf
local sound = require("tables.ConfAudioFile").snOf

local ALWAYS, UNLIMITED = 10000, 1000000
local SHOCK_WAVE, TREMOR = "503", "506" -- ConfResCsb
local LIGHTNING, BEAM = 1, 2 -- ConfAniLine

local triggers = {
    -- Of the troops.
    { "spin up", "arrives", "self", { "spin up" } },
    { "shaped charge", "arrives", "self", { "shaped charge" } },
    { "headshot", "third shot", "target", { "headshot" } },
    { "camouflage", "arrives", "self", { "camouflage" } },
    { "triage", "always", "comrades near", { "bandage", "cleanse" }, timeCD = 6000, audio = sound "heal" },
    { "reactive armour", "half dead", "self", { "reactive armour" }, count = 1 },
    { "bail out", "dies", "self", { "bail out" }, count = 1, time = 600 },
    { "blast wave", "third shot", "infantry at the target", { "blast wave" }, time = 800 },

    -- Of the super weapon: the defender's starts its skill by itself, and the other two come with the skill.
    { "unleash", "loses a quarter", "self", { "unleash" }, count = 1 },
    { "stomp", "always", "foes near", { "stomp", "terror" }, timeCD = 4000, aniBottom = TREMOR, audio = sound "thud" },
    { "unstoppable", "always", "self", { "unstoppable" }, count = 1 },

    -- Of heroes.
    { "challenge", "is hit", "foes near", { "challenge" }, timeCD = 10000, aniBottom = SHOCK_WAVE },
    { "brothers in arms", "is hit", "comrades near", { "brothers in arms" }, timeCD = 12000, aniLine = BEAM },
    { "bloodlust", "kills", "self", { "bloodlust" } },
    { "thorns", "arrives", "self", { "thorns" } },

    -- Of tower cores.
    { "chill", "shoots", "target", { "chill", "numb" }, timeCD = 1000 },
    { "deep freeze", "shoots", "three at the target", { "chill", "deep freeze" }, timeCD = 6000 },
    { "arc", "third shot", "three at the target", { "arc" }, aniLine = LIGHTNING, audio = sound "crackle" },
    { "thunder", "third shot", "three at the target", { "arc", "stun" }, aniLine = LIGHTNING, audio = sound "crackle" },
    { "tractor", "shoots", "target", { "tractor" }, timeCD = 8000, aniLine = BEAM },
    { "turncoat", "shoots", "target", { "turncoat" }, timeCD = 12000, count = 2, probability = 5000, aniLine = BEAM },

    -- Of the rules of a battle: see scripts/features/trigger_groups.lua.
    { "bulwark", "is hit", "self", { "bulwark" }, count = 1 },
    { "garrison", "half dead", "self", { "garrison" }, count = 1 },
    { "ambush", "is hit", "self", { "ambush" }, count = 2, timeCD = 15000 },
    { "overdrive", "half dead", "self", { "overdrive" }, count = 1 },
    { "intelligence", "half dead", "self", { "intelligence" }, count = 1 },

    -- Of all towers of a kind.
    { "shackles", "shoots", "three at the target", { "shackles" }, timeCD = 8000, aniLine = BEAM },
    { "silence", "shoots", "target", { "silence" }, timeCD = 5000 },

    -- What the player's shield skill hands out.
    { "energy shield", "always", "self", { "energy shield" }, sn = 9001, count = 1 },
}

for _, trigger in ipairs(triggers) do
    trigger.condition1, trigger.targetId = condition(trigger[2]), target(trigger[3])
    for slot, name in ipairs(trigger[4]) do trigger["triggerEffect" .. slot] = effect(name) end
    trigger.count, trigger.probability = trigger.count or UNLIMITED, trigger.probability or ALWAYS
end
return require "config.named" (triggers)
