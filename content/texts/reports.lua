return {
    report_tab_attacks = "Attacks",
    report_tab_defences = "Defences",
}
