-- What the skills' shows write over the battle.
return {
    battle_air_bomb_hint = "Drag to steer the bomb",
    battle_missile_launched = "Missile launched",
    battle_particle_countdown = "%.1f s",
    battle_particle_hint = "Touch where the beam should go",
    battle_storm_unleashed = "The storm breaks",
}
