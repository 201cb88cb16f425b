-- What an effect on the attack counts against.
return require "config.named" {
    { "defences", buildingTypeList = "9,10,14,16,17,38,78" },
}
