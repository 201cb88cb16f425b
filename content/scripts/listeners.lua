-- Who listens to what. Several may listen to one thing, and one that fails does not silence the others.
--
--     local on, tell = listeners()
--     on(113, function(bag) ... end)
--     tell(113, bag)
return function()
    local lists = {}
    local function on(key, listener)
        lists[key] = lists[key] or {}
        table.insert(lists[key], listener)
    end
    local function tell(key, ...)
        for _, listener in ipairs(lists[key] or {}) do xpcall(listener, __G__TRACKBACK__, ...) end
    end
    return on, tell
end
