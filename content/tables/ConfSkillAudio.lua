-- By the type of a skill. What the four numbered sounds are for is up to its show; 999 stands for the groups of troops.
local rows = {
    { sn = 1, audio1 = "skill_planes", audio2 = "skill_whistle", audio4 = "wreck" },
    { sn = 2, audio1 = "skill_flare" },
    { sn = 3, audio1 = "skill_planes", audio2 = "skill_whistle" },
    { sn = 4, audio1 = "skill_blessing" },
    { sn = 6, audio1 = "skill_pulse" },
    { sn = 7, audio1 = "skill_beam" },
    { sn = 8, audio1 = "skill_blessing" },
    { sn = 9, audio1 = "skill_siren", audio2 = "skill_blast" },
    { sn = 100, audio1 = "skill_blessing" },
    { sn = 999, aggregationAudio = "group_order" },
}
for _, row in ipairs(rows) do row.selectAudio = "skill_select" end
return rows
