-- What the skins do in a battle. A weapon is a group of ConfActorSkinWeapon, or the unit's own.
local OWN, TWIN_GUNS = -1, 1

local effects = {
    [101] = { hp = 30, damage = 6, damagePH = 6, attackRange = 40 },
    [301] = { hp = 500, weapon1 = TWIN_GUNS },
}

local rows = {}
for i, skin in ipairs(require "tables.ConfActorSkinDisplay") do
    rows[i] = { sn = skin.sn, skinId = skin.sn, skinName = skin.name, name = skin.name, actorCategory = skin.actorCategory, level = 1,
                firstLevelSn = skin.sn, maxLevelSn = skin.sn, weapon1 = OWN, weapon2 = OWN, deathDamage = OWN }
    for field, value in pairs(effects[skin.sn]) do rows[i][field] = value end
end
return rows
