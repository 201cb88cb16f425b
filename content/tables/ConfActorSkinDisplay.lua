-- How the skins look. Each has one level, under the same sn in ConfActorSkinLogicData.
local RIFLEMAN, TANK = 1, 3

return {
    { sn = 101, name = "Veteran", desc = "Has seen it all, and hits harder for it.", actorCategory = RIFLEMAN, defaultSkinSn = 101, quality = 2,
      battleImage = "grenadier", icon = 51 },
    { sn = 301, name = "Juggernaut", desc = "Thicker plates and a second barrel.", actorCategory = TANK, defaultSkinSn = 301, quality = 3,
      battleImage = "heavy_tank", icon = 53 },
}
