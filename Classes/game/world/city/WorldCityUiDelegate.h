// A place that the scripts may draw themselves. Under the same names they reach the native behaviour.
#pragma once

#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/ViewDelegates.h"

namespace varn::msg {
class DFortress;
class SCBaseFortress;
} // namespace varn::msg

namespace varn {

class WorldCityUiDelegate : public Delegating<WorldCityUi> {
public:
    using Delegating::Delegating;

    void setNodeSelf(engine::Node* node) override;
    void setNodeData(engine::Node* node, const msg::DFortress* record, ConfFortress* row) override;
    void setData(const msg::DFortress* record, ConfFortress* row) override;
    void setSelfData(const msg::SCBaseFortress* base) override;
    void show() override;
    void hide() override;
    void showInvasionStatus() override;
    void setupPath() override;
    void clearPath() override;
    void doBtnShow() override;
};

} // namespace varn
