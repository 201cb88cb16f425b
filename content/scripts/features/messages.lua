-- Battles, scouted cities and replays wait in the core's store until the scripts let them in.
local on, wire = require "on", require "wire"

wire.on("SCBattleInfo", function() varn.MsgStoreManager:Instance():doSCBattleInfo() end)
wire.on("SCViewFortress", function() varn.MsgStoreManager:Instance():doSCViewFortress() end)
on("enterReport", function() varn.MsgStoreManager:Instance():doReportByteArray() end)
