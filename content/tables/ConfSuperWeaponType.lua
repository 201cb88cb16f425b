-- The weapon command unlocks the Colossus.
local WEAPON_COMMAND = 27
local DROP, WAIT, LEAVE, STORM = 1, 2, 3, 4 -- ConfSuperWeaponCsb
local SURGE = 505 -- ConfResCsb

return {
    { sn = 1, name = "Colossus", text = "A walking fortress. Once a battle it lets a storm loose.", icon = "superweapon_icon.png",
      skillIcon = "superweapon_skill.png", barrackBuildingType = WEAPON_COMMAND, barrackLevel = 3, isDefault = 1, firstLevelId = 1, firstStartId = 1,
      animationDuration = 1500, isDroopShake = true, shakeFrontDuration = 1800, shakeDuration = 400,
      droopAnimationSn = DROP, droopSeaAnimationSn = DROP, retreatGroundAnimationSn = WAIT, retreatAnimationSn = LEAVE, animationSn = STORM,
      starCsbSn = SURGE, endCsbSn = SURGE },
}
