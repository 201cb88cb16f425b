// The skin of every soldier of one battle: that of his troop, by its logic sn.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class SkinManager : public Singleton<SkinManager> {
public:
    void init(const msg::SCBattleInfo& battle);
    // 0 for a unit without a skin.
    int32_t getSkinSn(const std::string& unitId) const;

private:
    std::unordered_map<std::string, int32_t> m_unitSkins;
};

} // namespace varn
