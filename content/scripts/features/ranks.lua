-- A ranked player's name is copied.
local dialogs, handovers = require "dialogs", require "handovers"
local NAME_COPIED = 18000

handovers.onRequest(NAME_COPIED, function(data)
    engine.Application:copyToClipboard(data.stringCopy)
    dialogs.notice "rank_name_copied"
end)
