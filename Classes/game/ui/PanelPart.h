// A place in a layout where paths start, and what its owner does to the nodes below it. The owner, a panel or the
// cell of a list, has the handlers; it must hold the layout.
#pragma once

#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"

#include <string>

namespace varn {

class PanelPart {
public:
    PanelPart(engine::Node& owner, engine::Node* node) : m_owner(owner), m_node(node) {}

    engine::Node* node() const { return m_node; }
    engine::Node* node(const std::string& path) const { return DisplayUtil::GetChildByName(m_node, path); }
    PanelPart part(const std::string& path) const { return {m_owner, node(path)}; }
    template <class T>
    T* find(const std::string& path) const
    {
        return dynamic_cast<T*>(node(path));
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
    void title(const std::string& path, const std::string& key) const
    {
        DisplayUtil::SetButtonTxt(m_node, path, LangManager::Instance()->getStr(key));
    }
    void plainTitle(const std::string& path, const std::string& words) const { DisplayUtil::SetButtonTxt(m_node, path, words); }
    // By the picture's name; see itemIcon() and currencyIcon().
    void image(const std::string& path, const std::string& name) const { DisplayUtil::SetImg(m_node, path, name); }
    void enabled(const std::string& path, bool on) const { DisplayUtil::SetButtonEnabled(m_node, path, on); }
    void visible(const std::string& path, bool shown) const { DisplayUtil::SetNodeVisible(m_node, path, shown); }

    template <class M>
    void click(const std::string& path, void (M::*handler)()) const
    {
        DisplayUtil::AddClickEventListener(m_node, path, [owner = static_cast<M*>(&m_owner), handler](engine::Widget*) {
            (owner->*handler)();
        });
    }
    template <class M>
    void click(const std::string& path, void (M::*handler)(engine::Widget*)) const
    {
        DisplayUtil::AddClickEventListener(m_node, path, [owner = static_cast<M*>(&m_owner), handler](engine::Widget* sender) {
            (owner->*handler)(sender);
        });
    }

private:
    engine::Node& m_owner;
    engine::Node* m_node;
};

} // namespace varn
