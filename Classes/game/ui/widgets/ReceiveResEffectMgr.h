// What is collected flies to its counter on the city's overlay, one icon for each hundred.
#pragma once

#include "engine/node/Node.h"
#include "game/core/base/Singleton.h"

#include <string>

namespace varn {

class ReceiveResEffectMgr : public Singleton<ReceiveResEffectMgr> {
public:
    // From a node, to another node of the overlay when it is named.
    void show(int32_t currency, int32_t amount, engine::Node* from, const std::string& name = {});
    void show(int32_t currency, int32_t amount, const engine::Vec2& from);

private:
    void fly(int32_t currency, int32_t amount, const engine::Vec2& from, const std::string& name);
};

} // namespace varn
