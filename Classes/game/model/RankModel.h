// The last rankings that the server sent.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/Types.h"

#include <rank.fwd.h>
#include <shared.fwd.h>

#include <memory>

namespace varn {

// One entry of a player list, numbered when the list is saved.
struct RankData {
    int32_t rank = 0; // from 1
    // Shared, so a holder keeps the record after the next save has replaced the list.
    std::shared_ptr<msg::DRankPlayer> player;
};

// Holds four independent lists, each empty until its save method is called.
class RankModel : public Singleton<RankModel> {
public:
    void saveDatas(const RecordList<msg::DRankPlayer>& players);
    void savePlayerLevelDatas(const RecordList<msg::DRankPlayer>& players);
    void saveLeagueDatas(const msg::SCLeagueRank& rank);
    void saveWorshipDatas(const msg::SCPlayerGlamourRank& rank);

    // Gives the model's own list to change; the next saveDatas() overwrites such changes and
    // invalidates iterators into it.
    std::vector<RankData>& getDatas() { return m_players; }
    std::vector<RankData>& getPlayerLevelDatas() { return m_levels; }
    const std::vector<std::shared_ptr<msg::DLeague>>& getLeagueDatas() const { return m_leagues; }
    const std::vector<std::shared_ptr<msg::DRankLeagueMember>>& getWorshipDatas() const { return m_glamours; }
    // The player's own place, or -1.
    int32_t getSelfLevelRank() const;
    // Counted from 1 by position in the glamour list; -1 when the player isn't in it.
    int32_t getSelfWorshipRank() const;

private:
    std::vector<RankData> m_players;
    std::vector<RankData> m_levels;
    std::vector<std::shared_ptr<msg::DLeague>> m_leagues;
    std::vector<std::shared_ptr<msg::DRankLeagueMember>> m_glamours;
};

} // namespace varn
