-- Over a scouted base.
return {
    league_battle_city_menu_3 = "Attack",
    txt_revenge = "Revenge",
    challenge = "Challenge",
    troops_to_attack = "Your squads",
    scout_no_troops = "None yet: train some at home.",
}
