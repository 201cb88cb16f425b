-- on("eventName", function(question) ... end) answers an event of the core. The first answer to a name stays.
return function(name, answer) varn.ScriptEventManager:Instance():setEventName(name, answer) end
