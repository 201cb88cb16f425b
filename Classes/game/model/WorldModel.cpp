/*
 * Holds what the server tells about the world map: fortresses with their countdowns, battle
 * reports, resource collectors, opened clouds and elite missions. Server messages are copied into
 * records owned here, and events then tell the screens and scripts. The lead cities and the lord's
 * city are bare pointers into the fortress records, so saveFortress() must keep them in step with
 * each update. Paid attacks may first move the map and send their request on arrival, while the
 * journey remembers what is under way. The binding at the end offers the model to the scripts,
 * mostly as tables built from the records.
 */
#include "game/model/WorldModel.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/config/ConfWorldNPCLimit.h"
#include "game/config/ModuleId.h"
#include "game/config/PaidFunction.h"
#include "game/core/config/LangManager.h"
#include "game/core/layer/Screens.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/RunningTime.h"
#include "game/model/CommandModel.h"
#include "game/model/GuideModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/ScriptRecords.h"
#include "game/model/WorldTypes.h"
#include "game/model/WorldView.h"
#include "game/model/city/CityView.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"

#include <missions.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

#include <algorithm>
#include <numbers>

namespace varn {

namespace {

constexpr int32_t kPlayerReport = 1;

// What scripts hand back of the tables that they get.
struct FortressTable {
    int32_t id = 0;
};
struct ReportTable {
    int64_t date = 0;
};

// An unset type reads as its default value, so has_type() keeps the empty record that stands for a
// fortress not seen before from being counted.
bool isOilPoint(const msg::DFortress& fortress) { return fortress.has_type() && fortress.type() == FortressType::Site; }
bool isUnread(const msg::DBattleReport& report) { return report.type() == kPlayerReport && !report.read(); }

// False when no map is shown or it does not take the move; the caller then has to act itself. The
// callers pass a copy of their lambda, so their own one can still be called after a refusal.
bool moveMapTo(int32_t cityId, std::function<void()> arrived)
{
    return WorldView::shown() && WorldView::shown()->moveTo(cityId, std::move(arrived));
}

// The pointers lead into the given records, which stay their owner; a list must not outlive a
// change of them. Reports of the same date keep the order of the map, as the sort is stable.
template <class Fits>
std::vector<msg::DBattleReport*> newestFirst(const RecordMap<int64_t, msg::DBattleReport>& reports, Fits fits)
{
    std::vector<msg::DBattleReport*> list;
    for (const auto& [id, report] : reports)
        if (fits(*report)) list.push_back(report.get());
    std::stable_sort(list.begin(), list.end(), WorldModel::battleReportCompairFunc);
    return list;
}

} // namespace

} // namespace varn

// A specialisation has to stand outside varn, in a namespace that encloses the engine's template,
// and before the binding that makes use of it. Hence varn is closed here and opened again below.
template <>
struct engine::ScriptType<varn::FortressTable>
    : engine::ScriptRecord<varn::FortressTable, engine::ScriptField<"id", &varn::FortressTable::id>> {};
template <>
struct engine::ScriptType<varn::ReportTable>
    : engine::ScriptRecord<varn::ReportTable, engine::ScriptField<"date", &varn::ReportTable::date>> {};

