-- Battle reports and replays.
return {
    battle_reportact = "This battle can't be replayed any more.",
    report_tab_attacks = "Attacks",
    report_tab_defences = "Defences",
    superweapon_has_consume = "Your super weapon is charged and will be used up. Go on?",
}
