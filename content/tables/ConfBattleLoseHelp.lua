-- Advice after a defeat: 1 to 4 for an attack, 5 to 7 for a defence.
return {
    { sn = 1, name = "Stronger troops", tips = "Research raises the armour and the fire of every unit of a kind, in all troops at once." },
    { sn = 2, name = "More troops", tips = "Each assembly yard holds one troop. Build and upgrade yards, and fill them before you attack." },
    { sn = 3, name = "Skills", tips = "Every building that falls gives command points. Spend them on the towers that hurt you most." },
    { sn = 4, name = "Tactics", tips = "Land tanks first and infantry behind them. Send aircraft where no flak stands, and order groups around walls." },
    { sn = 5, name = "Towers", tips = "Upgrade your towers, and place them so that each covers its neighbours and the sky above them." },
    { sn = 6, name = "Walls", tips = "Walls hold attackers in the fire of your towers. Close the gaps, and lay mines where you leave one." },
    { sn = 7, name = "Garrison", tips = "Troops at the rally flag defend the base. Put the flag near the headquarters." },
}
