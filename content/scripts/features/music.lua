-- What is heard outside of battles: one music, which goes on from screen to screen, and the sounds that the core leaves to the
-- scripts.
local on, modules, wire = require "on", require "modules", require "wire"
local TITLE, COMMON, LOUDNESS = 151, 2, 0.2     -- as loud as the settings turn it on

-- The core wants to know the number of the sound.
local function play()
    local audio = varn.AudioManager:Instance()
    audio:setMusicVolume(math.min(audio:getMusicVolume(), LOUDNESS))
    if audio:getLastBgType() == COMMON and audio:getBgAudioId() >= 0 then return audio:getBgAudioId() end
    return audio:playBGMusic(COMMON, "")
end

on("PLAY_BACKGROUND_MUSIC", play)
modules.onEntered(TITLE, play)

wire.on("SCBattleResult", function(result)
    if not result.isWin and not result.bossResult then varn.AudioManager.playFightLose() end
end)
wire.on("SCOnlineBoxInfo", function()
    if wire.isUnderWay "CSReceiveReward" then varn.AudioManager.playGetItem() end
end)
