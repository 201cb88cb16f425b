// For developers: a list of the battle's units, in which they pick those whose behaviour trees are logged.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class BattleDebugBoard : public engine::Node {
public:
    ENGINE_CREATE(BattleDebugBoard)
    bool init() override;
    void onExit() override;

private:
    void onClick();
    void setView();

    engine::WeakPtr<engine::Node> m_root;
    bool m_filled = false;
};

} // namespace varn
