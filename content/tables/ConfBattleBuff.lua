-- What the server may say that the attackers of a defence are strengthened by. The battle only shows it.
return {
    { sn = 1, buffName = "Firepower", buffBaseBoard = "ui_buff_base.png", buffIcon = "battle_buff_attack.png" },
    { sn = 2, buffName = "Armour", buffBaseBoard = "ui_buff_base.png", buffIcon = "battle_buff_armor.png" },
}
