#include "game/battleview/screen/BattleCastArea.h"

#include "engine/base/Format.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/control/BattleManager.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

void BattleCastArea::showMask(int mask)
{
    setVisible(true);
    if (std::exchange(m_mask, mask) == mask) return;
    m_used = 0;
    const BattleMapManager& map = *BattleMapManager::Instance();
    const std::string image = engine::format("alert_n%d.png", mask);
    for (int x = 0; x < map.getGridXCount(); ++x)
        for (int y = 0; y < map.getGridYCount(); ++y)
            if (BattleManager::Instance()->isPassableForAreaValue(x, y, mask)) setImgOfIndex(x, y, image);
    for (size_t i = m_used; i < m_sprites.size(); ++i) m_sprites[i]->setVisible(false);
}

void BattleCastArea::setImgOfIndex(int x, int y, const std::string& image)
{
    if (m_used == m_sprites.size()) addChild(m_sprites.emplace_back(engine::Sprite::create()));
    engine::Sprite* sprite = m_sprites[m_used++];
    sprite->setVisible(true);
    sprite->setPosition(BattleMapManager::Instance()->getMapPosOfGrid(x, y));
    DisplayUtil::SetSpriteImg(sprite, image);
}

} // namespace varn
