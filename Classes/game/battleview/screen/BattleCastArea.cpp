/*
 * Draws a sprite on each cell that the current masks allow, going by the fight server's area bits.
 * showMask chooses the masks; update can be called at every step, since it redraws only when the
 * server's cells differ from those last drawn.
 */
#include "game/battleview/screen/BattleCastArea.h"

#include "engine/base/Format.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/map/GridTables.h"
#include "game/battle/server/FightServer.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

void BattleCastArea::showMask(uint8_t mask, uint8_t standable)
{
    setVisible(true);
    // update compares cells, not masks, so the drawn cells are forgotten to make it redraw for new
    // masks.
    if (mask != m_mask || standable != m_standable) m_areas.clear();
    m_mask = mask;
    m_standable = standable;
    update();
}

void BattleCastArea::update()
{
    const FightServer* server = FightServer::Instance();
    if (!isVisible() || !server || server->getCastAreas().cells == m_areas) return;
    m_areas = server->getCastAreas().cells;
    m_used = 0;
    const BattleMapManager& map = *BattleMapManager::Instance();
    const std::string image = engine::format("alert_n%d.png", m_mask);
    for (int x = 0; x < map.getGridXCount(); ++x)
        for (int y = 0; y < map.getGridYCount(); ++y)
            if (allows(x, y)) setImgOfIndex(x, y, image);
    // Sprites left over from a larger area are hidden and kept for later use.
    for (size_t i = m_used; i < m_sprites.size(); ++i) m_sprites[i]->setVisible(false);
}

bool BattleCastArea::allows(int x, int y) const
{
    const FightServer* server = FightServer::Instance();
    const uint8_t areas = server ? server->getCastArea(x, y) : 0;
    // Different bits may pass the two tests: areas 6 with mask 2 and standable 4 is allowed.
    return (areas & m_mask) && (areas & m_standable);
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
