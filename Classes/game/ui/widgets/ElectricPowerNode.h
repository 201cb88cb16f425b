// The player's power against what the city can store.
#pragma once

#include "engine/node/Node.h"
#include "game/core/event/ResponderManager.h"

namespace varn {

class ElectricPowerNode : public engine::Node, public IResponder {
public:
    ENGINE_CREATE(ElectricPowerNode)
    bool init() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    void updateView();
    void onBtnPowerTips();
    void setBtnTipsEnabled(bool enabled);

private:
    engine::WeakPtr<engine::Node> m_root;
};

} // namespace varn
