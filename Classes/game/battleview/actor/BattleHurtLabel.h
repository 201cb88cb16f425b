// A number that jumps off a boss when he is hit. It is used again and again.
#pragma once

#include "engine/text/Label.h"

namespace varn {

class BattleHurtLabel : public engine::Label {
public:
    ENGINE_CREATE(BattleHurtLabel)
    bool init() override;
    void popValue(float duration, float height, int64_t value);
    bool isBusy() const { return isVisible(); }

private:
    void rest();
};

} // namespace varn
