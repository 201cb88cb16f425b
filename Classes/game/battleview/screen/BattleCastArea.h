// Marks the cells on which the chosen troop or super weapon may be dropped.
#pragma once

#include "engine/node/Sprite.h"

#include <vector>

namespace varn {

class BattleCastArea : public engine::Node {
public:
    ENGINE_CREATE(BattleCastArea)
    // The mask is one of AreaBits.
    void showMask(int mask);

private:
    void setImgOfIndex(int x, int y, const std::string& image);

    int m_mask = -1;
    size_t m_used = 0;
    std::vector<engine::RefPtr<engine::Sprite>> m_sprites; // used again from the front
};

} // namespace varn