namespace varn {

WorldModel::WorldModel() = default;
WorldModel::~WorldModel() = default;

void WorldModel::reset()
{
    m_baseFortress.reset();
    m_viewFortress.reset();
    m_contestedFortress.reset();
    m_baseSaved = false;
    // The lead cities and the lord's city point into m_fortresses, so they go before the records
    // do. The list is emptied directly, without removeLeadCity(), so CommandModel is not told
    // here.
    m_leadCities.clear();
    m_lordCity = nullptr;
    m_fortresses.clear();
    m_times.clear();
    m_isMapTold = false;
    m_reports.clear();
    m_collectors.clear();
    m_clouds.clear();
    m_LastCloudId = m_GoSelectCityId = m_journey.nextFortress = kNone;
    m_journey.callOff();
    m_journey.forget();
    m_LastFortressCleared = false;
    m_queueCount = m_queueTotalCount = 0;
    m_conquerCount = m_conquerTotalCount = 0;
    m_OilPointCount = 0;
    m_FirstClosedCloudLevel = kNoCloud;
}

// ---- Fortresses

void WorldModel::saveFortressList(const RecordList<msg::DFortress>& list)
{
    engine::log("[Fortress] size = %d", list.size());
    // Once set, this stays until reset(): a later list that comes while CSEnterWorld is not under
    // way does not take it back.
    m_isMapTold |= isUnderWay(MsgId::CSEnterWorld);
    bool changed = false;
    for (const msg::DFortress& fortress : list) {
        // The call must not be put behind a short-circuiting ||, or the fortresses after the first
        // change would not be saved.
        changed |= saveFortress(fortress);
        // Sent after the record is stored, and with the stored one, so listeners that ask the
        // model see the new state.
        ResponderManager::dispatch(Event::FortressChanged, getFortressById(fortress.id()));
        if (fortress.has_player()) ResponderManager::dispatch(Event::GuideTriggered, GuideModel::FirstWorldTrigger);
        engine::log("[Fortress] %d , %s ,relation = %d , invasion = %d ", fortress.id(),
                    fortress.has_player() ? fortress.player().name() : " ", fortress.relation(), fortress.invadestatus());
    }
    // Sent once, after the loop, so that a list with several changes makes the lead cities be
    // shown anew a single time and in their final state.
    if (changed) ResponderManager::dispatch(Event::LeadCitiesChanged);
}

bool WorldModel::saveFortress(const msg::DFortress& fortress)
{
    const msg::DFortress* held = getFortressById(fortress.id());
    // A copy, because put() is about to write the new state under the same id. A fortress not seen
    // before is compared with an empty record, whose stamps, times and ids are zero.
    const msg::DFortress old = held ? *held : msg::DFortress();
    msg::DFortress& now = put(m_fortresses, fortress.id(), fortress);

    // Without a stamp the server means from now on, also when as much is left as the last time.
    const auto renew = [&now, &old](RunningTime& time, auto stamp, auto left) {
        // With stamp 5 and 60 left in both records the countdown runs on. Stamp 6, or 50 left,
        // starts it again, and so does stamp 0 in any case.
        if ((now.*stamp)() == 0 || (now.*stamp)() != (old.*stamp)() || (now.*left)() != (old.*left)()) time = RunningTime((now.*left)());
    };
    // For a new fortress this creates the entry; its countdowns are then started below if the
    // server gives a stamp or none at all.
    Times& times = m_times[now.id()];
    renew(times.left, &msg::DFortress::leftfortresstimestamp, &msg::DFortress::leftfortresstime);
    renew(times.collect, &msg::DFortress::collectlefttimestamp, &msg::DFortress::collectlefttime);

    // The difference of two truth values is 1 when the fortress becomes a site, -1 when it stops
    // being one and 0 otherwise, so repeated updates do not count a site twice.
    m_OilPointCount += isOilPoint(now) - isOilPoint(old);
    // True when a known city has just turned into a site. Any later update of a known site
    // overwrites it, and a fortress seen for the first time leaves it alone.
    if (held && now.type() == FortressType::Site) m_LastFortressCleared = old.type() == FortressType::City;

    // For a known fortress any other relation is a change. One seen for the first time counts only
    // when it is Held or Lord, so a list of strangers does not set off the event for lead cities.
    const int32_t was = old.relation();
    const bool changed =
        held ? now.relation() != was : now.relation() == FortressRelation::Held || now.relation() == FortressRelation::Lord;
    // A lead city stands under its player's id, also after it has got another one. While the relation stays, so does
    // what the scripts have added or removed.
    const bool wasListed = old.has_player() && getLeadCityById(old.player().id()) == &now;
    // Ids alone would not do: a player who is unset also reads as id 0, so the presence is
    // compared as well.
    const bool otherPlayer = now.has_player() != old.has_player() || now.player().id() != old.player().id();
    // Must use the old player's id, under which the city is listed. If a Held city passes from
    // player 7 to player 8, entry 7 is removed here and the next line enters it under 8. wasListed
    // compares addresses, so an entry of player 7 that points to another fortress is left alone.
    if (wasListed && (otherPlayer || (changed && was == FortressRelation::Held))) removeLeadCity(old.player().id());
    if (now.relation() == FortressRelation::Held && now.has_player() && (changed || otherPlayer)) m_leadCities[now.player().id()] = &now;

    // Cleared first and set again below, so the pointer survives only if the relation is still or
    // newly Lord. When another fortress becomes the lord's, the pointer simply moves there.
    if (changed && m_lordCity == &now) m_lordCity = nullptr;
    if (now.relation() == FortressRelation::Lord) m_lordCity = &now;

    // Another player matters to the caller only where the city was listed or is Held now;
    // elsewhere the lead cities look the same as before.
    return changed || (otherPlayer && (wasListed || now.relation() == FortressRelation::Held));
}

int64_t WorldModel::defenderAt(int32_t id, bool lord) const
{
    const msg::DFortress* place = getFortressById(id);
    if (!place) return 0;
    // With lord set, the owner comes before the player, but an owner id of 0 means there is none
    // and the player counts. An unknown fortress gives 0.
    return lord && place->owner().id() != 0 ? place->owner().id() : place->player().id();
}

bool WorldModel::checkDefender(int64_t player, int32_t id, bool lord) const
{
    // The caller passes the id that defenderAt() gave when the deed was chosen, and must use the
    // same lord flag both times, or owner and player would be compared. On a mismatch the player
    // gets a notice, the refusal event goes out and the caller must drop the attack.
    if (defenderAt(id, lord) == player) return true;
    Screens::get().showNotice(LangManager::Instance()->getStr("world_change_player_title"), engine::Color3B(255, 255, 255));
    ResponderManager::dispatch(Event::WorldBattleRefused);
    return false;
}

WorldModel::Times WorldModel::timesAt(int32_t id) const
{
    // Uses find() so that asking about an unknown fortress gives empty countdowns without leaving
    // an entry behind.
    const auto times = m_times.find(id);
    return times == m_times.end() ? Times{} : times->second;
}

void WorldModel::addLeadCity(msg::DFortress* fortress)
{
    // An entry that the player already has stays: try_emplace does not replace it, whereas
    // saveFortress() does. Null and a fortress without a player are ignored, so scripts may name
    // an unknown id.
    if (fortress && fortress->has_player()) m_leadCities.try_emplace(fortress->player().id(), fortress);
}

void WorldModel::removeLeadCity(int64_t playerId)
{
    // Only the listing goes, the fortress itself stays in m_fortresses. CommandModel is told even
    // if the player was not listed.
    m_leadCities.erase(playerId);
    CommandModel::Instance()->removeRes(playerId);
}

msg::DFortress* WorldModel::getLeadCityById(int64_t playerId) const
{
    const auto it = m_leadCities.find(playerId);
    return it == m_leadCities.end() ? nullptr : it->second;
}

bool WorldModel::isFullFortress() const
{
    const auto* limit = rowOf<ConfWorldNPCLimit>(MainCityModel::Instance()->getBaseBuildingLv());
    // Counts by type alone, so sites take up no room in the limit.
    const auto held = std::count_if(m_fortresses.begin(), m_fortresses.end(), [](const auto& entry) {
        return entry.second->type() == FortressType::City;
    });
    // With a limit of 5, the fifth city makes it full. A base level without a row has a limit of
    // 0, which is full even with no city.
    return held >= (limit ? limit->playerLimit : 0);
}

// ---- The own base, fortresses that are looked at or entered

void WorldModel::saveBaseFortress(const msg::SCBaseFortress* message)
{
    // Null only marks the base as not saved; the record received before is kept and not emptied.
    m_baseSaved = message != nullptr;
    if (message) keep(m_baseFortress, *message);
}

void WorldModel::viewFortress(int32_t id, bool owner, int32_t npcId)
{
    // The ids are noted at once, without waiting for the answer, which comes later through
    // saveViewFortress().
    WorldCSHelper::CSViewFortress(id, owner);
    m_cityInfoId = id;
    m_npcId = npcId;
}

void WorldModel::enterFortress(int32_t id)
{
    // The npc id of the last viewFortress() is left as it is; only the city id follows the entered
    // fortress.
    enterContestedFortress(id);
    m_cityInfoId = id;
}

void WorldModel::enterContestedFortress(int32_t id) { WorldCSHelper::CSEnterContestedFortress(id); }

bool WorldModel::enterNextFortress()
{
    // The id is taken out before it is used, so one prepared fortress is entered once and a second
    // call returns false. Zero and negative ids count as none.
    const int32_t id = std::exchange(m_journey.nextFortress, Journey::kNowhere);
    if (id > 0) enterContestedFortress(id);
    return id > 0;
}

void WorldModel::saveViewFortress(const msg::SCViewFortress& message)
{
    // The changes below are made in the model's own copy, as the message is const. They have to be
    // finished before the module opens, since the city view reads this copy.
    keep(m_viewFortress, message);
    for (msg::DBattleTroopViewInfo& squad : *m_viewFortress->mutable_soldiers())
        squad.set_remaintime(RunningTime(squad.remaintime()).left());
    // The city view finds buildings by their ids, and some come without.
    int64_t nextId = 1;
    // Only buildings with id 0 get a number, counted from 1 in list order: ids 0, 900, 0 become 1,
    // 900, 2.
    for (msg::DBuildingViewInfo& building : *m_viewFortress->mutable_buildings())
        if (building.buildinginfo().id() == 0) building.mutable_buildinginfo()->set_id(nextId++);
    Screens::get().showModule(ModuleId::ScoutedCity);
    ResponderManager::dispatch(Event::FortressViewed);
}

void WorldModel::saveContestedFortress(const msg::SCEnterContestedFortress& message)
{
    keep(m_contestedFortress, message);
    Screens::get().showModule(ModuleId::ResourceCity);
}

// ---- Battle reports

void WorldModel::saveBattleReports(const RecordList<msg::DBattleReport>& list)
{
    replaceAll(m_reports, list, &msg::DBattleReport::id, Keep::Last);
    ResponderManager::dispatch(Event::BattleReportsChanged);
}

void WorldModel::updateBattleReports(const RecordList<msg::DBattleReport>& added, const RecordList<msg::DBattleReport>& changed,
                                     const NumberList<int64_t>& removed)
{
    // Added and changed reports are treated alike, so a changed one that was not known yet is
    // simply added.
    for (const auto* list : {&added, &changed})
        for (const msg::DBattleReport& report : *list) put(m_reports, report.id(), report);
    // Removal comes last, so a report that is both changed and removed in one message ends up
    // gone.
    for (const int64_t id : removed) m_reports.erase(id);
    ResponderManager::dispatch(Event::BattleReportsChanged);
}

// The server keeps it, and need not say so.
void WorldModel::readBattleReport(int64_t id)
{
    msg::DBattleReport* report = getBattleReport(id);
    // An unknown or already read report sends nothing, so opening the same report again costs no
    // further request.
    if (!report || report->read()) return;
    // Marked here at once, so that the unread lists and hasNoReadPlayerBattleReports() are right
    // before any answer.
    report->set_read(true);
    FightCSHelper::CSReadBattleReportInfo(id);
}

std::vector<msg::DBattleReport*> WorldModel::getBattleReportList(int32_t reportClass) const
{
    return newestFirst(m_reports, [&](const msg::DBattleReport& report) { return report.reportclass() == reportClass; });
}

std::vector<msg::DBattleReport*> WorldModel::getNoReadPlayerBattleReportList(int32_t reportClass) const
{
    // Narrower than hasNoReadPlayerBattleReports(), which looks at the reports of all classes.
    return newestFirst(m_reports,
                       [&](const msg::DBattleReport& report) { return report.reportclass() == reportClass && isUnread(report); });
}

bool WorldModel::hasNoReadPlayerBattleReports() const
{
    return std::any_of(m_reports.begin(), m_reports.end(), [](const auto& entry) { return isUnread(*entry.second); });
}

// Must stay a strict comparison: with >= two reports of the same date would each come before the
// other, which a sort does not allow.
bool WorldModel::battleReportCompairFunc(const msg::DBattleReport* a, const msg::DBattleReport* b) { return a->date() > b->date(); }

// ---- Resource collectors, clouds

void WorldModel::saveWorldResCollectorList(const RecordList<msg::DWorldResourceCollector>& list)
{
    // Each one's truck is looked for among the others.
    constexpr size_t kMostCollectors = 500;
    for (const msg::DWorldResourceCollector& collector : list) {
        // Has to be asked before put(), which makes the collector known; the choice of the event
        // below depends on it.
        const bool known = m_collectors.contains(collector.id());
        // The limit holds for new collectors only. With 500 held, a known one is still updated,
        // and the loop goes on because such a one may follow in the list.
        if (!known && m_collectors.size() >= kMostCollectors) {
            engine::log("collector %d is one too many", collector.id());
            continue;
        }
        const auto* held = &put(m_collectors, collector.id(), collector);
        ResponderManager::dispatch(known ? Event::CollectorChanged : Event::CollectorArrived, held);
    }
}

void WorldModel::removeWorldResCollectors(const NumberList<int32_t>& ids)
{
    constexpr int kNoItem = -1;
    for (const int32_t id : ids) {
        const auto* collector = recordOf(m_collectors, id);
        if (!collector) continue;
        // Copied before the erase, which destroys the record that collector points to.
        const int32_t resource = collector->resourcetype();
        m_collectors.erase(id);
        // No amounts and isUnloaded false: these collectors leave as they came, and bring nothing
        // in. The yard is called directly here, while removeWorldResCollector() below goes through
        // an event.
        CollectorYard::get()->removeCollector(resource, {.amounts = {}, .id = id, .isUnloaded = false}, kNoItem, 0);
    }
}

void WorldModel::removeWorldResCollector(const msg::SCRemoveWorldResourceCollector& message)
{
    const auto* collector = recordOf(m_collectors, message.id());
    // The event goes out for an unknown collector too, then with resource 0. It lends the address
    // of the caller's message, so a listener must copy what it wants to keep.
    const int32_t resource = collector ? collector->resourcetype() : 0;
    m_collectors.erase(message.id());
    ResponderManager::dispatch(Event::CollectorRemoved, resource, &message, message.dropitemid(), message.dropitemcount());
}

void WorldModel::saveCloudList(const NumberList<int32_t>& clouds)
{
    // Adds to the clouds held so far without looking for duplicates; reset() empties the list.
    m_clouds.insert(m_clouds.end(), clouds.begin(), clouds.end());
    // One is a cloud that the player has just opened; the whole list comes with the map.
    if (clouds.size() != 1) return;
    AudioManager::playOpenCloud();
    // The id of the opened cloud itself is the trigger, so guide steps can wait for a particular
    // cloud.
    ResponderManager::dispatch(Event::GuideTriggered, clouds[0]);
}

// ---- Repeats what resources were missing for

void WorldModel::doResExAttackFortress(int32_t cityId, bool isConquer)
{
    // The defender is noted now and compared when the attack runs, as the place may change hands
    // while the map moves: 7 at the start and 9 on arrival ends in a notice instead of a payment.
    // m_AttackType, in contrast, is read only when the attack runs.
    const auto attack = [this, cityId, isConquer, defender = defenderAt(cityId, isConquer)] {
        if (checkDefender(defender, cityId, isConquer))
            ResourceCSHelper::CSExchangeFunc(PaidFunction::Attack, {cityId, isConquer, m_AttackType});
    };
    // The journey begins only if the visible map has taken the move, and the attack then waits for
    // the arrival. In all other cases it is sent at once and no journey is begun.
    if (Screens::get().isModuleVisible(ModuleId::World) && moveMapTo(cityId, attack)) m_journey.begin();
    else attack();
}

void WorldModel::doResExRevenge()
{
    const auto attack = [] { ResourceCSHelper::CSExchangeFunc(PaidFunction::Revenge, {}); };
    // Unlike the attack above, this goes to the player's own base and checks no defender.
    if (moveMapTo(kOwnBaseId, attack)) m_journey.begin();
    else attack();
}

void WorldModel::doResExInvasionFortress(int32_t id) { ResourceCSHelper::CSExchangeFunc(PaidFunction::Invade, {id}); }

// ---- Elite missions

void WorldModel::saveSCEliteChapter(const msg::SCEliteChapter& message)
{
    keep(m_chapter, message);
    // The missions are replaced as a whole, so those of the chapter shown before do not linger
    // beside the new ones.
    replaceAll(m_missions, message.chapter().missions(), &msg::DEliteMission::id, Keep::First);
    m_missionItems.clear();
    // Keyed by itself, so an item that the message repeats is kept once.
    for (const int32_t item : message.chapter().receivedmissionitems()) m_missionItems[item] = item;
    ResponderManager::dispatch(Event::EliteChapterReceived);
}

void WorldModel::updateOneMission(const msg::SCEliteMission& message)
{
    const msg::DEliteMission& mission = message.mission();
    // Only a mission of the held chapter is overwritten; an unknown one is not added, though the
    // event still goes out with its id and stars.
    if (msg::DEliteMission* held = recordOf(m_missions, mission.id())) *held = mission;
    ResponderManager::dispatch(Event::EliteMissionChanged, mission.id(), mission.star());
}

void WorldModel::saveSCSweepResult(const msg::SCSweepResult& message)
{
    keep(m_sweep, message);
    ResponderManager::dispatch(Event::SweepResultReceived);
}

// ---- What the screens keep for one another

engine::Vec2 WorldModel::getMyInvasionPlace()
{
    // Six places on a circle, the first of them below its centre.
    constexpr float kStep = std::numbers::pi_v<float> / 3, kRadius = 100, kCentre = 49.1f;
    // Each call goes a sixth of a circle further. Place 0 is (0, -100) moved up by 49.1, so (0,
    // -50.9); place 3 lies opposite at about (0, 149.1); place 6 falls on place 0 again. The
    // counter itself runs on until resetMyInvasionPlace().
    const engine::Vec2 place = engine::Vec2(0, -kRadius).rotated(static_cast<float>(m_invasionPlaces) * kStep) + engine::Vec2(0, kCentre);
    engine::log("[WorldModel::getMyInvasionPlace] %d , x = %f,y= %f", m_invasionPlaces, place.x, place.y);
    ++m_invasionPlaces;
    return place;
}

void WorldModel::doLuaDispatchEvent(int32_t id) const { ResponderManager::dispatchInLua(id); }

// ---- Scripts

using World = WorldModel;

static void saveBaseFortress(World& self, const std::optional<std::string>& body)
{
    // Scripts that pass nothing take the mark of a saved base away, see the method.
    if (!body) return self.saveBaseFortress(nullptr);
    msg::SCBaseFortress message;
    // The partial form also accepts a message in which required fields are unset.
    message.ParsePartialFromString(*body);
    self.saveBaseFortress(&message);
}

static std::map<std::string, MessageTable> leadCityTables(const World& self)
{
    std::map<std::string, MessageTable> cities;
    // The keys are the player ids as decimal text, so a script has to look up "42" and not the
    // number 42.
    for (const auto& [player, city] : self.getLeadCitys()) cities[std::to_string(player)] = {city};
    return cities;
}

static std::vector<std::map<std::string, int32_t>> missionTables(const World& self)
{
    std::vector<std::map<std::string, int32_t>> missions;
    // Plain numbers are copied, so a script that changes its table does not change the mission
    // held here.
    for (const auto& [id, mission] : self.getEliteMission())
        missions.push_back({{"id", id},
                            {"star", mission->star()},
                            {"count", mission->count()},
                            {"totalcount", mission->totalcount()},
                            {"refreshcount", mission->refreshcount()},
                            {"currentrefreshcount", mission->currentrefreshcount()}});
    return missions;
}

// Each item stands alone in a table, under its place in the list.
static std::vector<std::map<int32_t, int32_t>> missionItemTables(const World& self)
{
    std::vector<std::map<int32_t, int32_t>> items;
    // The size is read before the new entry is added, which makes the places start at 1: items 30
    // and 40 become {1: 30} and {2: 40}.
    for (const auto& [id, item] : self.getResiveMissionItems()) items.push_back({{static_cast<int32_t>(items.size()) + 1, item}});
    return items;
}

// One reader for each member of the journey that is named as the template argument. It returns a
// copy, so scripts can change the journey only through the setters.
template <auto Part>
constexpr auto ofJourney = [](World& self) { return self.journey().*Part; };
// The type of the member expression is a reference; stripped of it, the parameter is a plain value
// that the binding can fill from a script.
template <auto Part>
constexpr auto setJourney = [](World& self, std::remove_cvref_t<decltype(Journey().*Part)> value) { self.journey().*Part = value; };

// Runs while static objects are initialised. The quoted names are what scripts call, and some
// differ from the member behind them, so renaming a C++ member must leave them alone. Methods
// wrapped in OfBytes take a server message from the script as bytes.
static const auto binding =
    engine::ScriptClass<World>("varnmodel", "varn.WorldModel")
        .constructor()
        .fn<&World::Instance>("Instance")
        .fn<&World::reset>("reset")

