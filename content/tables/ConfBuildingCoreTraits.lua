local trigger = require("tables.ConfTrigger").snOf

return {
    { sn = 11, name = "Chill", traitsIcon = "trait_frost.png", traitsStar = 1, triggerId = trigger "chill" },
    { sn = 12, name = "Deep freeze", traitsIcon = "trait_frost.png", traitsStar = 2, triggerId = trigger "deep freeze" },
    { sn = 21, name = "Arc", traitsIcon = "trait_storm.png", traitsStar = 1, triggerId = trigger "arc" },
    { sn = 22, name = "Thunder", traitsIcon = "trait_storm.png", traitsStar = 2, triggerId = trigger "thunder" },
    { sn = 31, name = "Tractor beam", traitsIcon = "trait_mind.png", traitsStar = 1, triggerId = trigger "tractor" },
    { sn = 32, name = "Turncoat", traitsIcon = "trait_mind.png", traitsStar = 2, triggerId = trigger "turncoat" },
    -- Of a whole kind of towers, whatever cores they have.
    { sn = 41, name = "Shackles", traitsIcon = "trait_bond.png", traitsStar = 1, triggerId = trigger "shackles" },
    { sn = 51, name = "Silence", traitsIcon = "trait_silence.png", traitsStar = 1, triggerId = trigger "silence" },
}
