-- What the battle's debugger prints beside the branches of a behaviour tree. A key is "debug_BT_", the tree and the
-- branch; trees name the same branch alike.
local trees = { "move_atker", "move_defer", "tower", "wall", "mine", "plane", "def_plane", "aircraft_plane" }

local branches = {
    ["dead?"] = "check_alive",
    ["hidden?"] = "is_hide",
    ["battle over?"] = "is_over",
    ["held?"] = "check_immobilize",
    ["out of control?"] = "check_out_of_control",
    ["being upgraded?"] = "check_upgrading",
    ["second weapon"] = "check_second_weapon",
    ["retreat"] = "check_retreat",
    ["ordered back?"] = "retreat_condition",
    ["way home"] = "select_state check_pos",
    ["gather"] = "check_mass select_mass_state",
    ["patrol"] = "check_partol select_check_partol",
    ["choose a target"] = "check_attack_target heck_attack_target",
    ["needs another target?"] = "check_attack_target_condition",
    ["ordered at another?"] = "change_target_condition",
    ["troops in sight?"] = "change_normal_target_condition",
    ["fight"] = "select_attack check_attack_do select_attack_chooice check_attack_sel",
    ["fire"] = "attack check_attack_sel_attack",
    ["keep burning"] = "force_attack",
    ["wall in the way"] = "check_front_target front_target_attack check_path_stop_wall check_stop_move_wall",
    ["find a path"] = [[check_path in_check_path check_pass check_mass_path mass_seq_state attack_check_path attack_check_pass
                        check_attack_sel_path_finding check_return_51]],
    ["needs a path?"] = [[check_path_condition check_math_path_condition mass_check_pass attack_check_path_condition
                          check_attack_sel_path_finding_sel check_path_finding_cond_sel]],
    ["dome shut?"] = "check_dome_state select_check_dome_state",
    ["open the dome"] = "choose_dome_do",
    ["alarmed?"] = "dome_do_is_open",
    ["arm"] = "check_live",
    ["explode"] = "check_bomb",
    ["fuse burnt down?"] = "bomb_condition",
    ["planes away?"] = "check_plane_empty",
    ["wait on deck"] = "standby",
    ["take off"] = "standby_to_take_off",
    ["between two runs"] = "attack_move",
    ["turn back"] = "attack_to_return_path_finding",
    ["nothing left to do?"] = "attack_to_return_path_finding_sel_1",
    ["fly back"] = "attack_to_return",
    ["land"] = "return_to_landing",
    ["landed"] = "landing_to_stop",
    ["load"] = "stop_to_load",
    ["loaded"] = "load_to_standby",
}

local texts = { debug_BT_ = "-", attack_target_condition = "needs another target?" }
for text, keys in pairs(branches) do
    for branch in keys:gmatch("%S+") do
        for _, tree in ipairs(trees) do texts["debug_BT_" .. tree .. "_" .. branch] = text end
    end
end
return texts
