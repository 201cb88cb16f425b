-- What the core hands over to the scripts comes through three names. Features share them here:
--
--     handovers.onRequest(2, function(data) ... end)                 -- "CPP_2_LUA" of a type; data has its texts and objects
--     handovers.onOffer(8, function(data) ... end)                   -- the same of type 1, by its "enterType"
--     handovers.onEvent(980104, function(text) ... end)              -- "normalMsg": an event of the bus above 970099
--     handovers.onNode("WorldMap", function() return node end)       -- "LUA_CREATE_NODE"
--
-- Requests and events are heard by all who ask for them; a node has one maker.
local on, listeners = require "on", require "listeners"
local OFFER = 1

local handovers, makers = {}, {}
local tellOfRequest, tellOfOffer, tellOfEvent
handovers.onRequest, tellOfRequest = listeners()
handovers.onOffer, tellOfOffer = listeners()
handovers.onEvent, tellOfEvent = listeners()

function handovers.onNode(name, maker)
    assert(not makers[name], "two features make " .. name)
    makers[name] = maker
end

handovers.onRequest(OFFER, function(data) tellOfOffer(tonumber(data.enterType), data) end)

on("CPP_2_LUA", function(request) tellOfRequest(request.type, request.data or {}) end)
on("normalMsg", function(event) tellOfEvent(event.msgid, event.data) end)
on("LUA_CREATE_NODE", function(question)
    local maker = makers[question.nodeName]
    return maker and maker()
end)

return handovers
