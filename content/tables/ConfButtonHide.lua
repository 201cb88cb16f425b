-- What steps of the tutorial hide of the overlays, by the numbers in city/mainface/MainFaceGuide.cpp. Buttons 9 and 10 are
-- the world's alone; the player's own block stays only when the last button says so.
local KEEPS_PLAYER, CHAT_BAR, ARMY_BUTTONS = 95, 70, 37
local SIDE_SHOWS = { 39, 40, 41, 42, 66, 67, 71, 72, 76, 80, 83, 94 }
local BASICS = { 2, 9, 31, 32, 33 }

local function hiding(sn, last, ...)
    local row, button = { sn = sn, button9 = ARMY_BUTTONS, button10 = CHAT_BAR, button1 = ARMY_BUTTONS, button2 = CHAT_BAR, button42 = last }, 19
    for _, parts in ipairs { ... } do
        for _, part in ipairs(parts) do row["button" .. button], button = part, button + 1 end
    end
    return row
end

return { hiding(1, 0, SIDE_SHOWS, BASICS), hiding(2, KEEPS_PLAYER, SIDE_SHOWS) }
