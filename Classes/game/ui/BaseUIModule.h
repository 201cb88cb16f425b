// The base of every panel, dialog and scene: one layout, a type under which the module manager knows it, the
// standard frame, and the steps of its life. Panels are written on PanelModule, which does the usual steps.
#pragma once

#include "engine/widget/TouchGate.h"
#include "engine/widget/Widget.h"
#include "game/config/ModuleType.h"
#include "game/core/event/ResponderManager.h"
#include "game/ui/touch/GameLayer.h"
#include "game/ui/touch/TapGuard.h"

#include <functional>
#include <string>

namespace varn {

class BaseUIModule : public GameLayer, public IResponder, public engine::TouchGate {
public:
    static constexpr ModuleType kNoType = -1;

    explicit BaseUIModule(ModuleType type = kNoType) : m_moduleType(type) {}
    // Bare modules, for panels that the scripts build by themselves.
    static BaseUIModule* create(int type = kNoType);

    ModuleType getModuleType() const { return m_moduleType; }
    void setModuleType(ModuleType type) { m_moduleType = type; }
    engine::Node* getCSBNode() const { return m_pCSBNode; }
    // Below "node_bg", and below the layout's root.
    engine::Node* getBgNode(const std::string& path) const;
    engine::Node* getContentNode(const std::string& path) const;

    // Wires the standard frame: content into its holder, touch blocker, close button, place in the window.
    void doNormalPanelInit();
    void setAdapt();
    void setTitle(const std::string& title);
    void onBtnClose(engine::Widget*);
    // What the back key, the closing buttons and a tap beside the panel do: it closes, unless it knows a step back. False where
    // there is none: then what lies below is asked.
    bool goBack() override;
    // In place of closing, for panels that the scripts build.
    void onBack(std::function<void()> deed) { m_onBack = std::move(deed); }
    // With the back cue.
    void close();
    void clearEvent();

    virtual void show() {}
    virtual void remove() { playNormaPanelFadeOutAni(true); }
    void listResponder() override {}
    void handleResponder(int, const EventArgs&) override {}
    virtual void playNormaPanelFadeInAni() { onFadeInOver(); }
    virtual void playNormaPanelFadeOutAni(bool atOnce);
    virtual void onFadeInOver();
    virtual void onFadeOutOver();
    // The end of a module that is kept from one view to the next, and that remove() only hides.
    virtual void destory() { removeFromParent(); }
    // At once, without a fade-out.
    void leaveStage();
    // What it is open for may end by itself. Then it closes without an answer; null = it stays.
    void standWhile(std::function<bool()> condition);

    // ---- Its life. From the moment it leaves its buttons do nothing. What has left is off the stage, alive only until the
    // frame ends, and counts as gone.
    bool isShowing() const { return m_life == Life::Shown; }
    bool isLeaving() const { return m_life >= Life::Leaving; }
    bool hasLeft() const { return m_life == Life::Left; }
    // Each answers whether that is news.
    bool appear();
    bool leave();
    // Tells the manager and the scripts that it is gone; the first call counts.
    void announceEnd();
    bool ignoresTouches() const override { return isLeaving() || m_taps.holds(); }
    // A finger may be on its way to what was there a moment ago: no tap counts before what is there now can be read.
    void holdTaps();
    void onEnter() override;
    void cleanUp() override;

protected:
    ~BaseUIModule() override;
    // Once, when it has left.
    virtual void onLeft() {}
    // Loads the layout and hangs it into the module.
    bool loadLayout(const std::string& path);

    engine::WeakPtr<engine::Node> m_pBgNode;
    engine::WeakPtr<engine::Node> m_pCSBNode;
    engine::WeakPtr<engine::Node> m_pContentNode;
    engine::WeakPtr<engine::Widget> m_pTouchBlocker;

private:
    enum class Life { Made, Shown, Leaving, Left };

    ModuleType m_moduleType;
    std::function<void()> m_onBack;
    TapGuard m_taps;
    Life m_life = Life::Made;
    bool m_endAnnounced = false;
};

// A module with up to four tabs, numbered from 1.
class BaseTabsUIModule : public BaseUIModule {
public:
    explicit BaseTabsUIModule(ModuleType type) : BaseUIModule(type) {}
    int getTabIndex() const { return m_nTabIndex; }
    // The page of a tab, or null.
    virtual engine::Node* getTabView(int tab) = 0;
    virtual void initTabs();
    virtual void setTabSelected(int tab, bool selected);
    virtual void showTab(int tab);
    virtual void updateView() = 0;
    virtual void onTab1(engine::Widget*) { pressTab(1); }
    virtual void onTab2(engine::Widget*) { pressTab(2); }
    virtual void onTab3(engine::Widget*) { pressTab(3); }
    virtual void onTab4(engine::Widget*) { pressTab(4); }

protected:
    // With the confirm cue.
    void pressTab(int tab);

    uint16_t m_nLastTab = 4;
    uint16_t m_nFirstTab = 1;
    int32_t m_nTabIndex = 0;
    std::string m_sTabPath = "node_tab.tab_%d";
};

} // namespace varn
