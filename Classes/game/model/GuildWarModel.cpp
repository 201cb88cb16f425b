#include "game/model/GuildWarModel.h"

#include <league_battle.pb.h>
#include <league_events.pb.h>
#include <presents_worldcraft.pb.h>

namespace varn {

GuildWarModel::GuildWarModel() = default;
GuildWarModel::~GuildWarModel() = default;
void GuildWarModel::reset() {}
void GuildWarModel::process(float) {}
void GuildWarModel::saveBattleState(int32_t, int64_t) {}
void GuildWarModel::saveLeagueBattle(const msg::SCLeagueBattle&) {}
void GuildWarModel::updateLeagueBattle(const msg::SCUpdateLeagueBattle&) {}
void GuildWarModel::updateLeagueBattle(const msg::SCLeagueBattleParticipateMembers&) {}
void GuildWarModel::updateLeagueBattle(const msg::SCLeagueBattleTasks&) {}
void GuildWarModel::updateLeftDareTimes(int32_t) {}
void GuildWarModel::leagueBattleEnd() {}
std::vector<const msg::DLeagueBattleParticipateMember*> GuildWarModel::getGuildBattleMyMember(int32_t) const { return {}; }
std::vector<const msg::DLeagueBattleLog*> GuildWarModel::getGuildBattleLog(int32_t) const { return {}; }
std::vector<const msg::DLeagueBattleBattleReport*> GuildWarModel::getGuildBattleHistory() const { return {}; }
void GuildWarModel::saveLeagueLog(const msg::SCLeagueBattleLogs&) {}
void GuildWarModel::saveLeagueBattleReports(const msg::SCLeagueBattleBattleReports&) {}
void GuildWarModel::deleteLeagueBattleReports(const msg::SCLeagueBattleRemoveBattleReport&) {}
msg::DLeagueBattleMember* GuildWarModel::getMemberById(int64_t) const { return nullptr; }
void GuildWarModel::openBox(int64_t) {}
void GuildWarModel::setAttacking(int64_t, int64_t, bool) {}
void GuildWarModel::updateLeagueExplort(const msg::SCUpdateLeagueExploit&) {}
void GuildWarModel::saveWorldCraft(const msg::SCWorldCraft&) {}
void GuildWarModel::saveWorldCraftRank(const msg::SCWorldCraftRank&) {}
void GuildWarModel::saveWorldOnceData(const msg::SCWorldTerritory&) {}
int32_t GuildWarModel::getWorldItemVision(int32_t) const { return {}; }
void GuildWarModel::savePrivilegeTime(int32_t, int64_t) {}
int64_t GuildWarModel::getPrivilegeTime(int32_t) const { return {}; }
void GuildWarModel::saveStone(int64_t) {}
void GuildWarModel::saveMap(std::shared_ptr<GuildMapData>&, const msg::SCLeagueBattleMap*) {}
GuildBattle* GuildWarModel::sideOf(int64_t) const { return nullptr; }

} // namespace varn
