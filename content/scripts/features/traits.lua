-- In a battle, a tower with a trait wears its sign at its foot.
local on = require "on"

local function iconOf(id)
    for _, trait in ipairs(TemplateData.ConfBuildingCoreTraits) do
        if tostring(trait.sn) == id then return trait.traitsIcon end
    end
end

on("BUILDING_TRAIT", function(question)
    local icon = iconOf(question.traitId)
    local badge = icon and engine.Sprite:createWithFrame(icon)
    if badge then badge:setPosition(0, -24) end
    return badge
end)
