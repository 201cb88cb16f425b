-- Both as they leave the works; the Colossus takes extensions of type 1.
return {
    { sn = 1, type = 1, defaultFlag = 1, defaultSkinSn = 1, exUnlockList = "1", exBattleList = "1", skinIcon = "superweapon_icon",
      battleImage = "mech", otherImage = "mech", skillImage = "mech", breakImage = "mech", isDroopShake = true },
    { sn = 2, type = 2, defaultFlag = 1, defaultSkinSn = 2 },
}
