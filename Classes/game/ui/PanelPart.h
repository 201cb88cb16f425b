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
    template <class T> T* find(const std::string& path) const { return dynamic_cast<T*>(node(path)); }

    void text(const std::string& path, const std::string& key) const { DisplayUtil::SetTextString(m_node, path, LangManager::Instance()->getStr(key)); }
    void plain(const std::string& path, const std::string& words) const { DisplayUtil::SetTextString(m_node, path, words); }
    void title(const std::string& path, const std::string& key) const { DisplayUtil::SetButtonTxt(m_node, path, LangManager::Instance()->getStr(key)); }
    void visible(const std::string& path, bool shown) const { DisplayUtil::SetNodeVisible(m_node, path, shown); }

    template <class M>
    void click(const std::string& path, void (M::*handler)()) const
    {
        DisplayUtil::AddClickEventListener(m_node, path, [owner = static_cast<M*>(&m_owner), handler](engine::Widget*) { (owner->*handler)(); });
    }
    template <class M>
    void click(const std::string& path, void (M::*handler)(engine::Widget*)) const
    {
        DisplayUtil::AddClickEventListener(m_node, path, [owner = static_cast<M*>(&m_owner), handler](engine::Widget* sender) { (owner->*handler)(sender); });
    }

private:
    engine::Node& m_owner;
    engine::Node* m_node;
};

} // namespace varn
