// A place in a layout where paths start, and what its owner does to the nodes below it. The owner, a panel or the
// cell of a list, has the handlers; it must hold the layout.
#pragma once

#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"

#include <concepts>
#include <functional>
#include <optional>
#include <string>

namespace varn {

// From 0 to 100; 0 when there is no whole.
float percentOf(int64_t part, int64_t whole);
// A drag is no tap. While the tutorial's overlay takes the touch nothing can be dragged, so every touch counts.
bool isTap(engine::Node* sender);

class PanelPart {
public:
    PanelPart(engine::Node& owner, engine::Node* node) : m_owner(owner), m_node(node) {}

    engine::Node* node() const { return m_node; }
    engine::Node* node(const std::string& path) const { return DisplayUtil::GetChildByName(m_node, path); }
    // For a node that some layouts have and others don't; any other that is missing fails our tests.
    engine::Node* optional(const std::string& path) const { return DisplayUtil::findOptional(m_node, path); }
    PanelPart part(const std::string& path) const { return {m_owner, node(path)}; }
    template <class T>
    T* find(const std::string& path) const
    {
        return DisplayUtil::find<T>(m_node, path);
    }

    // Texts and titles of buttons: by language key, or plain as they stand.
    void text(const std::string& path, const std::string& key) const
    {
        DisplayUtil::SetTextString(m_node, path, LangManager::Instance()->getStr(key));
    }
    // The language text is a format for the values.
    template <class... Values>
    void format(const std::string& path, const std::string& key, const Values&... values) const
    {
        plain(path, LangManager::Instance()->getFormatStr(key, values...));
    }
    void plain(const std::string& path, const std::string& words) const { DisplayUtil::SetTextString(m_node, path, words); }
    // For words of unknown length in a text of a fixed size: the letters get smaller until all of them are seen.
    void fitted(const std::string& path, const std::string& words) const;
    // How large a row of that width may be drawn to stay in a node; one without a size holds any.
    float scaleToFit(const std::string& path, float width) const;
    void title(const std::string& path, const std::string& key) const
    {
        DisplayUtil::SetButtonTxt(m_node, path, LangManager::Instance()->getStr(key));
    }
    void plainTitle(const std::string& path, const std::string& words) const { DisplayUtil::SetButtonTxt(m_node, path, words); }
    // By the picture's name; see itemIcon() and currencyIcon().
    void image(const std::string& path, const std::string& name) const { DisplayUtil::SetImg(m_node, path, name); }
    void enabled(const std::string& path, bool on) const { DisplayUtil::SetButtonEnabled(m_node, path, on); }
    void visible(const std::string& path, bool shown) const { DisplayUtil::SetNodeVisible(m_node, path, shown); }
    void color(const std::string& path, const engine::Color3B& color) const { DisplayUtil::SetTextColor(m_node, path, color); }
    void percent(const std::string& path, float percent) const { DisplayUtil::SetLoadingBarValue(m_node, path, percent); }
    // A bar that is so full; empty when there is no whole.
    void bar(const std::string& path, int64_t part, int64_t whole) const { percent(path, percentOf(part, whole)); }
    void checked(const std::string& path, bool on) const { DisplayUtil::SetCheckBoxValue(m_node, path, on); }
    bool isChecked(const std::string& path) const;

    // A handler is a member function of the owner or a lambda; it takes the widget, or nothing. What has no sound of its own
    // gets the cue of a button that goes back, or that confirms. Scripts copy buttons and move them elsewhere: without its
    // owner a button does nothing.
    //
    // Whose handler asks the server for something says for what, and rests until that has been dealt with, in whatever panel
    // it was asked: for any thing, for one, or for the one that it means by then. A condition is for what is no single request.
    //
    //     content.click("btn_buy", &SportModule::onBuyBattleTime, MsgId::CSBuyChallengeTimes);
    //     content.click("btn_join", LeagueCSHelper::CSApply, MsgId::CSApply, [this] { return m_league.id(); });
    template <class Handler, class... Request>
    void click(const std::string& path, Handler handler, const Request&... request) const
    {
        bindClick(find<engine::Widget>(path), heard(path, bind(std::move(handler), request...)), restFor(request...));
    }
    // For what lies in a list or on a map: the touch goes on to them, and a drag is no tap.
    template <class Handler, class... Request>
    void tap(const std::string& path, Handler handler, const Request&... request) const
    {
        const auto tapped = [callback = heard(path, bind(std::move(handler), request...))](engine::Widget* sender) {
            if (isTap(sender)) callback(sender);
        };
        bindClick(transparent(path), tapped, restFor(request...));
    }
    // The same for a button on something that is tapped itself, and then hears nothing of it.
    template <class Handler, class... Request>
    void tapAlone(const std::string& path, Handler handler, const Request&... request) const
    {
        tap(path, std::move(handler), request...);
        DisplayUtil::setSwallowTouches(m_node, path, true);
    }
    // What a tap on it spends or decides: see Widget::setPurpose.
    void purpose(const std::string& path, std::function<int64_t()> thing) const
    {
        if (auto* widget = find<engine::Widget>(path)) widget->setPurpose(engine::whileAlive(&m_owner, std::move(thing)));
    }
    void onCheck(const std::string& path, std::function<void(bool checked)> handler) const;

private:
    using Callback = engine::Widget::ClickCallback;
    using Rest = std::function<bool()>;

    template <class Handler, class... Request>
    static Callback bind(Handler handler, const Request&...)
    {
        if constexpr (std::is_invocable_v<Handler, engine::Widget*>) return handler;
        else return [handler](engine::Widget*) { handler(); };
    }
    template <std::integral Number, class Thing>
    static Callback bind(void (*send)(Number), int, const Thing& thing)
    {
        return [send, thing](engine::Widget*) {
            if constexpr (std::is_invocable_v<Thing>) send(thing());
            else send(thing);
        };
    }
    template <class Result, class M, class... Sender, class... Request>
    Callback bind(Result (M::*handler)(Sender...), const Request&...) const
    {
        return bind([owner = static_cast<M*>(&m_owner), handler](Sender... sender) { (owner->*handler)(sender...); });
    }
    static Callback heard(const std::string& path, Callback callback);
    static Rest restFor(Rest condition = nullptr) { return condition; }
    static Rest restFor(int request, std::optional<int64_t> thing = {});
    static Rest restFor(int request, std::function<int64_t()> thing);
    void bindClick(engine::Widget* widget, Callback callback, Rest rest) const;
    // That lets touches through to what lies behind it.
    engine::Widget* transparent(const std::string& path) const;

    engine::Node& m_owner;
    engine::Node* m_node;
};

} // namespace varn
