-- How a screen gets onto the stage. The core asks for it by its number, and knows what kind it is and where it belongs; a
-- feature that makes one by itself puts a function into "make", which gets the number and returns the module.
local listeners = require "listeners"
local SCENE, FIXED = 0, 3       -- one at a time; made once and kept
local FACE, WORLD_FACE = 4, 300

local modules = { make = {} }

-- Who adds something to a panel of the core hears of it when it has its layout, and before it is shown; who adds something to
-- a scene, when the player has entered it.
local tellOfPanel, tellOfScene
modules.onMade, tellOfPanel = listeners()
modules.onEntered, tellOfScene = listeners()

function modules.setScene(module, type)
    varn.ModuleManager:Instance():addSceneModule(module, type, varn.LayerManager:Instance():getSceneLayer())
    tellOfScene(type, module)
end

local function showFixed(type, manager)
    local module = manager:createNORemoveModule(type)
    -- The world puts itself on stage and asks for its overlay while it does: that one is only handed out.
    if not module or type == WORLD_FACE then return module end
    if type == FACE and not module:parent() then varn.LayerManager:Instance():getFaceLayer():addChild(module) end
    manager:showNORemoveModule(type)
    return module
end

local function make(type)
    local manager = varn.ModuleManager:Instance()
    local kind = manager:getModuleTypeBelong(type)
    if kind == FIXED then return showFixed(type, manager) end
    if kind == SCENE then
        local scene = manager:createSceneModule(type)
        modules.setScene(scene, type)
        return scene
    end
    local module = manager:creatLogicModule(type)
    if not module then return nil end
    tellOfPanel(type, module)
    manager:addLogicModule(module, type)
    return module
end

function modules.show(type) return (modules.make[type] or make)(type) end

return modules
