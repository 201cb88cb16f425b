/*
 * Works out which buttons a selected building gets, in two steps. BuildingFacts::of gathers what
 * matters from the unit, its config, its record, the models and the tutorial into a plain struct.
 * buttonsOf then holds that struct against a table of rules and asks no model itself, so a new
 * condition needs a fact first and a rule second. The helpers at the top answer questions that
 * take casts or config rows.
 */
#include "game/city/mainface/BuildingButtons.h"

#include "game/city/building/TroopUnits.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfSparStrengthen.h"
#include "game/model/GameFunction.h"
#include "game/model/ItemModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"

#include <shared.pb.h>

namespace varn {

namespace {

using enum BuildingButton;

// One of the two slots is enough, but a slot counts only with both a tech id and time left.
// Casting a null record gives null, so a unit without a record researches nothing.
bool researchRuns(const BuildingData* record)
{
    const auto* agency = dynamic_cast<const ResearchData*>(record);
    return agency &&
           ((agency->getTechId1() > 0 && agency->getCountTime1() > 0) || (agency->getTechId2() > 0 && agency->getCountTime2() > 0));
}

// A single wall needs a neighbour, a row already selected needs one beyond it. Other units fail
// both casts and get false.
bool rowGoesOnFrom(const BuildingUnit& unit)
{
    if (const auto* wall = dynamic_cast<const WallUnit*>(&unit)) return wall->getNeibourCount() > 0;
    const auto* row = dynamic_cast<const WallGroupUnit*>(&unit);
    return row && row->hasMoreNeibour();
}

// The config row comes from the statue's grade. No row, no stack in the bag or no statue record
// means no; a stack of exactly the needed number is enough.
bool hasMeansToStrengthen(const BuildingUnit& statue)
{
    const auto* means = rowOf<ConfSparStrengthen>(statue.getConf()->gradeID);
    const msg::DItem* stack = means ? ItemModel::Instance()->getItemBySnId(means->strengthenItemId) : nullptr;
    return stack && dynamic_cast<DecoData*>(statue.getData()) && stack->num() >= means->strengthenItemNum;
}

// The order of the tests matters. A building in training keeps the button only while builders work
// there too, since it then serves to cancel them. An agency without builders goes by its research
// slots; the rest, a busy agency included, go by class, type and countdowns.
bool isUpgradable(const BuildingFacts& b)
{
    if (b.isTraining()) return b.isBusy();
    if (b.type == BuildingType::Research && !b.isBusy()) return !b.researches;
    constexpr int32_t kOtherWork = CountdownType::Research | CountdownType::GoldenResearch | CountdownType::StatueMaking;
    return b.buildingClass != BuildingClass::Mine && b.type != BuildingType::Decoration && !(b.countdowns & kOtherWork);
}

} // namespace

BuildingFacts BuildingFacts::of(const BuildingUnit& unit)
{
    const BuildingData* record = unit.getData();
    BuildingFacts facts;
    facts.type = unit.type();
    facts.buildingClass = unit.getConf()->buildingClass;
    facts.countdowns = unit.getCDType();
    // Without a record the status stays empty, which buttonsOf takes as not removable.
    if (record) facts.status = record->status;
    facts.researches = researchRuns(record);
    facts.rowGoesOn = rowGoesOnFrom(unit);
    // holdsTroops reads facts.type, so the type must be set before this line. The cast is there
    // because the model takes a pointer to a non-const unit.
    facts.takesUnits = facts.holdsTroops() && MainCityModel::Instance()->canAddArmyInBuilding(const_cast<BuildingUnit*>(&unit));
    // Its guards may still be on their way from the barracks.
    if (const auto* flag = dynamic_cast<const RallyUnit*>(&unit); flag && flag->getTroopData() && !flag->getTroopData()->actors.empty())
        facts.patrols = flag->getActorState() == RallyUnit::Patrolling;
    facts.isDefence = dynamic_cast<const DefenceData*>(record) != nullptr;
    if (const auto* factory = dynamic_cast<const TitaniumData*>(record)) facts.hasStatue = factory->monumentId != 0;
    if (const auto* statue = facts.type == BuildingType::Decoration ? rowOf<ConfDeco>(unit.getSn()) : nullptr) {
        facts.canBeStrengthened = hasMeansToStrengthen(unit);
        // Zero holes still count as recastable; only a negative number rules it out.
        facts.canBeRecast = statue->baptizeHole >= 0;
    }
    facts.squadsOpen = GameFunction::isOpen(GameFunction::Squads);
    facts.deploymentOpen = GameFunction::isOpen(GameFunction::Deployment);
    facts.skillPowerUpOpen = GameFunction::isOpen(GameFunction::SkillPowerUp);
    facts.defencePowerUpOpen = GameFunction::isOpen(GameFunction::DefencePowerUp);
    facts.guided = Tutorial::leads() && Tutorial::step() && Tutorial::step()->hideMainInterface == 0;
    return facts;
}

// The countdowns are bits, so a building can be busy and training at the same time.
bool BuildingFacts::isBusy() const { return countdowns & CountdownType::Build; }
bool BuildingFacts::isTraining() const { return countdowns & CountdownType::Training; }

bool BuildingFacts::holdsTroops() const
{
    return type == BuildingType::Troops || type == BuildingType::RallyFlag || type == BuildingType::LandingShip ||
           type == BuildingType::SeaTroops;
}

// Each rule stands alone, so several may hold at once. An empty patrols equals neither true nor
// false: a flag without guards gets neither Patrol nor Station, one with guards exactly one of
// them.
std::set<BuildingButton> buttonsOf(const BuildingFacts& b)
{
    const auto is = [&](int32_t type) { return b.type == type; };
    const bool idle = !b.isBusy(), free = !b.guided;
    // b.status here asks whether there is a status at all, not whether it is nonzero.
    const bool removing = b.status == BuildingStatus::Removing, removable = b.status && !removing;
    const bool making = b.countdowns & CountdownType::StatueMaking;
    const bool obstacle = is(BuildingType::Obstacle), statue = is(BuildingType::Decoration),
               defence = b.buildingClass == BuildingClass::Defence;
    // clang-format off
    const std::pair<BuildingButton, bool> rules[] = {
        {Info,             !obstacle && !is(BuildingType::WallGroup)},
        {Upgrade,          free && !obstacle && isUpgradable(b)},
        {FinishNow,        !obstacle && (b.isBusy() || (b.holdsTroops() && b.isTraining()))},
        {NextLevel,        defence && b.isBusy()},
        {Remove,           free && (obstacle || statue) && removable},
        {RemoveSpeed,      obstacle && removing},
        {Collect,          idle && b.buildingClass == BuildingClass::Producer},
        {Train,            idle && b.holdsTroops() && (free || (!b.isTraining() && b.takesUnits))},
        {Squad,            idle && b.holdsTroops() && !is(BuildingType::RallyFlag) && b.squadsOpen},
        {Patrol,           b.patrols == true},
        {Station,          b.patrols == false},
        {Research,         idle && is(BuildingType::Research)},
        {FinishResearch,   idle && b.researches},
        {SelectRow,        b.rowGoesOn},
        {Rotate,           is(BuildingType::WallGroup)},
        {Deploy,           idle && is(BuildingType::Headquarters) && b.deploymentOpen},
        {Heroes,           is(BuildingType::Headquarters)},
        {Defenders,        is(BuildingType::Headquarters)},
        {Weapon,           idle && is(BuildingType::Dome)},
        {Orders,           is(BuildingType::WeaponCommand)},
        {PowerUp,          free && idle && (is(BuildingType::WeaponCommand) ? b.skillPowerUpOpen : defence && b.isDefence && b.defencePowerUpOpen)},
        {Statue,           idle && is(BuildingType::Titanium)},
        {Refine,           idle && is(BuildingType::Titanium)},
        {CancelStatue,     making && b.hasStatue},
        {FinishStatue,     making && b.hasStatue},
        {StrengthenStatue, b.canBeStrengthened},
        {ImproveStatue,    statue},
        {RecastStatue,     b.canBeRecast},
    };
    // clang-format on
    std::set<BuildingButton> buttons;
    // The set is ordered by the enum, not by the table, so moving a rule changes nothing on
    // screen.
    for (const auto& [button, shown] : rules)
        if (shown) buttons.insert(button);
    return buttons;
}

} // namespace varn
