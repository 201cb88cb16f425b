-- When a trigger fires, or an effect ends early. Shares are in ten-thousandths.
local EVERY_FRAME, BORN, ATTACK, HURT, KILL, DIE, LOSS = 1000, 1001, 1002, 1003, 1004, 1005, 1011

return require "config.named" {
    { "always", type = EVERY_FRAME },
    { "arrives", type = BORN },
    { "shoots", type = ATTACK, paramNum = 1 },
    { "third shot", type = ATTACK, paramNum = 3 },
    { "is hit", type = HURT, paramPercent = 10000 },
    { "half dead", type = HURT, paramPercent = 5000 },
    { "loses a quarter", type = LOSS, paramPercent = 2500 },
    { "kills", type = KILL },
    { "dies", type = DIE },
}
