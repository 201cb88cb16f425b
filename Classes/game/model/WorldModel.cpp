#include "game/model/WorldModel.h"

#include "game/core/app/Upcalls.h"

#include <elite_arena.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

namespace varn {

WorldModel::WorldModel() = default;
WorldModel::~WorldModel() = default;
void WorldModel::reset() {}
void WorldModel::saveFortressList(const RecordList<msg::DFortress>&) {}
void WorldModel::addLeadCity(msg::DFortress*) {}
void WorldModel::removeLeadCity(int64_t) {}
msg::DFortress* WorldModel::getLeadCityById(int64_t) const { return nullptr; }
bool WorldModel::isFullFortress() const { return {}; }
void WorldModel::saveBaseFortress(const msg::SCBaseFortress*) {}
void WorldModel::viewFortress(int32_t, bool, int32_t) {}
void WorldModel::enterFortress(int32_t) {}
void WorldModel::enterContestedFortress(int32_t) {}
void WorldModel::saveViewFortress(const msg::SCViewFortress&) {}
void WorldModel::saveContestedFortress(const msg::SCEnterContestedFortress&) {}
void WorldModel::saveBattleReports(const RecordList<msg::DBattleReport>&) {}
void WorldModel::updateBattleReports(const RecordList<msg::DBattleReport>&, const RecordList<msg::DBattleReport>&, const NumberList<int64_t>&) {}
std::vector<msg::DBattleReport*> WorldModel::getBattleReportList(int32_t) const { return {}; }
std::vector<msg::DBattleReport*> WorldModel::getNoReadPlayerBattleReportList(int32_t) const { return {}; }
bool WorldModel::hasNoReadPlayerBattleReports() const { return {}; }
void WorldModel::saveWorldResCollectorList(const RecordList<msg::DWorldResourceCollector>&) {}
void WorldModel::removeWorldResCollectors(const NumberList<int32_t>&) {}
void WorldModel::removeWorldResCollector(const msg::SCRemoveWorldResourceCollector&) {}
void WorldModel::saveCloudList(const NumberList<int32_t>&) {}
void WorldModel::doResExAttackFortress(int32_t, bool) {}
void WorldModel::doResExRevenge() {}
void WorldModel::doResExInvasionFortress(int32_t) {}
void WorldModel::saveSCEliteChapter(const msg::SCEliteChapter&) {}
void WorldModel::updateOneMission(const msg::SCEliteMission&) {}
void WorldModel::saveSCSweepResult(const msg::SCSweepResult&) {}
void WorldModel::setBattleBackToWorld(bool) {}
void WorldModel::setLastBattleCityId(int32_t) {}
engine::Vec2 WorldModel::getMyInvasionPlace() { return {}; }
void WorldModel::doLuaDispatchEvent(int32_t) const {}

static const bool set = (Upcalls::saveViewFortress = [](const msg::SCViewFortress& view) { WorldModel::Instance()->saveViewFortress(view); }, true);

} // namespace varn
