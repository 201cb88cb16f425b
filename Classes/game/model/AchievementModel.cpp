/*
 * Keeps the achievement records by confid and tells listeners when they change. saveItems takes in
 * a list, while updateItems applies deletions, then changes, then additions. Both store everything
 * before they dispatch, so a handler that reads the model finds the new state.
 */
#include "game/model/AchievementModel.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <tasks.pb.h>

#include <algorithm>

namespace varn {

namespace {

bool isClaimable(const msg::DAchievement& achievement) { return achievement.received() && !achievement.achieved(); }

} // namespace

AchievementModel::AchievementModel() = default;
AchievementModel::~AchievementModel() = default;

void AchievementModel::saveItems(const RecordList<msg::DAchievement>& list)
{
    // Asked once before the loop, because the map is no longer empty after the first record.
    const bool fresh = m_achievements.empty();
    for (const msg::DAchievement& achievement : list) {
        if (fresh) add(m_achievements, achievement.confid(), achievement);
        else put(m_achievements, achievement.confid(), achievement);
    }
    ResponderManager::dispatch(Event::AchievementsChanged);
}

void AchievementModel::updateItems(const msg::SCAchievementChange& change)
{
    bool claimable = false;
    bool added = false;
    for (const int32_t id : change.del()) m_achievements.erase(id);
    for (const msg::DAchievement& achievement : change.mod()) {
        msg::DAchievement* held = recordOf(m_achievements, achievement.confid());
        // A change to a record that is not held is skipped: it neither creates one nor counts as
        // claimable.
        if (!held) continue;
        *held = achievement;
        claimable |= isClaimable(achievement);
    }
    // News without additions leaves the earlier list of new ones readable.
    if (change.add_size() > 0) m_newAchievements.clear();
    for (const msg::DAchievement& achievement : change.add()) {
        add(m_achievements, achievement.confid(), achievement);
        // Records with a grade other than 0 are stored but not announced as new.
        if (achievement.grade() != 0) continue;
        m_newAchievements.push_back(achievement.confid());
        added = true;
    }
    ResponderManager::dispatch(Event::AchievementsChanged);
    if (claimable) ResponderManager::dispatch(Event::AchievementClaimable);
    if (added) ResponderManager::dispatch(Event::AchievementsAdded);
}

bool AchievementModel::haveCanRecieve() const
{
    return std::any_of(m_achievements.begin(), m_achievements.end(), [](const auto& entry) { return isClaimable(*entry.second); });
}

} // namespace varn
