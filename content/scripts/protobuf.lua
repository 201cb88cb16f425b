-- Messages of the protocol as tables:
--
--     local bytes = protobuf.encode("varn.msg.CSLogin", {loginStr = "{}", device = "desktop"})
--     local login = protobuf.decode("varn.msg.SCLogin", bytes)
--
-- A 64-bit number beyond 2^53 comes as text, with all its digits; both forms may be written. Repeated fields are
-- lists, empty ones too; other fields that are not set are nil.
local codec = require "protobuf.c"

local protobuf = {}
local types = codec._env_new()

-- Learns the messages of a serialized descriptor set.
function protobuf.register(set)
    if not codec._env_register(types, set) then error(codec._last_error(types), 2) end
end

local function fill(message, typeName, values)
    for name, value in pairs(values) do
        local kind, innerType, repeats = codec._env_type(types, typeName, name)
        if not kind then error(typeName .. " has no field " .. tostring(name), 0) end
        for _, item in ipairs(repeats and value or {value}) do
            if kind == "message" then fill(codec._wmessage_message(message, name), innerType, item)
            else codec._wmessage_integer(message, name, item) end
        end
    end
end

function protobuf.encode(typeName, values)
    local message = codec._wmessage_new(types, typeName)
    if not message then error(codec._last_error(types), 2) end
    fill(message, typeName, values)
    return codec._wmessage_buffer_string(message)
end

local function read(message)
    local values = {}
    codec._decode(message, function(name, value, repeats)
        if type(value) == "userdata" then value = read(value) end
        if not repeats then
            values[name] = value
        else
            local list = values[name] or {}
            values[name] = list
            list[#list + 1] = value
        end
    end)
    return values
end

-- nil and the reason for bytes that are no such message.
function protobuf.decode(typeName, bytes)
    local message = codec._rmessage_new(types, typeName, bytes)
    if not message then return nil, codec._last_error(types) end
    return read(message)
end

return protobuf
