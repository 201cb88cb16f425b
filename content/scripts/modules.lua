-- Which screen is of which kind, and how it gets onto its layer. The core asks for a screen by its number; a feature
-- that makes one by itself puts a function into "make", which gets the number and returns the module.
local SCENE, SPECIAL, FIXED, VIEW = 0, 1, 3, 4
local kinds = {
    [SCENE] = { 1, 2, 151 },                        -- one at a time: developer login, city, enter-game screen
    [SPECIAL] = { 160 },
    [FIXED] = { 3, 4, 300 },                        -- made once and kept: world, city's overlay, world's overlay
    [VIEW] = { 5, 6, 7, 20, 50, 51, 52 },           -- cover everything: battles, reports, other players' cities
}
local FACE, WORLD_FACE, SCOUTED_CITY, RESOURCE_CITY = 4, 300, 6, 7
local WAIT, FIRST_DIALOG, LAST_DIALOG = 11, 800, 810

local kindOf
local modules = { make = {} }

-- The manager does not stand yet when the scripts start, so it learns the kinds with the first question.
local function teach(manager)
    kindOf = {}
    for kind, types in pairs(kinds) do
        for _, type in ipairs(types) do
            manager:pushModuleType(type, kind)
            kindOf[type] = kind
        end
    end
end

local function showFixed(type, manager, layers)
    local module = manager:createNORemoveModule(type)
    -- The world puts itself on stage and asks for its overlay while it does: that one is only handed out.
    if not module or type == WORLD_FACE then return module end
    if type == FACE and not module:parent() then layers:getFaceLayer():addChild(module) end
    manager:showNORemoveModule(type)
    return module
end

local sceneListeners = {}
function modules.onSceneEntered(listener) table.insert(sceneListeners, listener) end

-- A scene that the scripts have made does not leave the stage by itself.
function modules.setScene(module, type)
    local manager = varn.ModuleManager:Instance()
    local old = manager:getSceneModule()
    if old then old:removeFromParent() end
    manager:addSceneModule(module, type, varn.LayerManager:Instance():getSceneLayer())
    for _, listener in ipairs(sceneListeners) do listener(module, type) end
end

-- Who adds something to a panel of the core hears of it when it has its layout, and before it is shown.
local finishers = {}
function modules.onMade(type, listener)
    finishers[type] = finishers[type] or {}
    table.insert(finishers[type], listener)
end

local function make(type)
    local manager, layers = varn.ModuleManager:Instance(), varn.LayerManager:Instance()
    local kind = kindOf[type]
    if kind == FIXED then return showFixed(type, manager, layers) end
    if kind == SCENE then
        local scene = manager:createSceneModule(type)
        modules.setScene(scene, type)
        return scene
    end
    local module = manager:creatLogicModule(type)
    if not module then return nil end
    for _, listener in ipairs(finishers[type] or {}) do listener(module) end
    local layer = layers:getPanelLayer()
    -- What is opened over another city would lie below it on the panels' layer.
    if kind == VIEW or manager:isModuleShow(SCOUTED_CITY) or manager:isModuleShow(RESOURCE_CITY) then layer = layers:getViewLayer() end
    if type == WAIT or type >= FIRST_DIALOG and type <= LAST_DIALOG then layer = layers:getTopLayer() end
    manager:addLogicModule(module, type, layer)
    return module
end

function modules.show(type)
    if not kindOf then teach(varn.ModuleManager:Instance()) end
    return (modules.make[type] or make)(type)
end

return modules
