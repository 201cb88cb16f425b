-- A button that is heard:
--
--     press(root, "node_content.btn_ok", function() ... end)
local BACK = { btn_close = true, btn_no = true }

return function(root, path, deed)
    local cue = BACK[path:match "[^.]+$"] and "playBackBtn" or "playConfirmBtn"
    varn.DisplayUtil.AddClickEventListener(root, path, function(...)
        varn.AudioManager[cue]()
        deed(...)
    end)
end
