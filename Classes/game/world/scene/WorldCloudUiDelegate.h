// A cloud that the scripts may draw themselves. Under the same names they reach the native behaviour.
#pragma once

#include "game/world/scene/ViewDelegates.h"
#include "game/world/scene/WorldCloudUi.h"

namespace varn {

class WorldCloudUiDelegate : public Delegating<WorldCloudUi> {
public:
    using Delegating::Delegating;

    void setData(engine::Node* node, const ConfCloud* row);
    void show() override;
    void updateView() override;
    void hide(bool fade) override;
    void fadeOut() override;
    void initLockNode();
};

} // namespace varn
