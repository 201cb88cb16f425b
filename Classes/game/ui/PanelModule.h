// What a panel needs to say of itself, and nothing more. For the layout that docs/architecture.md shows:
//
//     class HelloModule : public PanelModule {
//         PANEL_CLASS
//     private:
//         void onOk();
//         void onLearnt(int32_t technology, int32_t next);
//     };
//
//     MODULE(HelloModule, ModuleId::Hello)                                     // every type that the class serves
//     PANEL(HelloModule, "csd/panel/hello.csb")                                // runs when the layout and its frame stand
//     {
//         bg.text("node_content.node_title.lab_title", "hello_title");         // a language key
//         bindCloseButtons();
//         content.click("btn_ok", &HelloModule::onOk);
//         listen(Event::ResearchCompleted, &HelloModule::onLearnt);            // with the event's arguments, or none
//     }
//
// Paths start at `root` (the layout), `bg` ("node_bg") or `content` ("node_content", wherever it hangs). A
// panel joins the event bus when it is shown, and leaves it when it goes. One with tabs derives from TabsPanelModule.
//
// Scripts may take any node of a panel away, so a panel keeps a node only as an engine::WeakPtr, and asks before it
// uses it; mostly it keeps none, and names the path again.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/ui/BaseUIModule.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/PanelPart.h"

#include <functional>
#include <map>
#include <utility>

namespace varn {

// The usual life of a panel, on either of the two bases of modules.
template <class Base>
class PanelOn : public Base {
public:
    explicit PanelOn(ModuleType type) : Base(type) {}
    bool init() override;
    void show() override;
    void remove() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

protected:
    virtual const char* layoutPath() const = 0;
    virtual void build(const PanelPart& root, const PanelPart& bg, const PanelPart& content) = 0;
    // How the layout is set up before build().
    enum class Frame {
        Standard, // doNormalPanelInit()
        Centred,  // without the frame's wiring, in the middle of the window
        None,     // as it is, from the lower left corner
    };
    virtual Frame frame() const { return Frame::Standard; }

    // The same places for the handlers.
    PanelPart root() { return {*this, this->m_pCSBNode}; }
    PanelPart bg() { return {*this, this->m_pBgNode}; }
    PanelPart content() { return {*this, this->m_pContentNode}; }

    // Shows the picture in the content while `on`, else that of the layout.
    void swapImage(const std::string& path, bool on, const std::string& picture);

    // Those of the usual close and back buttons that the layout has, and the shade beside the frame, call goBack().
    void bindCloseButtons();

    // For a remove() of its own: the panel goes when the node's "fade_out" is over. Another may be opened meanwhile. A
    // second tap does not begin it anew.
    void fadeAway(engine::Node* node);

    // show() does it; for who has a show() of his own, or listens before it.
    void joinBus();
    // At any time; a later handler for an event replaces the earlier one. A handler takes the event's arguments, or none.
    template <class... Args, class Handler>
    void listen(const EventId<Args...>& event, Handler handler)
    {
        addListener(event, listenerFor(event, handler));
    }
    template <class... Args, class M, class... Taken>
    void listen(const EventId<Args...>& event, void (M::*handler)(Taken...))
    {
        listen(event, [module = static_cast<M*>(this), handler](Taken... values) { (module->*handler)(values...); });
    }
    // For what many messages may change at once: it is drawn in the next frame, once.
    template <class M, class... Events>
    void redrawOn(void (M::*redraw)(), const Events&... events)
    {
        const auto soon = [module = static_cast<M*>(this), redraw] {
            constexpr const char* kRedraw = "redraw";
            if (!module->isScheduled(kRedraw)) module->scheduleOnce([module, redraw](float) { (module->*redraw)(); }, 0, kRedraw);
        };
        (listen(events, soon), ...);
    }
    // What fills the panel whenever it is shown.
    template <class M>
    void onShown(void (M::*fill)())
    {
        m_fill = [module = static_cast<M*>(this), fill] { (module->*fill)(); };
    }
    // Only so that the event reaches the scripts, who hear nothing that nobody lists.
    void listen(int event) { addListener(event, nullptr); }

private:
    using Listener = std::function<void(const EventArgs&)>;
    void addListener(int event, Listener listener);

    std::map<int, Listener> m_listeners;
    std::function<void()> m_fill;
    std::map<std::string, std::string> m_ownPictures; // by path, of what has been swapped
};

extern template class PanelOn<BaseUIModule>;
extern template class PanelOn<BaseTabsUIModule>;

class PanelModule : public PanelOn<BaseUIModule> {
public:
    explicit PanelModule(ModuleType type = kNoType) : PanelOn(type) {}
};

// Its buttons are "tab1" and so on in the frame (common/frame_tabs.layout), or where the constructor's m_sTabPath says; its
// pages are "page_1" and so on in the content, where it has any. It opens on the first tab, and updateView() fills the one
// that is shown.
class TabsPanelModule : public PanelOn<BaseTabsUIModule> {
public:
    explicit TabsPanelModule(ModuleType type = kNoType) : PanelOn(type) { m_sTabPath = "node_bg.node_content.tab%d"; }
    bool init() override;
    void initTabs() override;
    void show() override;
    void showTab(int tab) override;
    engine::Node* getTabView(int tab) override;

protected:
    // The button of a tab: its words are "txt", its red dot "icon_notice", with a "txt" of its own.
    PanelPart tabButton(int tab);

private:
    void onTab(int tab, engine::Widget* button);
};

} // namespace varn

#define PANEL_CLASS                          \
protected:                                   \
    const char* layoutPath() const override; \
    void build(const ::varn::PanelPart& root, const ::varn::PanelPart& bg, const ::varn::PanelPart& content) override;

#define PANEL(Class, layout)                                                                                        \
    const char* Class::layoutPath() const { return layout; }                                                        \
    void Class::build([[maybe_unused]] const ::varn::PanelPart& root, [[maybe_unused]] const ::varn::PanelPart& bg, \
                      [[maybe_unused]] const ::varn::PanelPart& content)
