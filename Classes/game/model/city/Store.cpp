// The city's records, and what each server message does to them. What the player has just changed, a place or an order,
// holds against older news until the server has answered.
#include "engine/base/Log.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/config/ConfTechnology.h"
#include "game/config/ConstantsModel.h"
#include "game/core/layer/Screens.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/Bounds.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/Activation.h"
#include "game/model/city/MainCityModel.h"
#include "game/model/city/CityView.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"

#include <army.pb.h>
#include <city.pb.h>
#include <monument.pb.h>
#include <sea.pb.h>
#include <shared.pb.h>
#include <tech.pb.h>

#include <algorithm>
#include <typeinfo>

namespace varn {

using engine::RefPtr;

namespace {

template <class Record>
RefPtr<Record> make()
{
    // The new object goes straight into a RefPtr, so the callers below never hold a bare pointer
    // they would have to release.
    return RefPtr<Record>::adopt(new Record());
}

// The fold tries the kinds in turn. The first whose typeid equals that of the held record assigns
// the whole class, and the comma's true ends the search. Typeid is compared exactly, so a derived
// record is never cut down to its base. If no kind fits, nothing is written and the result is
// false.
template <class... Kinds>
bool overwriteAs(BuildingData& held, const BuildingData& fresh)
{
    return ((typeid(held) == typeid(Kinds) && (static_cast<Kinds&>(held) = static_cast<const Kinds&>(fresh), true)) || ...);
}

// False when the two are of different classes.
bool overwrite(BuildingData& held, const BuildingData& fresh)
{
    if (typeid(held) != typeid(fresh)) return false;
    // A class missing from this list also gives false, and updateBuildingData then swaps the
    // object instead of filling it. A new kind of record has to be entered here if pointers to the
    // held one are to stay good across updates.
    return overwriteAs<BuildingData, DockData, StorageData, TitaniumData, HeaderQuarterData, BunkerData, DefenceData, WeaponCommandData,
                       DecoData, ResearchData, TroopData, FlagData, LandingShipData, NavyTroopData>(held, fresh);
}

template <class Numbers>
std::vector<int32_t> listed(const Numbers& numbers)
{
    // Two iterators in braces reach the range constructor here, because iterators do not convert
    // to int32_t and so cannot be taken as two elements.
    return {numbers.begin(), numbers.end()};
}

PowerUpSkill skillOf(const msg::DPowerStrengthenSkill& skill) { return {skill.sn(), skill.strengenlevel(), RunningTime(skill.lefttime())}; }

// With room for the row after it.
int32_t rowNumberOf(const msg::DTechBuildingStar& star) { return std::min(star.level(), INT32_MAX - 1); }

} // namespace

MainCityModel::MainCityModel() = default;
MainCityModel::~MainCityModel() = default;

void MainCityModel::clear()
{
    // The view drops its records first, while they are all still in the map.
    if (CityView* city = CityView::shown()) city->forgetRecords();
    m_selected = nullptr;
    m_placing = nullptr;
    // Id 0 stands for no building waiting, which is how tellOfUpgrades reads it.
    setPendingHeadquarters(0);
    // Every record gets keepForFrame before the map lets go of it. Replacing and removing a single
    // record, further down, keep the same order.
    for (const auto& [id, record] : m_buildings) record->keepForFrame();
    m_buildings.clear();
    m_troopIds.clear();
    m_workers.clear();
    m_workTimes.clear();
    m_destroyedIds.clear();
    m_soldierStars.clear();
    m_buildingStars.clear();
    m_activeSoldiers.clear();
    m_militaryTechs.clear();
    m_paymentGifts.clear();
}

void MainCityModel::endBuildingInfo()
{
    // The flag falls before the event goes out, so whoever handles CityReceived already finds the
    // model no longer receiving.
    m_receiving = false;
    ResponderManager::dispatch(Event::CityReceived);
}

// ---- Records

RefPtr<BuildingData> MainCityModel::processBuildingData(RefPtr<BuildingData> record)
{
    // The place is converted first, because the fixed place and the held one are both compared or
    // exchanged with it in client coordinates.
    ConstantsModel::Instance()->offset2ClientPos(record->x, record->y);
    const BuildingData* held = getBuildingDataById(record->id);
    // Only a building that is not yet held may cause a move request. For a known one the fixed
    // place is set silently, otherwise each repeated message could send another request.
    moveToFixedPlace(*record, !held);
    if (!held) return addBuildingData(std::move(record));
    // While the player's own move of this building is unanswered, the held place wins over the
    // message. This comes after moveToFixedPlace, so it overrides the fixed place as well.
    if (isAskedAgain(MsgId::CSMoveBuilding, record->id)) {
        record->x = held->x;
        record->y = held->y;
    }
    return updateBuildingData(std::move(record));
}

// Some buildings and all decorations have their places; the server learns of it when the building is new.
void MainCityModel::moveToFixedPlace(BuildingData& record, bool tellServer) const
{
    // The place is cut to whole numbers before it is compared. With a fixed place of (12.7, 8.2)
    // the target is (12, 8): a new record at (10, 8) sends a move to (12, 8), one already at (12,
    // 8) sends nothing.
    const auto move = [&](const engine::Vec2& place, int32_t type, int32_t number) {
        const auto x = static_cast<int32_t>(place.x);
        const auto y = static_cast<int32_t>(place.y);
        // A place of (0, 0) after the cut means that there is no fixed place, and the record stays
        // where it is.
        if (x == 0 && y == 0) return;
        if (tellServer && (x != record.x || y != record.y)) {
            engine::log(
                "a building has been moved to a staticLocation and now call the Server, id:%s, buildingType1:%s, serialNumber:%s, pos:%s,%s",
                std::to_string(record.id), std::to_string(type), std::to_string(number), std::to_string(place.x), std::to_string(place.y));
            BuildingCSHelper::CSMoveBuilding(record.id, x, y);
        }
        // Written only after the comparison above, which needs the place the server gave.
        record.x = x;
        record.y = y;
    };
    if (const auto* row = rowOf<ConfBuilding>(record.confid))
        move(getStaticGridPos(row->buildingType1, record.serialNumber), row->buildingType1, record.serialNumber);
    // Decorations are looked up in their own table as well. If both lookups give a place, this
    // later one stands, since it overwrites x and y.
    const auto* deco = dynamic_cast<const DecoData*>(&record);
    const auto* row = deco ? rowOf<ConfDeco>(record.confid) : nullptr;
    if (row && ConstantsModel::Instance()->getConstantBool("DECO_FUNC_OPEN", true))
        move(getDecoStaticGridPos(row->buildingType1, row->buildingType2, deco->statuePos), row->buildingType1, deco->statuePos);
}

RefPtr<BuildingData> MainCityModel::addBuildingData(RefPtr<BuildingData> record)
{
    // If the id is already in the map, try_emplace leaves the old record there, and that one is
    // announced and returned, not the argument. The local RefPtr keeps the record alive even if a
    // listener removes the building during the event.
    RefPtr<BuildingData> held = m_buildings.try_emplace(record->id, record).first->second;
    ResponderManager::dispatch(Event::BuildingAdded, held.get());
    return held;
}

RefPtr<BuildingData> MainCityModel::updateBuildingData(RefPtr<BuildingData> record)
{
    const auto it = m_buildings.find(record->id);
    // An unknown building is added and announced as BuildingAdded. None of the upgrade or sound
    // steps below run for it.
    if (it == m_buildings.end()) return addBuildingData(std::move(record));
    // Status and confid must be read now, because overwrite fills the same object and the old
    // values would be gone.
    const int32_t oldStatus = it->second->status;
    const int32_t oldConfid = it->second->confid;
    // The caller may pass the very record that is held, in which case there is nothing to copy.
    // Otherwise the held object is filled in place and keeps its address; only when overwrite
    // refuses does the new object take its slot.
    if (it->second != record && !overwrite(*it->second, *record)) {
        it->second->keepForFrame();
        it->second = record;
    }
    // A reference of its own, since a listener to the events below may remove the building and
    // with it the map entry.
    RefPtr<BuildingData> held = it->second;
    // Confid and status are copied before the events, so that the checks after them judge this
    // update and not what a listener has made of the record.
    const int32_t confid = held->confid;
    const int32_t status = held->status;
    // A greater confid counts as a higher level: going from 1001 to 1002 is a rise, a repeated
    // 1002 is not.
    const bool risen = oldConfid < confid;
    ResponderManager::dispatch(Event::BuildingChanged, held.get());
    ResponderManager::dispatch(Event::BuildingDataChanged);

    const auto* row = rowOf<ConfBuilding>(confid);
    if (!row) return held;
    // Either sign is enough, a greater confid or the end of the Upgrading status, as the two need
    // not arrive in one message.
    if (risen || (oldStatus == BuildingStatus::Upgrading && status != BuildingStatus::Upgrading))
        noteUpgraded(row->buildingType1, held->id);
    if (risen || (oldStatus == BuildingStatus::UnderConstruction && status != BuildingStatus::UnderConstruction))
        AudioManager::playBuildingComplete();
    // The tutorial may wait for any word about a building of the first level.
    if (risen || row->level == 1) ResponderManager::dispatch(Event::GuideTriggered, confid);
    return held;
}

// Headquarters, weapon command and dock show what their new level brings.
void MainCityModel::noteUpgraded(int32_t buildingType, int64_t id)
{
    // The id is stored first and told afterwards, because tellOfUpgrades reads only the stored
    // ids. Other kinds of building return before it, so they do not repeat events that are still
    // pending.
    switch (buildingType) {
    case BuildingType::Headquarters: setPendingHeadquarters(id); break;
    case BuildingType::WeaponCommand: setPendingWeaponCommand(id); break;
    case BuildingType::Dock: setPendingDock(id); break;
    default: return;
    }
    tellOfUpgrades();
}

// Sends an event for each stored id that is not 0. Nothing here resets the ids, so one that is
// still pending is told again at the next call.
void MainCityModel::tellOfUpgrades() const
{
    if (const int64_t id = getPendingHeadquarters()) ResponderManager::dispatch(Event::HeadquartersUpgraded, id);
    if (const int64_t id = getPendingWeaponCommand()) ResponderManager::dispatch(Event::WeaponCommandUpgraded, id);
    if (const int64_t id = getPendingDock()) ResponderManager::dispatch(Event::DockUpgraded, id);
}

// Marks a building as upgraded by its id alone, without new data. It needs a held record with a
// row in ConfBuilding, otherwise nothing happens.
void MainCityModel::updateBuildingOutLine(int64_t id)
{
    const BuildingData* record = getBuildingDataById(id);
    const auto* row = record ? rowOf<ConfBuilding>(record->confid) : nullptr;
    if (row) noteUpgraded(row->buildingType1, id);
}

void MainCityModel::removeBuildingData(int64_t id)
{
    if (const auto it = m_buildings.find(id); it != m_buildings.end()) {
        it->second->keepForFrame();
        m_buildings.erase(it);
        m_troopIds.erase(id);
    }
    // Sent after the erase, so a listener that looks the id up finds no record. It also goes out
    // for an id that was not held.
    ResponderManager::dispatch(Event::BuildingRemoved, id);
}

// An obstacle was cleared: what it leaves flies up.
void MainCityModel::removeSceneObjectResult(int64_t id)
{
    const BuildingData* record = getBuildingDataById(id);
    const auto* row = record ? rowOf<ConfSceneObject>(record->confid) : nullptr;
    // The record must still be in the map at this point, so this has to be called before
    // removeBuildingData. Buildings without a row in ConfSceneObject leave no loot, and without a
    // shown city there is nowhere to draw it.
    if (!row || !CityView::shown()) return;
    AudioManager::playRemoveSceneObj();
    CityView::shown()->showLoot(id, row->lootResource, row->lootCount);
}

// ---- Whole buildings

void MainCityModel::processCommonBuildingData(const msg::SCCommonBuilding& message)
{
    const auto* row = rowOf<ConfBuilding>(message.building().confid());
    // Troop buildings can arrive in this common form too. A plain BuildingData would differ in
    // class from a TroopData already held, so updateBuildingData would replace that object. An
    // unknown confid gives the plain record.
    const bool troops = row && row->buildingType1 == BuildingType::Troops;
    const RefPtr<BuildingData> record = troops ? RefPtr<BuildingData>(make<TroopData>()) : make<BuildingData>();
    record->fromCommonBuilding(message.building());
    processBuildingData(record);
}

template <class Record, class Message>
static RefPtr<Record> storeOf(const Message& message)
{
    const auto record = make<Record>();
    record->fromCommonBuilding(message.building());
    for (const auto& entry : message.currencylist()) record->setStore(entry.type(), entry.amount());
    return record;
}

void MainCityModel::processHeaderQuarters(const msg::SCBuildingHeadQuarters& message)
{
    const auto record = storeOf<HeaderQuarterData>(message);
    const auto* held = buildingAs<HeaderQuarterData>(record->id);
    // An unanswered change of mode outweighs the message, as an unanswered move does in
    // processBuildingData. With no headquarters held yet there is nothing to keep, and the
    // server's mode is taken.
    record->mode = held && isAskedAgain(MsgId::CSChangeDeploymentMode) ? held->mode : message.mode();
    processBuildingData(record);
}

void MainCityModel::processBunker(const msg::SCBuildingBunker& message) { processBuildingData(storeOf<BunkerData>(message)); }

void MainCityModel::processDecoData(const msg::SCBuildingDeco& message)
{
    const auto record = make<DecoData>();
    record->fromCommonBuilding(message.building());
    record->attributeId = message.attributeid();
    record->strengthenId = message.strengthenid();
    record->strengthenTime = RunningTime(message.lefttime());
    for (const auto& attribute : message.secondattributes())
        record->secondAttributes.push_back({attribute.id(), attribute.value(), attribute.lock()});
    record->replaceAttributeId = message.replaceattributeid();
    record->replaceAttributeValue = message.replaceattributevalue();
    // Has to be set before processBuildingData, because moveToFixedPlace finds the decoration's
    // place by it.
    record->statuePos = message.statuepos();
    processBuildingData(record);
}

void MainCityModel::processDefenceBuildingData(const msg::SCBuildingCommonDefence& message)
{
    const auto record = make<DefenceData>();
    record->fromCommonBuilding(message.building());
    record->strengthenLevel = message.strengthenlevel();
    record->strengthenTime = RunningTime(message.lefttime());
    record->starLevelId = message.starlevelid();
    // processBuildingData runs while the argument is worked out, so the general events for the
    // building come before this one. The RefPtr it returns lives until the end of the statement
    // and holds the record through the event.
    ResponderManager::dispatch(Event::BuildingDetailsChanged, processBuildingData(record).get());
}

void MainCityModel::processWeaponCommandBuildingData(const msg::SCBuildingWeaponCommand& message)
{
    const auto record = make<WeaponCommandData>();
    record->fromCommonBuilding(message.building());
    // Skills at level 0 are left out, which matches processPowerStrengthenSkillChange, where level
    // 0 takes an entry away.
    for (const auto& skill : message.skills())
        if (skill.strengenlevel() != 0) record->skills.push_back(skillOf(skill));
    ResponderManager::dispatch(Event::BuildingDetailsChanged, processBuildingData(record).get());
}

void MainCityModel::processDockBuildingData(const msg::SCBuildingDock& message)
{
    const auto record = make<DockData>();
    record->fromCommonBuilding(message.building());
    announce(Event::DockChanged, record);
}

// The event carries the record that is kept, which an earlier message may have made.
template <class Record, class EventOfIt>
void MainCityModel::announce(const EventOfIt& event, const RefPtr<Record>& record)
{
    const RefPtr<BuildingData> held = processBuildingData(record);
    // The cast holds because a record of another class is replaced by the new one in
    // updateBuildingData, so what comes back has exactly the class Record.
    ResponderManager::dispatch(event, static_cast<Record*>(held.get()));
}

template <class Record, class EventOfIt>
void MainCityModel::announceTroops(const EventOfIt& event, const RefPtr<Record>& record)
{
    // The id is entered before the record is processed, so listeners to the building events
    // already find it among the troop ids. removeBuildingData takes it out again.
    m_troopIds.insert(record->id);
    announce(event, record);
}

template <class Record, class Message>
static RefPtr<Record> troopsOf(const Message& message)
{
    const auto record = make<Record>();
    record->fromCommonBuilding(message.building());
    record->productionTime = RunningTime(message.lefttime());
    record->controlGroup = message.controlgroup();
    record->buildId = message.buildid();
    record->actorId = message.actorid();
    // Must be filled in before the record is processed: moveToFixedPlace asks for the fixed place
    // by building type and this number.
    record->serialNumber = message.serialnumber();
    record->actors = listed(message.actors());
    return record;
}

void MainCityModel::processTroopTarmacData(const msg::SCBuildingTroopTarmac& message)
{
    announceTroops(Event::TroopBuildingChanged, troopsOf<TroopData>(message));
}
void MainCityModel::processSeaLandingShipBuildingData(const msg::SCBuildingSeaLandingShip& message)
{
    announceTroops(Event::LandingShipChanged, troopsOf<LandingShipData>(message));
}
void MainCityModel::processNavyShipBuildingData(const msg::SCBuildingSeaTroopTarmac& message)
{
    announceTroops(Event::NavyTroopsChanged, troopsOf<NavyTroopData>(message));
}

// A template, because the land and sea flags are separate record types that share these fields.
template <class Record, class Message>
static void fillFlag(Record& record, const Message& message)
{
    record.productionTime = RunningTime(message.lefttime());
    record.state = message.state();
    record.buildId = message.buildid();
    record.actorId = message.actorid();
    record.actors = listed(message.actors());
}

void MainCityModel::processRallyFlagData(const msg::SCBuildingRallyFlag& message)
{
    const auto record = make<FlagData>();
    record->fromCommonBuilding(message.building());
    fillFlag(*record, message);
    const auto* held = buildingAs<FlagData>(record->id);
    // Done after fillFlag has written the server's state: while the player's order to this flag is
    // unanswered, the held state is put back, and the rest of the message still counts.
    if (held && isAskedAgain(MsgId::CSChangeActorState, record->id)) record->state = held->state;
    announce(Event::RallyFlagChanged, record);
}

void MainCityModel::processSeaFlagBuildingData(const msg::SCBuildingSeaRallyFlag& message)
{
    // Sea flags live in a map of their own and bypass processBuildingData, so they get no fixed
    // place and no building events. The first message for an id creates the record, and later ones
    // fill the same object.
    RefPtr<SeaFlagData>& held = m_seaFlags[message.building().id()];
    if (!held) held = make<SeaFlagData>();
    held->fromCommonSeaBuilding(message.building());
    fillFlag(*held, message);
    // The reference above points into the map. This copy keeps the record alive should a listener
    // change the map during the event.
    const RefPtr<SeaFlagData> record = held;
    ResponderManager::dispatch(Event::SeaFlagChanged, record.get());
}

void MainCityModel::processResearchAgencyData(const msg::SCBuildingResearchAgency& message)
{
    // These two tables are rebuilt from each message, so entries it does not name disappear. The
    // star tables below are only written key by key, and stars that are not mentioned stay.
    m_militaryTechs.clear();
    m_activeSoldiers.clear();
    for (const auto& star : message.soldierstars()) m_soldierStars[star.actortype()] = star.level();
    // The level is capped at INT32_MAX - 1, so that adding 1 for the next row cannot overflow.
    for (const auto& star : message.techbuildingstars()) m_buildingStars[star.buildingtype()] = rowNumberOf(star);
    for (const auto& actor : message.activeactor()) m_activeSoldiers[actor.actortypes()] = actor.sn();
    for (const auto& tech : message.militarytechs())
        if (const auto* row = rowOf<ConfTechnology>(tech.id())) add(m_militaryTechs, row->technologyType, tech);

    const auto record = make<ResearchData>();
    record->fromCommonBuilding(message.building());
    record->techIds = listed(message.techids());
    for (const auto& worker : message.researchworkers()) record->workers.emplace_back(worker);
    // Comes last, so that the building events go out when the star, soldier and tech tables are
    // already up to date.
    processBuildingData(record);
}

// ---- Parts of buildings. A building that is not known, or of another kind, changes nothing.

void MainCityModel::updateBuildingData(const RecordList<msg::DBuildingPositionChange>& positions)
{
    // With the city on screen, the view takes over the whole list. The loop below serves only when
    // no view is shown, and it skips buildings that are not held.
    if (CityView* city = CityView::shown()) return city->updateBuildingPos(positions);
    for (const msg::DBuildingPositionChange& position : positions) {
        BuildingData* record = getBuildingDataById(position.buildingid());
        if (record) moveRecord(*record, position);
    }
}

void MainCityModel::moveRecord(BuildingData& record, const msg::DBuildingPositionChange& position) const
{
    record.x = position.x();
    record.y = position.y();
    // Passing true means that a position from the server that differs from the fixed place is
    // answered with a move request, even for a building long known.
    moveToFixedPlace(record, true);
}

void MainCityModel::updateBuildingCurrencyChanged(const msg::SCBuildingCurrencyChanged& message)
{
    if (auto* store = buildingAs<StoreData>(message.id())) store->setStore(message.type(), message.amount());
}

void MainCityModel::updateActorForCancleBuildActor(const msg::SCCancelBuildActor& message)
{
    auto* troops = buildingAs<BaseTroopData>(message.id());
    if (!troops) return;
    troops->productionTime = {};
    // Both ids take the actor from the message, so the building still shows which unit it is set
    // to after the timer has been emptied.
    troops->buildId = message.actor();
    troops->actorId = message.actor();
    ResponderManager::dispatch(Event::ProductionTimeChanged, troops);
}

void MainCityModel::addActor(const msg::SCAddActor& message)
{
    auto* troops = buildingAs<BaseTroopData>(message.id());
    if (!troops) return;
    // The event gets the address of this local list, so a listener has to copy whatever it wants
    // to keep after the call.
    const std::vector<int32_t> added = listed(message.actorconfid());
    for (const int32_t actor : added) {
        engine::log("[MainCityModel]addActor:%d", actor);
        // One entry a unit: the same id coming twice is stored twice.
        troops->actors.push_back(actor);
    }
    ResponderManager::dispatch(Event::ActorsAdded, message.id(), &added, message.actortype());
}

void MainCityModel::removeActor(const msg::SCRemoveActor& message)
{
    auto* troops = buildingAs<BaseTroopData>(message.id());
    if (!troops) return;
    const std::vector<int32_t> removed = listed(message.actorconfid());
    removeEach(troops->actors, removed, std::identity());
    // The list is the one from the message, including ids that the building may not have held.
    ResponderManager::dispatch(Event::ActorsRemoved, message.id(), &removed);
}

void MainCityModel::updateActorTime(const msg::SCBuildingTimer& message)
{
    auto* troops = buildingAs<BaseTroopData>(message.id());
    if (!troops) return;
    troops->productionTime = RunningTime(message.lefttime());
    troops->buildId = message.buildid();
    // A build id of 0 ends the production but leaves the unit kind alone. After 301 both fields
    // hold 301; after a following 0, buildId is 0 and actorId still 301.
    if (message.buildid() != 0) troops->actorId = message.buildid();
    ResponderManager::dispatch(Event::ProductionTimeChanged, troops);
}

void MainCityModel::processBuildingStrengthenUpdate(const msg::SCBuildingStrengthenUpdate& message)
{
    auto* defence = buildingAs<DefenceData>(message.id());
    if (!defence) return;
    defence->strengthenTime = RunningTime(message.lefttime());
    defence->strengthenLevel = message.strengthenlevel();
    ResponderManager::dispatch(Event::DefenceStrengthened, defence);
}

void MainCityModel::updateDecoData(const msg::SCBuildingDecoStrengthen& message)
{
    auto* deco = buildingAs<DecoData>(message.id());
    if (!deco) return;
    deco->strengthenId = message.strengthenid();
    deco->strengthenTime = RunningTime(message.lefttime());
    // The listeners get the server's message here and not the record, which has already been
    // updated.
    ResponderManager::dispatch(Event::DecoStrengthened, &message);
}

void MainCityModel::processPowerStrengthenSkillChange(const msg::SCPowerStrengthenSkillChange& message)
{
    const PowerUpSkill skill = skillOf(message.skill());
    const auto* row = rowOf<ConfSkill>(skill.sn);
    // Without a row for the skill, or without a weapon command, no list is touched, yet the event
    // at the end is sent all the same.
    auto* command = row ? dynamic_cast<WeaponCommandData*>(getBuildingDataByType(BuildingType::WeaponCommand)) : nullptr;
    if (command) {
        // One entry a skill line, whatever its level; it ends with level 0.
        std::vector<PowerUpSkill>& skills = command->skills;
        // Two skills belong together when their rows share maxLevelSn. With 2001 and 2002 both
        // ending in 2010, a message for 2002 finds the held 2001. A held skill without a row
        // matches nothing.
        const auto sameLine = [&](const PowerUpSkill& held) {
            const auto* other = rowOf<ConfSkill>(held.sn);
            return other && other->maxLevelSn == row->maxLevelSn;
        };
        // Level 0 removes the line, an unknown line is appended, and a known one is replaced where
        // it stands, so the order of the others is kept.
        if (skill.strengenLevel == 0) std::erase_if(skills, sameLine);
        else if (std::none_of(skills.begin(), skills.end(), sameLine)) skills.push_back(skill);
        else std::replace_if(skills.begin(), skills.end(), sameLine, skill);
    }
    ResponderManager::dispatch(Event::SkillPowerChanged, skill);
}

// ---- Research

void MainCityModel::updateTechNology(const msg::SCMilitaryUpdateNew& message)
{
    if (const auto* row = rowOf<ConfTechnology>(message.militarytech().id()))
        put(m_militaryTechs, row->technologyType, message.militarytech());
    // Sent even when the id has no row and nothing was stored.
    ResponderManager::dispatch(Event::MilitaryTechChanged, message.criticalnum(), message.isupgrade());
}

// The server may leave out which one works on it: then the first that is idle of those that can.
static ResearchWorker* lineFor(const msg::SCUpgradeTechResult& message, std::span<ResearchWorker> lines)
{
    // Gives a pointer into the worker list itself, so that the caller's writes reach the research
    // record, or null when no line fits.
    const auto first = [lines](auto fits) {
        const auto line = std::ranges::find_if(lines, fits);
        return line == lines.end() ? nullptr : &*line;
    };
    // If the server names a worker, only that one will do. When it is not among the lines the
    // result is null, with no attempt to guess another.
    if (message.workerid() != 0) return first([&](const ResearchWorker& line) { return line.id == message.workerid(); });
    // A line that already carries this tech comes before any idle one, so a repeated answer does
    // not occupy a second line.
    if (ResearchWorker* line = first([&](const ResearchWorker& each) { return each.techId == message.techid(); })) return line;
    const auto* tech = rowOf<ConfTech>(message.techid());
    // The worker types are tried in the order in which the tech lists them: with types 2 and 1, an
    // idle worker of type 2 is taken even if one of type 1 stands earlier in the list.
    for (const int32_t type : tech ? tech->workerTypes : std::vector<int32_t>())
        if (ResearchWorker* line = first([&](const ResearchWorker& each) { return each.type == type && each.researchTime.left() == 0; }))
            return line;
    return nullptr;
}

void MainCityModel::onUpgradeTechResult(const msg::SCUpgradeTechResult& message)
{
    if (ResearchWorker* line = lineFor(message, workingLines())) {
        line->techId = message.techid();
        line->researchTime = RunningTime(message.lefttime());
    }
    // Goes out even if no line was found. The time is bounded for the event, while the record
    // above keeps the value as the server sent it.
    ResponderManager::dispatch(Event::ResearchStarted, message.techid(), boundedAmount(message.lefttime()), message.workerid());
}

void MainCityModel::onUpgradeTechCompleteResult(const msg::SCUpgradeTechCompleteResult& message)
{
    if (ResearchData* research = getResearchData()) {
        std::vector<int32_t>& techs = research->techIds;
        const auto done = std::find(techs.begin(), techs.end(), message.techid());
        // The finished level has to leave the list, because heldOf takes the first entry of a line
        // and would go on finding the old level. If it was not there, the next level is added
        // nonetheless.
        if (done != techs.end()) techs.erase(done);
        techs.push_back(message.nexttechid());
        research->endResearch(message.techid());
    }
    ResponderManager::dispatch(Event::ResearchCompleted, message.techid(), message.nexttechid());
}

void MainCityModel::processSCTechBuildingUpStar(const msg::SCTechBuildingUpStar& message)
{
    m_buildingStars[message.dtechbuildingstar().buildingtype()] = rowNumberOf(message.dtechbuildingstar());
}

void MainCityModel::saveSoldierActive(const msg::SCSoldierActive& message)
{
    bool changed = false;
    for (const msg::DActiveActor& actor : message.activeactor()) {
        const auto [held, fresh] = m_activeSoldiers.try_emplace(actor.actortypes(), actor.sn());
        // Changed if the type is new or its sn differs. Repeating what is already held leaves the
        // flag as it was.
        changed |= fresh || held->second != actor.sn();
        held->second = actor.sn();
    }
    // An empty message ends here too. That matters below, where the last element is read and has
    // to exist.
    if (!changed) return;
    Screens::get().removeNormalModules();
    closeTechModuleToLua();
    // Only the last soldier in the message is announced, whether or not it was the one that
    // changed.
    const msg::DActiveActor& last = *message.activeactor().rbegin();
    announceActivatedSoldier(last.actortypes(), last.sn());
    ResponderManager::dispatch(Event::SoldiersActivated);
}

// ---- Removed and destroyed buildings, purchases

void MainCityModel::processDestroyBuildings(const msg::SCDestoryedBuildings& message)
{
    // The ids are only collected here. The records stay until a removal message comes, and clear()
    // empties the list.
    m_destroyedIds.insert(m_destroyedIds.end(), message.ids().begin(), message.ids().end());
}

void MainCityModel::removeBuilding(const msg::SCRemoveBuilding& message)
{
    for (const int64_t id : message.ids()) {
        // Unknown ids are passed over, so they do not cause the BuildingRemoved event that
        // removeBuildingData would send by itself.
        if (!getBuildingDataById(id)) continue;
        // The loot needs the record's confid, so it is shown before the record goes.
        removeSceneObjectResult(id);
        removeBuildingData(id);
    }
}

void MainCityModel::buyBuilding(const ConfShopItem* item) const { ResponderManager::dispatch(Event::BuildingPlacingAsked, item); }
void MainCityModel::createSeaArmy(int32_t, int32_t sn) const { ResponderManager::dispatch(Event::SeaTrainingAsked, std::to_string(sn)); }
void MainCityModel::closeTechModuleToLua() const { Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::TechPanelClosed); }

} // namespace varn