        .fn<[](World& self, std::optional<FortressTable> fortress) {
            // Only the id of the script's table is used. The list needs the model's own record,
            // because the table is not one and the list holds bare pointers.
            if (fortress) self.addLeadCity(self.getFortressById(fortress->id));
        }>("addLeadCity")
        .fn<&World::removeLeadCity>("removeLeadCity")
        .fn<[](World& self, int64_t player) { return MessageTable{self.getLeadCityById(player)}; }>("getLeadCityById")
        .fn<&leadCityTables>("getLeadCitys")
        .fn<[](World& self) { return MessageTable{self.getLordCity()}; }>("getLordCity")
        .fn<[](World& self, int32_t id) { return MessageTable{self.getFortressById(id)}; }>("getFortressById")
        .fn<&World::isFullFortress>("isFullFortress")
        .fn<&World::isEnterWorld>("isEnterWorld")

        .fn<&saveBaseFortress>("saveBaseFortress")
        .fn<[](World& self) { return MessageTable{self.getMyFortress()}; }>("getMyFortress")
        .fn<&World::viewFortress>("viewFortress")
        .fn<&World::enterFortress>("enterFortress")
        .fn<&World::enterContestedFortress>("enterContestedFortress")
        .fn<&OfBytes<&World::saveViewFortress>::call>("saveViewFortress")
        .fn<&OfBytes<&World::saveContestedFortress>::call>("saveContestedFortress")
        .fn<[](World& self) { return MessageTable{self.getViewFortress()}; }>("getViewFortress")
        .fn<[](World& self) { return MessageTable{self.getContestFortreeInfo()}; }>("getContestFortreeInfo")
        .fn<&World::getCityInfoID>("getCityInfoID")
        .fn<&World::getNpcId>("getNpcId")

