// What a panel needs to say of itself, and nothing more:
//
//     class MailWriteModule : public PanelModule {
//         PANEL_CLASS
//     private:
//         void onSend();
//         void onSent(bool good);
//     };
//
//     MODULE(MailWriteModule, 117)                                       // every type that the class serves
//     PANEL(MailWriteModule, "csd/panel/mail_content_write.csb")         // runs when the layout and its frame stand
//     {
//         bg.text("node_content.txt_title", "mail_write_title");         // a language key
//         content.click("btn_send", &MailWriteModule::onSend);
//         listen(Event::MailSent, &MailWriteModule::onSent);             // with the event's arguments, or none
//     }
//
// Paths start at `root` (the layout), `bg` ("node_bg") or `content` ("node_content", wherever it hangs). A
// panel joins the event bus when it is shown, and leaves it when it goes. One with tabs derives from TabsPanelModule.
#pragma once

#include "game/ui/BaseUIModule.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/PanelPart.h"

#include <functional>
#include <map>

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
    // Dialogs without the standard frame say no.
    virtual bool hasStandardFrame() const { return true; }

    // The same places for the handlers.
    PanelPart root() { return {*this, this->m_pCSBNode}; }
    PanelPart bg() { return {*this, this->m_pBgNode}; }
    PanelPart content() { return {*this, this->m_pContentNode}; }

    template <class M, class... Args, class... Taken>
    void listen(const EventId<Args...>& event, void (M::*handler)(Taken...))
    {
        M* module = static_cast<M*>(this);
        m_listeners[event] = [=]([[maybe_unused]] const EventArgs& args) {
            if constexpr (sizeof...(Taken) == 0) (module->*handler)();
            else if constexpr (sizeof...(Args) == 1) (module->*handler)(args.get(event));
            else std::apply([&](const auto&... values) { (module->*handler)(values...); }, args.get(event));
        };
    }

private:
    std::map<int, std::function<void(const EventArgs&)>> m_listeners;
};

extern template class PanelOn<BaseUIModule>;
extern template class PanelOn<BaseTabsUIModule>;

class PanelModule : public PanelOn<BaseUIModule> {
public:
    explicit PanelModule(ModuleType type = kNoType) : PanelOn(type) {}
};

// Its buttons are "node_tab.tab_1" and so on, its pages "page_1" and so on in the content, where it has any. It opens on
// the first tab, and updateView() fills the one that is shown.
class TabsPanelModule : public PanelOn<BaseTabsUIModule> {
public:
    explicit TabsPanelModule(ModuleType type = kNoType) : PanelOn(type) {}
    bool init() override;
    void show() override;
    engine::Node* getTabView(int tab) override;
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
