-- The sounds of triggers. Those of units, buildings and skills have tables of their own.
return require "config.named" {
    { "heal", audioName = "shot_heal" },
    { "thud", audioName = "hit_heavy" },
    { "crackle", audioName = "shot_beam" },
    { "armour", audioName = "dome_open" },
}
