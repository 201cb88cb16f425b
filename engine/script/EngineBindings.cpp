// The engine's own classes for the scripts, under the table "engine".
#include "engine/layout/Layout.h"
#include "engine/node/Layer.h"
#include "engine/script/Binder.h"
#include "engine/text/Label.h"

namespace engine {

static const auto object = ScriptClass<Object>("engine", "engine.Object")
    .fn<&Object::retain>("retain")
    .fn<&Object::release>("release");

static const auto node = ScriptClass<Node>("engine", "engine.Node").base<Object>()
    .fn<[] { return Node::create(); }>("create")
    .fn<overload<Node*>(&Node::addChild), overload<Node*, int>(&Node::addChild)>("addChild")
    .fn<[](Node& self) { self.removeFromParent(); }>("removeFromParent")
    .fn<&Node::childByName>("childByName")
    .fn<&Node::parent>("parent")
    .fn<overload<float, float>(&Node::setPosition)>("setPosition");

static const auto layer = ScriptClass<Layer>("engine", "engine.Layer").base<Node>()
    .fn<[] { return Layer::create(); }>("create");

static const auto scene = ScriptClass<Scene>("engine", "engine.Scene").base<Node>();

static const auto label = ScriptClass<Label>("engine", "engine.Label").base<Node>()
    .fn<&Label::setText>("setText")
    .fn<&Label::text>("text");

static const auto loader = ScriptClass<LayoutLoader>("engine", "engine.LayoutLoader")
    .fn<&LayoutLoader::load>("load");

} // namespace engine
