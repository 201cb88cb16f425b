-- What sets a hero skill off, with its chance in ten-thousandths and its delay in milliseconds.
local ENTERS, ATTACKS, IS_HURT, DIES = 1001, 2001, 3001, 5001

return require "config.named" {
    -- By then the whole squad stands.
    { "has landed", type = ENTERS, parameter = 10000, time = 2500 },
    { "attacks", type = ATTACKS, parameter = 2500 },
    { "is hurt", type = IS_HURT, parameter = 5000 },
    { "dies", type = DIES, parameter = 10000 },
}
