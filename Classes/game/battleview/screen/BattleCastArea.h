// Marks the cells on which the chosen troop or super weapon may be dropped; ruins make room for more.
#pragma once

#include "engine/node/Sprite.h"
#include "game/battle/map/GridBits.h"

#include <vector>

namespace varn {

class BattleCastArea : public engine::Node {
public:
    ENGINE_CREATE(BattleCastArea)
    // Cells with one of the mask's AreaBits, and one of those where it can stand: a building leaves no room beside it, not
    // even on a beach.
    void showMask(uint8_t mask, uint8_t standable = AreaBit::Any);
    void update();
    // Whether that cell is marked.
    bool allows(int x, int y) const;

private:
    void setImgOfIndex(int x, int y, const std::string& image);

    uint8_t m_mask = 0, m_standable = 0;
    std::vector<uint8_t> m_areas; // as they were drawn
    size_t m_used = 0;
    std::vector<engine::RefPtr<engine::Sprite>> m_sprites; // used again from the front
};

} // namespace varn