        .fn<[](World& self, int64_t id) { return MessageTable{self.getBattleReport(id)}; }>("getBattleReport")
        .fn<&World::hasNoReadPlayerBattleReports>("hasNoReadPlayerBattleReports")
        .fn<[](World&, const ReportTable& a, const ReportTable& b) { return b.date < a.date; }>("battleReportCompairFunc")
        .fn<&OfBytes<&World::removeWorldResCollector>::call>("removeWorldResCollector")

        .fn<&World::doResExAttackFortress>("doResExAttackFortress")
        .fn<&World::doResExRevenge>("doResExRevenge")
        .fn<&World::doResExInvasionFortress>("doResExInvasionFortress")

        .fn<&OfBytes<&World::saveSCEliteChapter>::call>("saveSCEliteChapter")
        .fn<&OfBytes<&World::updateOneMission>::call>("updateOneMission")
        .fn<&OfBytes<&World::saveSCSweepResult>::call>("saveSCSweepResult")
        .fn<&missionTables>("getEliteMission")
        .fn<&missionItemTables>("getResiveMissionItems")
        .fn<[](World& self) { return MessageTable{self.getSCEliteChapterInfo()}; }>("getSCEliteChapterInfo")
        .fn<[](World& self) { return MessageTable{self.getSCSweepInfo()}; }>("getSCSweepInfo")
        .fn<&World::getCurMissionSn>("getCurMissionSn")
        .fn<&World::setCurMissionSn>("setCurMissionSn")
        .fn<&World::getSweepNum>("getSweepNum")
        .fn<&World::setSweepNum>("setSweepNum")

