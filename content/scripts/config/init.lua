-- Gathers the texts and tables of all features into the global tables that the core reads. The local server runs
-- this too, so it uses nothing of the game.
local list = require "config.list"

Lang = {}
for _, name in ipairs(list.texts) do
    for key, text in pairs(require("texts." .. name)) do Lang[key] = text end
end
DebugLang = require "config.debug_texts"
CSB_NODE_LANG = list.layoutTexts
ReleaseConfig = { LANG = "en" }
-- Screens that scripts draw in place of the core's, by module type; there is no type 0.
REPLACE_MODULE = { 0 }

-- Tables ask each other which fields a row has, so all are read before any is filled.
TemplateData = {}
local defaults = require "config.defaults"
for name in pairs(defaults) do
    local read, rows = pcall(require, "tables." .. name)
    if not read and list.tables[name] then print(rows) end
    TemplateData[name] = read and rows or {}
end

-- Content keeps only what differs from the defaults; the core reads every field of every row.
for name, rows in pairs(TemplateData) do
    for _, row in ipairs(rows) do
        for field in pairs(row) do
            if defaults[name][field] == nil then print(name .. " has no field " .. field .. " (row " .. tostring(row.sn) .. ")") end
        end
        for field, value in pairs(defaults[name]) do
            if row[field] == nil then row[field] = value end
        end
    end
    rows.size = #rows
end
