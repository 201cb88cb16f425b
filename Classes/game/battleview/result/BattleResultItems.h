// The small things on the result screen. Each is null when its layout is missing.
#pragma once

#include "engine/node/Node.h"
#include "game/battle/input/BattleResultInfo.h"

namespace varn {

namespace BattleResultItems {

engine::Node* army(const BattleResultArmy& lost);
// Also null for a weapon that is unhurt or unknown.
engine::Node* superWeapon(const BattleSuperWeaponResultInfo& weapon);
engine::Node* item(const BattleResultItem& found);
engine::Node* medals(int32_t change);
engine::Node* score(int32_t points);

} // namespace BattleResultItems

// One kind of loot. It counts up, a step a frame: first to what was taken and then, when it is told of them, to that with all
// bonuses.
class BattleResultResourceItem : public engine::Node {
public:
    ENGINE_CREATE(BattleResultResourceItem)
    using Node::init;
    bool init(const BattleResultResource& resource);
    void countUp();
    void addBonuses();
    void update(float dt) override;

private:
    void aimAt(int32_t amount, int32_t frames);

    engine::WeakPtr<engine::Node> m_root;
    BattleResultResource m_resource;
    int64_t m_current = 0, m_target = 0, m_step = 1;
    bool m_hasBonuses = false;
};

} // namespace varn
