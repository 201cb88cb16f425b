// Where the player types a gift code. The server judges it, and tells him what came of it.
#pragma once

#include "engine/widget/EditBox.h"
#include "game/ui/PanelModule.h"

namespace varn {

class GiftCodeModule : public PanelModule, public engine::EditBoxDelegate {
    PANEL_CLASS
public:
    void editBoxChanged(engine::EditBox*, const std::string&) override { trim(); }
    void editBoxEnded(engine::EditBox*) override { trim(); }

private:
    // Answers the code.
    std::string trim();
    void onExchange();

    engine::WeakPtr<engine::EditBox> m_input;
};

} // namespace varn
