-- What is heard outside of battles. The core wants to know the number of the sound.
local on = require "on"
local COMMON = 2

on("PLAY_BACKGROUND_MUSIC", function() return varn.AudioManager:Instance():playBGMusic(COMMON, "") end)
