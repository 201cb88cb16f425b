/*
 * Hands the operations of a cloud to a script handler and falls back on WorldCloudUi when there is
 * none. The binding below calls the base methods by their qualified names, so a handler can ask
 * for the native part of an operation without that same operation being forwarded to it again.
 */
#include "game/world/scene/WorldCloudUiDelegate.h"

#include "engine/script/Binder.h"
#include "game/config/ConfCloud.h"

namespace varn {

using Delegate = WorldCloudUiDelegate;

void WorldCloudUiDelegate::setData(engine::Node* node, const ConfCloud* row)
{
    // Not virtual in the base, so only a call through this type reaches the handler. The row
    // travels as its key, with 0 for a null row.
    if (!forward("setData", {{"node", node}, {"sn", row ? row->sn : 0}})) WorldCloudUi::setData(node, row);
}

void WorldCloudUiDelegate::show()
{
    if (!forward("show")) WorldCloudUi::show();
}

void WorldCloudUiDelegate::updateView()
{
    if (!forward("updateView")) WorldCloudUi::updateView();
}

void WorldCloudUiDelegate::hide(bool fade)
{
    if (!forward("hide", {{"fadeOutAni", fade}})) WorldCloudUi::hide(fade);
}

void WorldCloudUiDelegate::fadeOut()
{
    if (!forward("fadeOut")) WorldCloudUi::fadeOut();
}

void WorldCloudUiDelegate::initLockNode()
{
    // This one is not virtual either: when the native showMark() needs the lock node, it builds it
    // without asking the handler.
    if (!forward("initLockNode")) WorldCloudUi::initLockNode();
}

// "setData" and "initLockNode" of the base are native already; the flag is not used.
static const auto delegateBinding =
    engine::ScriptClass<Delegate>("varnworld", "varn.WorldCloudUiDelegate")
        .base<WorldCloudUi>()
        .fn<&newDelegate<Delegate>>("new")
        .fn<&Delegate::setLuaHandler>("setLuaHandler")
        .fn<[](Delegate& self, std::optional<bool>) { self.WorldCloudUi::show(); }>("show")
        .fn<[](Delegate& self, std::optional<bool>) { self.WorldCloudUi::updateView(); }>("updateView")
        .fn<[](Delegate& self, bool fade, std::optional<bool>) { self.WorldCloudUi::hide(fade); }>("hide")
        .fn<[](Delegate& self, std::optional<bool>) { self.WorldCloudUi::fadeOut(); }>("fadeOut")
        .fn<[](Delegate& self, std::optional<bool>) { self.WorldCloudUi::initLockNode(); }>("initLockNode");

} // namespace varn
