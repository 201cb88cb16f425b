// A place in a layout where paths start, and what its owner does to the nodes below it. The owner, a panel or the
// cell of a list, has the handlers; it must hold the layout.
#pragma once

#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"

#include <optional>
#include <string>

namespace varn {

// From 0 to 100; 0 when there is no whole.
float percentOf(int64_t part, int64_t whole);
// A drag is no tap. While the tutorial's overlay takes the touch nothing can be dragged, so every touch counts.
bool isTap(engine::Node* sender);
// For what its steps lead to: every touch counts while one is shown.
bool isGuidedTap(engine::Node* sender);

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
    template <class Handler>
    void click(const std::string& path, Handler handler) const
    {
        DisplayUtil::AddClickEventListener(m_node, path, engine::whileAlive(&m_owner, heard(path, bind(std::move(handler)))));
    }
    // For what lies in a list or on a map: the touch goes on to them, and a drag is no tap.
    template <class Handler>
    void tap(const std::string& path, Handler handler, bool (*counts)(engine::Node*) = &isTap) const
    {
        bindTap(path, heard(path, bind(std::move(handler))), counts);
    }
    // The same for a button on something that is tapped itself, and then hears nothing of it.
    template <class Handler>
    void tapAlone(const std::string& path, Handler handler) const
    {
        tap(path, std::move(handler));
        DisplayUtil::setSwallowTouches(m_node, path, true);
    }
    void onCheck(const std::string& path, std::function<void(bool checked)> handler) const;
    // What costs something rests until the server has answered: content.restWhile("btn_buy", MsgId::CSBuyShopItem), for one
    // thing or for any. A condition is for things that change while the button is there.
    void restWhile(const std::string& path, int request, std::optional<int64_t> thing = {}) const;
    void restWhile(const std::string& path, std::function<bool()> condition) const
    {
        if (auto* widget = find<engine::Widget>(path)) widget->restWhile(engine::whileAlive(&m_owner, std::move(condition)));
    }

private:
    using Callback = engine::Widget::ClickCallback;

    template <class Handler>
    static Callback bind(Handler handler)
    {
        if constexpr (std::is_invocable_v<Handler, engine::Widget*>) return handler;
        else return [handler](engine::Widget*) { handler(); };
    }
    template <class Result, class M, class... Sender>
    Callback bind(Result (M::*handler)(Sender...)) const
    {
        return bind([owner = static_cast<M*>(&m_owner), handler](Sender... sender) { (owner->*handler)(sender...); });
    }
    static Callback heard(const std::string& path, Callback callback);
    void bindTap(const std::string& path, Callback callback, bool (*counts)(engine::Node*)) const;

    engine::Node& m_owner;
    engine::Node* m_node;
};

} // namespace varn
