/*
 * Dresses a panel from Lua, as a script of the game might, and later tells which of the changes
 * have not lasted. The constructor loads the script when the current Lua state lacks it and hands
 * over the panel with the events after which it is dressed again. lost() then has the script
 * compare each node it touched with what it did to it. The script remembers one panel at a time,
 * so a newer Decorator takes the place of an older one, and lost() speaks of the newest.
 */
#include "tests/support/Decorator.h"

#include "engine/node/Node.h"
#include "engine/script/Binder.h"

namespace test {

// An invisible node is shown, even a button; a visible button is hidden. Both are noted, so a
// later round repeats the same choice instead of turning it over. Texts with a digit are left
// alone, and the mark in front keeps a text from being marked twice. Handlers are added once per
// event id and outlive the panel, which is why they ask events and isAlive first.
static constexpr const char* kScript = R"(
local handovers = require "handovers"
local HAND, ROW = "~ ", "the script's row"
local panel, events, listening = nil, {}, {}
local texts, hidden, shown = {}, {}, {}

local function isText(node) return node.text ~= nil and node.enableOutline ~= nil end
local function isButton(node) return node.setTitle ~= nil end

-- Not what lies below a button: it goes with it.
local function dress(node, path)
    path = path .. "/" .. node:name()
    if shown[node] or hidden[node] then
        node:setVisible(shown[node] ~= nil)
    elseif not node:isVisible() then
        shown[node] = path
        node:setVisible(true)
    elseif isButton(node) then
        hidden[node] = path
        node:setVisible(false)
    end
    if isText(node) and node:text() ~= "" and not node:text():find "%d" and node:text():sub(1, #HAND) ~= HAND then
        texts[node] = path
        node:setText(HAND .. node:text())
    end
    if isButton(node) then return end
    for _, child in ipairs(node:children()) do dress(child, path) end
end

local function decorate()
    dress(panel, "")
    if panel:childByName(ROW) then return end
    local row = engine.Node:create()
    row:setName(ROW)
    panel:addChild(row)
end

function decoratePanel(node, ids)
    panel, events, texts, hidden, shown = node, {}, {}, {}, {}
    for id in ids:gmatch "%d+" do
        events[tonumber(id)] = true
        if not listening[id] then
            listening[id] = true
            handovers.onEvent(tonumber(id), function()
                if events[tonumber(id)] and engine.Object.isAlive(panel) then decorate() end
            end)
        end
    end
    decorate()
end

function lostDecorations()
    if not engine.Object.isAlive(panel) then return "the panel" end
    local lost = {}
    local function note(nodes, isKept, what)
        for node, path in pairs(nodes) do
            if engine.Object.isAlive(node) and not isKept(node) then lost[#lost + 1] = path .. what end
            if not engine.Object.isAlive(node) then lost[#lost + 1] = path .. " has gone" end
        end
    end
    note(texts, function(node) return node:text():sub(1, #HAND) == HAND end, " has its own text again")
    note(hidden, function(node) return not node:isVisible() end, " is shown again")
    note(shown, function(node) return node:isVisible() end, " is hidden again")
    if not panel:childByName(ROW) then lost[#lost + 1] = ROW end
    table.sort(lost)
    return table.concat(lost, "\n")
end
)";

static lua_State* scripts() { return engine::ScriptEngine::current()->state(); }

Decorator::Decorator(engine::Node& panel, const std::vector<int>& events)
{
    std::string ids;
    // Events 3 and 17 become "3 17 ", which the script takes apart by its digits; a minus sign
    // would be lost.
    for (const int event : events) ids += std::to_string(event) + " ";
    const engine::StackGuard guard(scripts());
    lua_getglobal(scripts(), "decoratePanel");
    // Asks the Lua state and keeps no flag, so a game launched again gets the script too. The nil
    // stays on the stack after loading, hence the second lookup.
    if (lua_isnil(scripts(), -1)) engine::ScriptEngine::current()->execute(kScript);
    lua_getglobal(scripts(), "decoratePanel");
    engine::pushScriptObject(scripts(), &panel, nullptr);
    lua_pushstring(scripts(), ids.c_str());
    if (lua_pcall(scripts(), 2, 0, 0) != 0) throw std::runtime_error(lua_tostring(scripts(), -1));
}

std::string Decorator::lost() const
{
    const engine::StackGuard guard(scripts());
    lua_getglobal(scripts(), "lostDecorations");
    if (lua_pcall(scripts(), 0, 1, 0) != 0) throw std::runtime_error(lua_tostring(scripts(), -1));
    // The string is copied out before the guard is destroyed. It is empty when nothing was lost,
    // and otherwise sorted, because pairs() has no fixed order.
    return lua_tostring(scripts(), -1);
}

} // namespace test
