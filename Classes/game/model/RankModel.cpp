/*
 * Copies the rankings out of server messages and finds the player's own place in two of them. Each
 * save replaces its former list as a whole. Player lists store a place with each entry, while
 * leagues and glamour members have theirs only by position. The own place is found by the id in
 * PlayerModel's record, so that record has to be set first.
 */
#include "game/model/RankModel.h"

#include "game/model/PlayerModel.h"

#include <rank.pb.h>

#include <algorithm>

namespace varn {

namespace {

// Places follow the order of the message: the size before adding, plus one, gives 1, 2, 3.
std::vector<RankData> ranked(const RecordList<msg::DRankPlayer>& players)
{
    std::vector<RankData> list;
    for (const msg::DRankPlayer& player : players)
        list.push_back({static_cast<int32_t>(list.size()) + 1, std::make_shared<msg::DRankPlayer>(player)});
    return list;
}

template <class Record>
std::vector<std::shared_ptr<Record>> copies(const RecordList<Record>& records)
{
    std::vector<std::shared_ptr<Record>> list;
    for (const Record& record : records) list.push_back(std::make_shared<Record>(record));
    return list;
}

} // namespace

void RankModel::saveDatas(const RecordList<msg::DRankPlayer>& players) { m_players = ranked(players); }
void RankModel::savePlayerLevelDatas(const RecordList<msg::DRankPlayer>& players) { m_levels = ranked(players); }
void RankModel::saveLeagueDatas(const msg::SCLeagueRank& rank) { m_leagues = copies(rank.leagues()); }
void RankModel::saveWorshipDatas(const msg::SCPlayerGlamourRank& rank) { m_glamours = copies(rank.leaguemembers()); }

int32_t RankModel::getSelfLevelRank() const
{
    const int64_t self = PlayerModel::Instance()->getHuman().id();
    const auto it = std::find_if(m_levels.begin(), m_levels.end(), [&](const RankData& data) { return data.player->id() == self; });
    return it == m_levels.end() ? -1 : it->rank;
}

// The place is derived from the position: index 4 gives 5.
int32_t RankModel::getSelfWorshipRank() const
{
    const int64_t self = PlayerModel::Instance()->getHuman().id();
    const auto it = std::find_if(m_glamours.begin(), m_glamours.end(), [&](const auto& member) { return member->id() == self; });
    return it == m_glamours.end() ? -1 : static_cast<int32_t>(it - m_glamours.begin()) + 1;
}

} // namespace varn
