// The base of the small tips that explain what was touched. They belong to whoever opened them and to no module.
#pragma once

#include "game/ui/PanelPart.h"
#include "game/ui/touch/ClosedByTouch.h"

namespace varn {

class TouchPopup : public ClosedByTouch<GameLayer> {
public:
    // Shown as a child of the owner, at a point of the screen. Null when it cannot be made.
    template <class Popup>
    static Popup* open(engine::Node& owner, const engine::Vec2& worldPoint)
    {
        Popup* popup = engine::make<Popup>();
        if (!popup) return nullptr;
        popup->setPosition(owner.toNode(worldPoint));
        owner.addChild(popup);
        popup->show();
        return popup;
    }

    virtual void show() { addOneTouchEvent(); }
    virtual void remove() { removeFromParent(); }
    bool goBack() override { return remove(), true; }

protected:
    // Without the file the name is logged.
    bool loadLayout(const char* name, const std::string& path);
    PanelPart root() { return {*this, m_root}; }
    PanelPart content() { return root().part("node_content"); }

private:
    engine::WeakPtr<engine::Node> m_root;
};

} // namespace varn
