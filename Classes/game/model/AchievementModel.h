// The player's achievements.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

namespace varn::msg {
class DAchievement;
class SCAchievementChange;
} // namespace varn::msg

namespace varn {

class AchievementModel : public Singleton<AchievementModel> {
public:
    AchievementModel();
    ~AchievementModel() override;
    void reset() { m_achievements.clear(); }

    void saveItems(const RecordList<msg::DAchievement>& list);
    void updateItems(const msg::SCAchievementChange& change);
    const RecordMap<int32_t, msg::DAchievement>& getItems() const { return m_achievements; }
    const msg::DAchievement* getItem(int32_t confId) const { return recordOf(m_achievements, confId); }
    // Whether a reward waits.
    bool haveCanRecieve() const;
    // Those that the last news added, in their order.
    const std::vector<int32_t>& getNewAchievements() const { return m_newAchievements; }

private:
    RecordMap<int32_t, msg::DAchievement> m_achievements;
    std::vector<int32_t> m_newAchievements;
};

} // namespace varn
