-- The weapon command unlocks the Colossus; a great headquarters is guarded by the Stormcloud.
local HEADQUARTERS, WEAPON_COMMAND = 1, 27
local DROP, WAIT, LEAVE, STORM = 1, 2, 3, 4 -- ConfSuperWeaponCsb
local SURGE = 505 -- ConfResCsb

return {
    { sn = 1, name = "Colossus", text = "A walking fortress. Once a battle it lets a storm loose.", icon = "superweapon_icon.png",
      skillIcon = "superweapon_skill.png", barrackBuildingType = WEAPON_COMMAND, barrackLevel = 3, isDefault = 1, firstLevelId = 1, firstStartId = 1,
      animationDuration = 1500, isDroopShake = true, shakeFrontDuration = 1800, shakeDuration = 400,
      droopAnimationSn = DROP, droopSeaAnimationSn = DROP, retreatGroundAnimationSn = WAIT, retreatAnimationSn = LEAVE, animationSn = STORM,
      starCsbSn = SURGE, endCsbSn = SURGE,
      -- In the sea it stands in the water up to its hips.
      seaY = -44, clipY = 36, clipW = 400, clipH = 400, sprayImage = "spray", sprayScaleX = 1, sprayScaleY = 1 },
    { sn = 2, name = "Stormcloud", text = "An airship that guards the base. When it is hurt, it lets a storm loose.",
      barrackBuildingType = HEADQUARTERS, barrackLevel = 8, firstLevelId = 101, firstStartId = 1, starCsbSn = SURGE, endCsbSn = SURGE },
}
