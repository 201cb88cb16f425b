#include "game/model/GuildModel.h"

#include <league.pb.h>
#include <league_events.pb.h>

namespace varn {

GuildModel::GuildModel() = default;
GuildModel::~GuildModel() = default;
void GuildModel::process(float) {}
void GuildModel::saveMyGuildInfo(const msg::DLeague*) {}
void GuildModel::saveGuildMembers(const RecordList<msg::DLeagueMember>&) {}
int32_t GuildModel::getGuildfuPostNum(GuildJob) const { return {}; }
int32_t GuildModel::getGuildMaxMemberNum() const { return {}; }
void GuildModel::saveMsgInfos(const RecordList<msg::DLeagueMessage>&) {}
void GuildModel::saveNotice(bool) {}
bool GuildModel::checkJob(GuildJob) const { return {}; }
void GuildModel::saveSignData(const msg::SCInitLeagueInfo&) {}
void GuildModel::saveSignData(const msg::SCGetLeagueSign&) {}
void GuildModel::saveGuildList(const RecordList<msg::DLeague>&) {}
GuildModel::Leagues GuildModel::getGuildList() const { return {}; }
void GuildModel::saveGuildListPush(const msg::SCPushLeague&) {}
GuildModel::Leagues GuildModel::getGuildListPush() { return {}; }
const msg::DLeagueAdvetisement* GuildModel::getMyGuildRecommoned() const { return nullptr; }
void GuildModel::saveEventCDs(const msg::SCGetLeagueEvent&) {}
void GuildModel::updateEventCD(const msg::SCLeagueEventInfoChange&) {}
void GuildModel::delEventCDData(int64_t) {}
std::vector<const msg::DLeagueEvent*> GuildModel::getEventCDData() const { return {}; }
void GuildModel::setWorshipTimes(const msg::SCLeagueMemberOnlineUpdate&) {}
bool GuildModel::checkFriend(Member) const { return {}; }
bool GuildModel::checkSelf(Member) const { return {}; }
bool GuildModel::checkMail(Member) const { return {}; }
bool GuildModel::checkTagEdit(Member) const { return {}; }
bool GuildModel::checkAttack(Member) const { return {}; }
bool GuildModel::checkHead(Member) const { return {}; }
bool GuildModel::checkWhiteBox(Member) const { return {}; }
bool GuildModel::checkCheck(Member) const { return {}; }
bool GuildModel::checkBeAttacked(Member) const { return {}; }
bool GuildModel::checkEnemyTag(Member) const { return {}; }
void GuildModel::countHelpable() {}

} // namespace varn
