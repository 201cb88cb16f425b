-- Who lacks diamonds is sent to the charge panel. Payments belong to the phone's side of the app, so here he is told.
local CHARGE = 142

require("modules").make[CHARGE] = function()
    varn.ModuleManager:Instance():showNotice(varn.LangManager:Instance():getStr("charge_closed"), { r = 255, g = 255, b = 255 })
end
