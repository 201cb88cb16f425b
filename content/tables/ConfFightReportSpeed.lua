-- The steps of a replay's speed button: ten times the speed, and the button's picture.
return {
    { sn = 1, speed = 10, txt = "replay_speed_1.png" },
    { sn = 2, speed = 20, txt = "replay_speed_2.png" },
    { sn = 3, speed = 40, txt = "replay_speed_4.png" },
}
