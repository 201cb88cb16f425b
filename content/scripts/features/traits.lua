-- In a battle, a tower with a trait wears its sign at its foot.
local on = require "on"

local icons = {}
for _, trait in ipairs(require "tables.ConfBuildingCoreTraits") do icons[tostring(trait.sn)] = trait.traitsIcon end

on("BUILDING_TRAIT", function(question)
    local icon = icons[question.traitId]
    local badge = icon and engine.Sprite:createWithFrame(icon)
    if badge then badge:setPosition(0, -24) end
    return badge
end)
