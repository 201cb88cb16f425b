-- Whom a hero skill watches, and whom its buffs reach.
return require "config.named" {
    { "own side", type = 101 },
    { "other side", type = 102 },
    { "led", type = 201 },
}
