-- Who listens to what. Several may listen to one thing, and one that fails does not silence the others.
--
--     local on, tell = listeners()
--     on(113, function(bag) ... end)
--     tell(113, bag)
return function()
    local lists = {}
    -- Once for each listener, however often he says so.
    local function on(key, listener)
        local list = lists[key] or {}
        lists[key] = list
        for _, known in ipairs(list) do
            if known == listener then return end
        end
        table.insert(list, listener)
    end
    -- Who comes meanwhile hears the next one.
    local function tell(key, ...)
        local list = lists[key] or {}
        for i = 1, #list do xpcall(list[i], __G__TRACKBACK__, ...) end
    end
    return on, tell
end
