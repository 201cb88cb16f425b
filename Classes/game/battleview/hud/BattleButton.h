// What the buttons of troops, skills and the super weapon share. None of them commands the battle: a click raises an
// event, the screen turns the next touch into the command, and the battle's answer comes back as an event.
#pragma once

#include "engine/node/Layer.h"
#include "game/core/event/EventListeners.h"
#include "game/ui/PanelPart.h"

#include <vector>

namespace varn {

class BattleButton : public Listening<engine::Layer> {
public:
    virtual void onClick() = 0;
    bool isSelected() const { return m_selected; }
    // Where the paths of its layout start.
    PanelPart root() { return {*this, m_root}; }

    // The square frame of troops, skills and groups.
    static void showFrame(const PanelPart& part, const std::string& button, bool selected,
                          const std::string& atRest = "fight_btn_normal.png");

protected:
    // False without the file.
    bool loadLayout(const std::string& path);
    void showBuffIcons(const std::vector<std::string>& images);

    engine::WeakPtr<engine::Node> m_root;
    bool m_selected = false;
};

} // namespace varn
