#include "game/battleview/hud/BattleSeaCliFace.h"

#include "game/battle/map/GridBits.h"
#include "game/config/ConstantsModel.h"

namespace varn {

void BattleSeaCliFace::addTroopItem(const BattleTroopInfo& troop)
{
    ConstantsModel& constants = *ConstantsModel::Instance();
    if (troop.dropAreaMask != AreaBit::Beach)
        return addToTroopRow(BattleTroopItem::create(), troop, constants.getConstantInt("SEA_TROPP_NO_ARMY", 200201));
    auto* item = BattleBeachTroopItem::create();
    if (!item) return;
    enlist(*item, troop, constants.getConstantInt("SEA_TROPP_BEACK_NO_ARMY", 401), "node_beach_army_item");
    item->hideTroopItem();
    m_beachItems.emplace_back(item);
    layoutBeachItems();
}

void BattleSeaCliFace::layoutBeachItems()
{
    const size_t count = m_beachItems.size(), leftOfMiddle = (count - 1) / 2;
    const float fit = root().scaleToFit("node_beach_army_item", static_cast<float>(count + count % 2) * kButtonStep);
    float x = -static_cast<float>(leftOfMiddle) * kButtonStep * fit;
    for (const auto& item : m_beachItems) {
        item->setScale(fit);
        item->setPosition(std::exchange(x, x + kButtonStep * fit), 0);
    }
}

float BattleSeaCliFace::pointsHeight(size_t skills) const { return BattleCliFace::pointsHeight(std::min(skills, 3 * kButtonsInARow)); }

void BattleSeaCliFace::showBeachTroops()
{
    for (const auto& item : m_beachItems) item->showTroopItem();
}

} // namespace varn
