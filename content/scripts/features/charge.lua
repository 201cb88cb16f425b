-- Who lacks diamonds is sent to the charge panel. Payments belong to the phone's side of the app, so here he is told.
local dialogs, modules = require "dialogs", require "modules"
local CHARGE = 142

modules.make[CHARGE] = function() dialogs.notice "charge_closed" end
