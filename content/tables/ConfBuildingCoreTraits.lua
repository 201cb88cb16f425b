local trigger = require("tables.ConfTrigger").snOf

return {
    { sn = 11, name = "Chill", traitsStar = 1, triggerId = trigger "chill" },
    { sn = 12, name = "Deep freeze", traitsStar = 2, triggerId = trigger "deep freeze" },
    { sn = 21, name = "Arc", traitsStar = 1, triggerId = trigger "arc" },
    { sn = 22, name = "Thunder", traitsStar = 2, triggerId = trigger "thunder" },
    { sn = 31, name = "Tractor beam", traitsStar = 1, triggerId = trigger "tractor" },
    { sn = 32, name = "Turncoat", traitsStar = 2, triggerId = trigger "turncoat" },
}