        .fn<&World::saveCollectQueueInfo>("saveCollectQueueInfo")
        .fn<&World::getQueueCount>("getQueueCount")
        .fn<&World::getQueueTotalCount>("getQueueTotalCount")
        .fn<&World::saveConquerQueueInfo>("saveConquerQueueInfo")
        .fn<&World::getConquerCount>("getConquerCount")
        .fn<&World::getConquerTotalCount>("getConquerTotalCount")
        .fn<&World::isConquerFull>("isConquerFull")
        .fn<&World::deleteOneConquer>("deleteOneConquer")

        .fn<ofJourney<&Journey::isUnderWay>>("isBattleBackToWorld")
        .fn<[](World& self, bool back) {
            // Setting it starts a journey through begin(), while clearing it lowers just the flag
            // and leaves the place and the result of the last battle readable.
            if (back) self.journey().begin();
            else self.journey().isUnderWay = false;
        }>("setBattleBackToWorld")
        .fn<&World::isOpenFightReport>("isOpenFightReport")
        .fn<&World::setOpenFightReport>("setOpenFightReport")
        .fn<ofJourney<&Journey::place>>("getLastBattleCityId")
        .fn<[](World& self, int32_t id) { self.journey().setPlace(id); }>("setLastBattleCityId")
        .fn<&World::getLastClickCityId>("getLastClickCityId")
        .fn<&World::setLastClickCityId>("setLastClickCityId")
        .fn<ofJourney<&Journey::isWon>>("getLastBattleWin")
        .fn<setJourney<&Journey::isWon>>("setLastBattleWin")
        .fn<ofJourney<&Journey::isConquest>>("getLastBattleConquer")
        .fn<setJourney<&Journey::isConquest>>("setLastBattleConquer")
        .fn<ofJourney<&Journey::victoryAt>>("getLastBattleWinCityPosition")
        .fn<setJourney<&Journey::victoryAt>>("setLastBattleWinCityPosition")
        .fn<&World::getLastCloudId>("getLastCloudId")
        .fn<&World::setLastCloudId>("setLastCloudId")
        .fn<&World::getGoSelectCityId>("getGoSelectCityId")
        .fn<&World::setGoSelectCityId>("setGoSelectCityId")
        .fn<ofJourney<&Journey::nextFortress>>("getPrepareEnterContestedFortressId")
        .fn<setJourney<&Journey::nextFortress>>("setPrepareEnterContestedFortressId")
        .fn<[](World& self) { self.journey().nextFortress = World::kNone; }>("clearBattleFlags")
        .fn<&World::getOilPointCount>("getOilPointCount")
        .fn<&World::setOilPointCount>("setOilPointCount")
        .fn<&World::getSearchType>("getSearchType")
        .fn<&World::setSearchType>("setSearchType")
        .fn<&World::getAttackType>("getAttackType")
        .fn<&World::setAttackType>("setAttackType")
        .fn<&World::getMyInvasionPlace>("getMyInvasionPlace")
        .fn<&World::resetMyInvasionPlace>("resetMyInvasionPlace")
        .fn<&World::doLuaDispatchEvent>("doLuaDispatchEvent");

} // namespace varn
