/*
 * Carries a module from its making to its end and tells the manager and the scripts when it is
 * gone. A closing wish runs from goBack() to close(), on to remove() or the manager, then through
 * the fade-out to leaveStage(); cleanUp() marks the module as left. m_life records how far it has
 * come, and touches are ignored from Leaving on. The tabbed variant adds switching between pages
 * and leaves their content to updateView().
 */
#include "game/ui/BaseUIModule.h"

#include "engine/base/Director.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/ui/ModuleManager.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <typeinfo>

namespace varn {

namespace {

constexpr float kBlockerSize = 5000; // about the lower left corner
constexpr int kBlockerZ = 999;
constexpr int kTabRows = 11;

// As it stands in the source: "TipsPanelAskModule".
std::string className(const BaseUIModule& module)
{
    // The demangled name is allocated with malloc, hence std::free. If demangling fails the result
    // is empty. Without a colon rfind() gives npos, and npos + 1 is 0, so the whole name is kept.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(typeid(module).name(), nullptr, nullptr, nullptr), &std::free);
    const std::string full = name ? name.get() : "";
    return full.substr(full.rfind(':') + 1);
}

void move(engine::Node* root, const std::string& path, float up)
{
    if (engine::Node* node = DisplayUtil::findOptional(root, path)) node->setPositionY(node->position().y + up);
}

} // namespace

BaseUIModule* BaseUIModule::create(int type)
{
    auto* module = new BaseUIModule(type);
    // Nobody owns the module yet: the caller has to add it to a parent or retain it before the
    // pool is drained.
    module->autorelease();
    return module;
}

BaseUIModule::~BaseUIModule() { announceEnd(); }

void BaseUIModule::announceEnd()
{
    ModuleManager* manager = ModuleManager::Instance();
    // The manager forgets the module on every call; only the script event is limited to the first.
    // The flag is set even while the manager is exiting, when no event is sent.
    if (manager) manager->forget(this);
    if (std::exchange(m_endAnnounced, true) || (manager && manager->isExiting())) return;
    if (auto* scripts = ScriptEventManager::Instance()) scripts->dispatchEvent("REMOVE_BASE_UI_MODULE", {{"type", m_moduleType}});
}

bool BaseUIModule::appear() { return std::exchange(m_life, Life::Shown) != Life::Shown; }

bool BaseUIModule::leave()
{
    if (isLeaving()) return false;
    m_life = Life::Leaving;
    return true;
}

void BaseUIModule::holdTaps()
{
    m_taps.hold(TapGuard::Read);
    engine::Director::instance().events().letGo();
}

void BaseUIModule::onEnter()
{
    // A module that is put back on the stage after it left counts as shown again, and its next end
    // is announced anew. One that is still Made stays so until its fade-in is over.
    if (hasLeft()) appear();
    m_endAnnounced = false;
    GameLayer::onEnter();
}

void BaseUIModule::cleanUp()
{
    GameLayer::cleanUp();
    // The stage is asked first, so a module that is still on it keeps its state. Off the stage,
    // the exchange lets the rest run once, and hasLeft() is already true when the manager and
    // onLeft() are called.
    if (isOnStage() || std::exchange(m_life, Life::Left) == Life::Left) return;
    if (ModuleManager::Instance()) ModuleManager::Instance()->noteLeaving(this);
    onLeft();
}

bool BaseUIModule::loadLayout(const std::string& path)
{
    engine::Node* root = DisplayUtil::CsbnodeByName(ViewSizeManager::layoutFor(path));
    if (!root) {
        engine::log("[%s] create csd node of %s failed!!!", className(*this), path);
        return false;
    }
    m_pCSBNode = root;
    addChild(root);
    return true;
}

engine::Node* BaseUIModule::getBgNode(const std::string& path) const { return DisplayUtil::GetChildByName(m_pBgNode, path); }
engine::Node* BaseUIModule::getContentNode(const std::string& path) const { return DisplayUtil::GetChildByName(m_pCSBNode, path); }

void BaseUIModule::doNormalPanelInit()
{
    m_pBgNode = getContentNode("node_bg");
    m_pContentNode = getContentNode("node_content");
    engine::Node* holder = DisplayUtil::findOptional(m_pCSBNode, "node_bg.node_content");
    if (m_pContentNode && holder) {
        // m_pContentNode is weak, so this reference keeps the content alive while it has no
        // parent.
        const engine::RefPtr<engine::Node> content = m_pContentNode.get();
        content->removeFromParent(false);
        holder->addChild(content);
        // Undoes the holder's offset: with the holder at (100, 50) the content goes to (-100,
        // -50), and its origin lies on that of node_bg.
        content->setPosition(-holder->position());
    }
    if (!m_pTouchBlocker) {
        auto* blocker = engine::Widget::create();
        blocker->setContentSize({kBlockerSize, kBlockerSize});
        blocker->setTouchEnabled(true);
        blocker->setSwallowTouches(true);
        // Hidden until a fade-out begins; then it catches touches above the rest of the module.
        blocker->setVisible(false);
        addChild(blocker, kBlockerZ);
        m_pTouchBlocker = blocker;
    }
    DisplayUtil::PauseNodeAnimation(m_pBgNode, 0);
    if (auto* close = dynamic_cast<engine::Widget*>(DisplayUtil::findOptional(m_pCSBNode, "node_bg.node_content.node_title.btn_close")))
        close->onClick(engine::whileAlive(this, [this](engine::Widget* button) { onBtnClose(button); }));
    setAdapt();
}

// The body stays in the middle of a taller window, title and tabs at its top, the tail at its bottom.
void BaseUIModule::setAdapt()
{
    const float before = position().y;
    if (ViewSizeManager::Instance()) ViewSizeManager::Instance()->onResizeWindow(this);
    // Only the change counts: if the window moves up by 60, title and tabs rise 60 more and the
    // tail sinks by 60. A call that leaves the position as it was moves nothing.
    const float up = position().y - before;
    move(m_pCSBNode, "node_bg.node_content.node_title", up);
    for (int row = 0; row < kTabRows; ++row) move(m_pCSBNode, engine::format("node_bg.node_content.tab%d", row), up);
    move(m_pCSBNode, "node_bg.node_tail", -up);
}

void BaseUIModule::setTitle(const std::string& title)
{
    DisplayUtil::SetTextString(m_pCSBNode, "node_bg.node_content.node_title.lab_title", title);
}

// One without a type is a part of another.
bool BaseUIModule::goBack()
{
    using B = ModuleBelongType;
    const B belong = m_moduleType == kNoType ? B::Special : ModuleManager::Instance()->getModuleTypeBelong(m_moduleType);
    if (belong == B::Scene || belong == B::Special || belong == B::NotRemoved) return false;
    // Answers true so that a second press during the fade-out is used up here and does not close
    // what lies below.
    if (isLeaving()) return true;
    // Called through a copy, since the deed may set another one or end the module while it runs.
    if (const auto deed = m_onBack) deed();
    else close();
    return true;
}

void BaseUIModule::onBtnClose(engine::Widget*)
{
    // goBack() may drop the last reference to the module, yet its state is read afterwards.
    const engine::RefPtr<engine::Object> held = this;
    goBack();
    if (isShowing()) holdTaps(); // a second one was for what lay over it
}

// What a view has hidden comes back with its end.
void BaseUIModule::close()
{
    AudioManager::playBackBtn();
    ModuleManager& manager = *ModuleManager::Instance();
    if (manager.getModuleTypeBelong(m_moduleType) == ModuleBelongType::View) manager.removeModule(m_moduleType);
    else remove();
}

void BaseUIModule::clearEvent() { ResponderManager::remove(this); }

void BaseUIModule::playNormaPanelFadeOutAni(bool atOnce)
{
    // With atOnce false the module stays on the stage, leaving and blocked, until something calls
    // onFadeOutOver().
    leave();
    if (m_pTouchBlocker) m_pTouchBlocker->setVisible(true);
    if (atOnce) onFadeOutOver();
}

void BaseUIModule::onFadeInOver()
{
    appear();
    if (m_pTouchBlocker) m_pTouchBlocker->setVisible(false);
}

void BaseUIModule::onFadeOutOver() { leaveStage(); }

void BaseUIModule::standWhile(std::function<bool()> condition)
{
    constexpr const char* kTimer = "stands";
    // All conditions share one timer name, so a new one replaces the old, and null merely stops
    // the watch.
    unschedule(kTimer);
    if (!condition) return;
    schedule(
        [this, condition = std::move(condition)](float) {
            if (!condition()) remove();
        },
        kTimer);
}

// One that is closed while it opens has no parent yet.
void BaseUIModule::leaveStage()
{
    // Without a parent there is nothing to be removed from, so cleanUp() is called directly to
    // reach Left and onLeft().
    if (parent()) removeFromParent();
    else cleanUp();
}

void BaseTabsUIModule::initTabs()
{
    using Handler = void (BaseTabsUIModule::*)(engine::Widget*);
    // These point to virtual methods, so an override of onTab2() in a derived class is what the
    // second button calls.
    constexpr Handler handlers[] = {
        &BaseTabsUIModule::onTab1, &BaseTabsUIModule::onTab2, &BaseTabsUIModule::onTab3, &BaseTabsUIModule::onTab4};
    for (int tab = 1; tab <= 4; ++tab)
        DisplayUtil::AddClickEventListener(
            m_pCSBNode, engine::format("node_tab.tab_%d", tab),
            engine::whileAlive(this, [this, handler = handlers[tab - 1]](engine::Widget* button) { (this->*handler)(button); }));
}

void BaseTabsUIModule::pressTab(int tab)
{
    AudioManager::playConfirmBtn();
    showTab(tab);
}

void BaseTabsUIModule::showTab(int tab)
{
    if (tab == m_nTabIndex || tab < m_nFirstTab || tab > m_nLastTab) return;
    // At the first call the index is 0, outside the tabs, so there is no old page to hide.
    if (m_nTabIndex >= m_nFirstTab && m_nTabIndex <= m_nLastTab) {
        if (engine::Node* page = getTabView(m_nTabIndex)) page->setVisible(false);
        setTabSelected(m_nTabIndex, false);
    }
    if (m_nTabIndex == 0) setTabSelected(1, false);
    // Set before updateView(), which can then ask getTabIndex() for the new tab.
    m_nTabIndex = tab;
    if (engine::Node* page = getTabView(tab)) page->setVisible(true);
    setTabSelected(tab, true);
    updateView();
}

void BaseTabsUIModule::setTabSelected(int tab, bool selected)
{
    // The selected tab's button is the disabled one. m_sTabPath has to hold a %d for the number.
    DisplayUtil::SetButtonEnabled(m_pCSBNode, engine::format(m_sTabPath, tab), !selected, true);
}

static const auto moduleBinding =
    engine::ScriptClass<BaseUIModule>("varnui", "varn.BaseUIModule")
        .base<GameLayer>()
        .fn<[](std::optional<int> type) { return BaseUIModule::create(type.value_or(BaseUIModule::kNoType)); }>("create")
        .fn<&BaseUIModule::clearEvent>("clearEvent")
        .fn<&BaseUIModule::doNormalPanelInit>("doNormalPanelInit")
        .fn<&BaseUIModule::getBgNode>("getBgNode")
        .fn<&BaseUIModule::getCSBNode>("getCSBNode")
        .fn<&BaseUIModule::getContentNode>("getContentNode")
        .fn<&BaseUIModule::getModuleType>("getModuleType")
        .fn<&BaseUIModule::setModuleType>("setModuleType")
        .fn<&BaseUIModule::listResponder>("listResponder")
        .fn<&BaseUIModule::onBack>("onBack")
        .fn<&BaseUIModule::show>("show")
        .fn<&BaseUIModule::remove>("remove")
        .fn<&BaseUIModule::onFadeInOver>("onFadeInOver")
        .fn<&BaseUIModule::onFadeOutOver>("onFadeOutOver")
        .fn<&BaseUIModule::playNormaPanelFadeInAni>("playNormaPanelFadeInAni")
        .fn<&BaseUIModule::playNormaPanelFadeOutAni>("playNormaPanelFadeOutAni");

// Scripts get showTab(), which is silent; the cue belongs to pressTab().
static const auto tabsBinding =
    engine::ScriptClass<BaseTabsUIModule>("varnui", "varn.BaseTabsUIModule")
        .base<BaseUIModule>()
        .fn<&BaseTabsUIModule::showTab>("showTab")
        .fn<&BaseTabsUIModule::getTabIndex>("getTabIndex");

} // namespace varn
