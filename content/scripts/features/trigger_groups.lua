-- Special rules of a battle. Its input names groups; here they become the six tables from which the core reads which
-- triggers units gain and lose. The core asks before every battle that has groups.
local handovers = require "handovers"
local triggers = require("tables.ConfTrigger").listOf
local effectType = require("tables.ConfTriggerEffectType").of

local BATTLE_TRIGGERS_START = 20000
local HEADQUARTERS, GUN_TOWER, CANNON, RADAR = 1, 9, 14, 30
local SNIPER = 7

-- A rule is for all levels of a building type or of a unit's category, on one side.
local groups = {
    -- Listening post: the radar sees through camouflage, and who cracks it gains command points.
    [1] = { { "BuildingDefender", RADAR, add = triggers "intelligence" },
            { "ActorAttacker", SNIPER, remove = effectType.INVISIBLE } },
    -- Stronghold: the headquarters raise a shield and call out their garrison.
    [2] = { { "BuildingDefender", HEADQUARTERS, add = triggers("bulwark", "garrison") } },
    -- Last stand: damaged guns fire faster, and raiders fall on the attacker's long guns.
    [3] = { { "BuildingDefender", GUN_TOWER, add = triggers "overdrive" },
            { "BuildingDefender", CANNON, add = triggers "overdrive" },
            { "BuildingDefender", HEADQUARTERS, add = triggers "ambush" } },
}

local function addRule(rule)
    local lookUp, isBuilding = _G["Trigger" .. rule[1] .. "LUT"], rule[1]:find("Building")
    for _, row in ipairs(isBuilding and TemplateData.ConfBuilding or TemplateData.ConfActor) do
        if (isBuilding and row.buildingType1 or row.category) == rule[2] then
            lookUp.size = lookUp.size + 1
            lookUp[lookUp.size] = { sn = row.sn, isClean = 0, addIdList = rule.add or "", removeTypeList = tostring(rule.remove or "") }
        end
    end
end

handovers.onRequest(BATTLE_TRIGGERS_START, function(ids)
    for _, kind in ipairs { "Actor", "Building", "Skin" } do
        for _, side in ipairs { "Defender", "Attacker" } do _G["Trigger" .. kind .. side .. "LUT"] = { size = 0 } end
    end
    local place = 1
    while ids[tostring(place)] do
        for _, rule in ipairs(groups[tonumber(ids[tostring(place)])] or {}) do addRule(rule) end
        place = place + 1
    end
end)
