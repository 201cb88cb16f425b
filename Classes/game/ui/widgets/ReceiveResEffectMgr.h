// What is collected flies to its counter on the city's overlay: one icon for each hundred, and for each diamond.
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
    // Each icon on the overlay has a tag of its own.
    int32_t nextTag() { return static_cast<int32_t>(m_nextTag++); }

private:
    void fly(int32_t currency, int32_t amount, engine::Node* from, const std::string& name, const engine::Vec2& point);

    int64_t m_nextTag = 600000;
};

// Sends one icon on its way. The icon hangs on the overlay and needs nobody to keep its sender.
class ReceiveResAni : public engine::Node {
public:
    ENGINE_CREATE(ReceiveResAni)
    void initResNode();
    // From the node, or without one from the point on the screen. Nothing outside the city.
    void showAni(int32_t currency, engine::Node* from, int index, const std::string& name, const engine::Vec2& point);

private:
    engine::RefPtr<engine::Node> m_icon;
};

} // namespace varn
