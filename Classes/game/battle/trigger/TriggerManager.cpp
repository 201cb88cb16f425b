/*
 * Keeps the trigger items of a battle by unit id and drives them once a frame. Conditions reported
 * through triggerConditon mark items; process then advances the items, fires those that are due,
 * advances the queued summonings and sends out what was recorded meanwhile. The setNet methods
 * gather that record by unit id, and sending empties it. The same object holds the groups that
 * share damage, whose members are looked up at the moment of a hit, and the core triggers and
 * trait gifts that init reads from the battle info.
 */
#include "game/battle/trigger/TriggerManager.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerSummExData.h"
#include "game/battle/trigger/TriggerUtil.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfAniLine.h"
#include "game/config/ConfBuildingCore.h"
#include "game/config/ConfBuildingCoreTraits.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerEffect.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

namespace {

template <class Map, class Key>
int32_t snAt(const Map& sns, const Key& key)
{
    const auto it = sns.find(key);
    return it == sns.end() ? 0 : it->second;
}

// The fraction is dropped: 101 damage at a rate of half kWhole gives 50.
int32_t partOf(int32_t damage, double tenThousandths) { return truncated(damage * tenThousandths / kWhole); }

// Every other member takes the full damage passed in, so a caller that wants it split has to
// divide first. The source may be in the group and is skipped, because its own damage is settled
// by the caller. Members must not be null.
void hurtOthers(const std::vector<FightUnit*>& group, const FightUnit& source, int32_t damage, TriggerEffectType type)
{
    for (FightUnit* member : group)
        if (member != &source) member->hurt(damage, DamageSource::Effect, static_cast<int32_t>(type), source.id(), 0, true);
}

void writeResults(msg::DTriggerInfo& info, const std::string& unitId, const TriggerNetData& report)
{
    info.set_id(unitId);
    info.mutable_triggerids()->Add(report.triggerIds.begin(), report.triggerIds.end());
    info.mutable_faileffectids()->Add(report.failEffectIds.begin(), report.failEffectIds.end());
    info.mutable_succeffectids()->Add(report.succEffectIds.begin(), report.succEffectIds.end());
    // A count or shield that nobody set in this frame goes out as kUnchanged.
    info.set_attmulcount(report.attMulCount);
    info.set_updateshield(report.shield);
}

void writeLines(msg::DTriggerLineData& lines, const std::string& unitId, const TriggerNetData& report)
{
    lines.set_id(unitId);
    for (const auto& [lineSn, cells] : report.lineTargets) {
        const ConfAniLine* row = rowOf<ConfAniLine>(lineSn);
        if (!row) continue;
        msg::DLineTargetData& line = *lines.add_targetdatas();
        line.set_anisn(lineSn);
        for (const auto& [targetId, cell] : cells) {
            msg::DLineUnitData& target = *line.add_unitdatas();
            target.set_id(targetId);
            // The cell is sent just for lines that stay linked after death; for the others the
            // target's id is all the message holds.
            if (!row->isLinkedAfterDeath) continue;
            target.set_gridx(cell.first);
            target.set_gridy(cell.second);
        }
    }
}

} // namespace

TriggerManager::TriggerManager() = default;

TriggerManager::~TriggerManager() = default;

void TriggerManager::init(const msg::SCBattleInfo& info)
{
    initTowerCoreTriggerMap(info);
    initTowerCoreTraitGiftMap(info);
    m_spiritLinks.clear();
    m_fatalBonds.clear();
    m_summonings.clear();
}

const ConfBuildingCoreTraits* TriggerManager::traitOf(const msg::DBattleDefenseBuildingEquipInfo& building)
{
    constexpr int kFullSet = 3;
    // Three cores at least, all with one confid. With stars 3, 1 and 2, a traitsId of 500 and a
    // grow step of 10, the weakest star gives row 500 + 1 * 10 = 510.
    if (building.equipcores_size() < kFullSet) return nullptr;
    const int32_t confId = building.equipcores(0).confid();
    int32_t star = building.equipcores(0).star();
    for (const auto& core : building.equipcores()) {
        if (core.confid() != confId) return nullptr;
        star = std::min(star, core.star());
    }
    const ConfBuildingCore* row = rowOf<ConfBuildingCore>(confId);
    return row ? rowOf<ConfBuildingCoreTraits>(truncated(row->traitsId + static_cast<double>(star) * row->traitsIdGrowStep)) : nullptr;
}

void TriggerManager::initTowerCoreTriggerMap(const msg::SCBattleInfo& info)
{
    // A building without a trait gets no entry, so its lookup answers 0.
    m_towerCoreTriggers.clear();
    for (const auto& building : info.defensebuildingequips())
        if (const ConfBuildingCoreTraits* trait = traitOf(building)) m_towerCoreTriggers[building.buildingid()] = trait->triggerId;
}

void TriggerManager::initTowerCoreTraitGiftMap(const msg::SCBattleInfo& info)
{
    m_traitGifts.clear();
    for (const auto& gift : info.defensebuildingtraits()) m_traitGifts[gift.buildingtype()] = gift.confid();
}

int32_t TriggerManager::getTowerCoreTriggerSn(const std::string& buildingId) const { return snAt(m_towerCoreTriggers, buildingId); }

int32_t TriggerManager::getTowerCoreTraitGiftSn(int32_t buildingType) const { return snAt(m_traitGifts, buildingType); }

void TriggerManager::process(float dt)
{
    // The order matters: a summoning queued by a firing is already advanced by dt in this frame,
    // and the report comes last so that it carries what both steps recorded.
    fireDueTriggers(dt);
    processSummonings(dt);
    sendSCTriggerInfo();
}

// Firing adds items but never deletes one, so those that are due keep their addresses until all have fired.
void TriggerManager::fireDueTriggers(float dt)
{
    const float now = FightServer::Instance()->getTime();
    // Plain pointers hold while lists grow, because growth moves the owning pointers and not the
    // items themselves.
    std::vector<TriggerItem*> due;
    for (auto& [unitId, items] : m_triggers)
        for (size_t i = 0; i < items.size(); ++i) {
            // Looked up by index, so the loop stays valid if process appends to this list.
            TriggerItem* item = items[i].get();
            item->process(dt, now);
            if (item->getTriggerTimes() > 0) due.push_back(item);
            // Cleared before anything fires, not after, so that conditions reported by the firings
            // below are kept for the next frame.
            item->cleanFrameData();
        }

    // The ids are copied and the units handled after the loop, since fightUnitDie may delete a
    // whole list, including items that due still points to. An id that occurs twice does no harm:
    // the second call finds no list or decides the same again.
    std::vector<std::string> delayed;
    for (TriggerItem* item : due) {
        item->triggerEffect(now);
        if (item->isOpenDelayDieAction()) delayed.push_back(item->getUnitId());
    }
    for (const std::string& unitId : delayed) fightUnitDie(unitId, true);
}

void TriggerManager::processSummonings(float dt)
{
    // The queue is emptied first and the unfinished are put back. A summoning pushed by
    // DoSummoningEx therefore lands in the new queue without disturbing this loop, and is first
    // advanced in the next frame.
    for (auto& summoning : std::exchange(m_summonings, {})) {
        if (summoning->process(dt)) TriggerUtil::DoSummoningEx(*summoning);
        else m_summonings.push_back(std::move(summoning));
    }
}

bool TriggerManager::isSummoningAttackers() const
{
    const auto summons = [](const auto& item) { return item->getSelfUnitData().isAtker && item->isAboutToSummon(); };
    // A summoning may be waiting in either of two places: already queued with its targets, or
    // still in an item that has yet to fire. The side is read from data stored with them, so the
    // unit itself is not needed.
    return std::ranges::any_of(m_summonings, [](const auto& summoning) { return summoning->getParentData().isAtker; }) ||
           std::ranges::any_of(m_triggers, [&](const auto& list) { return std::ranges::any_of(list.second, summons); });
}

void TriggerManager::pushSummExData(const ConfTriggerSummoningEx& row, const FightUnit& parent, const TriggerTargets& targets)
{
    if (!targets.empty()) m_summonings.push_back(std::make_unique<TriggerSummExData>(row, parent, targets));
}

void TriggerManager::addTriggerItemByFightUnit(FightUnit& unit)
{
    TriggerList items;
    unit.createTriggerList(items);
    // Most units have none, and the frame's step need not visit them.
    if (items.empty()) m_triggers.erase(unit.id());
    else m_triggers[unit.id()] = std::move(items);
}

void TriggerManager::insertTriggerItem(FightUnit* unit, const std::vector<int32_t>& triggerSns)
{
    if (!unit || unit->isDie()) return;
    // The row is checked before the map is touched, so an unknown sn does not leave an empty list
    // behind.
    for (const int32_t sn : triggerSns)
        if (rowOf<ConfTrigger>(sn)) m_triggers[unit->id()].push_back(std::make_unique<TriggerItem>(*unit, sn));
}

void TriggerManager::insertTriggerItem(const std::vector<FightUnit*>& units, const std::vector<int32_t>& triggerSns)
{
    for (FightUnit* unit : units) insertTriggerItem(unit, triggerSns);
}

// An unknown unit gets an empty list here. The reference holds until the unit's entry is erased,
// but its content changes with later inserts and removals.
const TriggerList& TriggerManager::getTriggerList(const std::string& unitId) { return m_triggers[unitId]; }

// Deletes items, so it must not run while fireDueTriggers is firing; the same goes for
// removeTriggerItemIds.
void TriggerManager::removeTriggerItem(const FightUnit& unit, const std::vector<int32_t>& effectTypes)
{
    std::erase_if(m_triggers[unit.id()], [&](const auto& item) { return item->removeTriggerEffectByType(effectTypes); });
}

void TriggerManager::removeTriggerItemIds(const FightUnit& unit, const std::vector<int32_t>& triggerSns)
{
    TriggerList& items = m_triggers[unit.id()];
    for (const int32_t sn : triggerSns) {
        // Takes the first match: from triggers 7, 7, 8 the list {7} leaves 7, 8, and {7, 7} leaves
        // 8. Items without a row have no config and are passed over.
        const auto item = std::ranges::find_if(items, [sn](const auto& each) { return each->getConfig() && each->getConfig()->sn == sn; });
        if (item != items.end()) items.erase(item);
    }
}

void TriggerManager::fightUnitDie(const std::string& unitId, bool afterDelayedAction)
{
    const auto list = m_triggers.find(unitId);
    if (list == m_triggers.end()) return;
    // After a delayed action the whole list goes, provided the unit is gone or inactive; otherwise
    // it stays as it is.
    if (afterDelayedAction) {
        const FightUnit* unit = FightServer::Instance()->getFightUnitManager()->getFightUnitById(unitId, true);
        if (!unit || unit->inactive) m_triggers.erase(list);
        return;
    }
    // On leaving the battle, items with a delayed summoning stay, so that process can still bring
    // them to fire.
    std::erase_if(list->second, [](const auto& item) { return !item->isOpenDelayDieAction(); });
    if (list->second.empty()) m_triggers.erase(list);
}

void TriggerManager::triggerConditon(const std::string& unitId, TriggerConditionType type, const TriggerReport& report)
{
    const auto list = m_triggers.find(unitId);
    if (list == m_triggers.end()) return;
    // Items are just marked here and fire from process. setCondition must not add or remove items
    // of this unit, as the loop runs over the live list.
    for (const auto& item : list->second) item->setCondition(type, report);
}

void TriggerManager::setNetTriggerId(const std::string& unitId, const ConfTrigger& trigger, const TriggerTargets& targets)
{
    m_reports[unitId].triggerIds.insert(trigger.sn);
    setNetTirggerLineInfo(unitId, trigger.aniLine, targets);
}

void TriggerManager::setNetSuccEffectId(const std::string& unitId, const ConfTriggerEffect& effect, const TriggerTargets& targets)
{
    setNetSuccEffectId(unitId, effect.sn);
    setNetTirggerLineInfo(unitId, effect.aniLine, targets);
}

void TriggerManager::setNetTirggerLineInfo(const std::string& unitId, int32_t lineSn, const TriggerTargets& targets)
{
    // An sn of 0 or less stands for no line.
    if (lineSn <= 0) return;
    TriggerNetData::Cells& cells = m_reports[unitId].lineTargets[lineSn];
    // The first cell of a target in the frame is kept: recorded at (4, 5) and again at (6, 5) on
    // the same line, it goes out with (4, 5).
    for (const FightUnit* target : targets)
        if (target) cells.try_emplace(target->id(), target->data->xgrid, target->data->ygrid);
}

void TriggerManager::sendSCTriggerInfo()
{
    if (m_reports.empty()) return;
    FightServer& server = *FightServer::Instance();
    msg::SCTriggerInfo results;
    msg::SCTriggerLineInfo lines;
    // Emptied before sending, so anything recorded from here on belongs to the next report.
    for (const auto& [unitId, report] : std::exchange(m_reports, {})) {
        msg::DTriggerInfo& info = *results.add_triggerinfo();
        writeResults(info, unitId, report);
        const FightUnit* unit = server.getFightUnitManager()->getFightUnitById(unitId, true);
        // The results of a unit that is gone are still sent, but not its ended effects, which need
        // its buffs to check, nor its lines.
        if (!unit) continue;
        // An effect that has ended and begun again has not ended for the screen.
        for (const int32_t sn : report.disableEffectIds)
            if (!unit->buffData->checkTriggerEffect(sn)) info.add_disableeffectids(sn);
        if (!report.lineTargets.empty()) writeLines(*lines.add_linedatas(), unitId, report);
    }
    server.SCTriggerInfo(results);
    if (lines.linedatas_size() > 0) server.SCTriggerLineInfo(lines);
}

void TriggerManager::insertUnit2SpirtLinkMap(const FightUnit& unit, int32_t groupSn)
{
    // groupSn must be the effect's own sn, because doSpirtLinkHurt looks the group up by it.
    // Joining twice changes nothing.
    m_spiritLinks[{unit.isAtker(), groupSn}].insert(unit.id());
}

void TriggerManager::insertUnit2FatalBondsMap(const FightUnit& unit, int32_t groupSn)
{
    m_fatalBonds[{unit.isAtker(), groupSn}].insert(unit.id());
}

std::vector<FightUnit*> TriggerManager::livingMembers(LinkGroups& groups, const FightUnit& unit, int32_t groupSn)
{
    // The answer is a separate list and includes the unit itself if it has joined, so hurting the
    // members may alter the groups without upsetting the caller's loop.
    std::vector<FightUnit*> living;
    std::set<std::string>& ids = groups[{unit.isAtker(), groupSn}];
    for (auto id = ids.begin(); id != ids.end();) {
        FightUnit* member = unit.units().getFightUnitById(*id, true);
        if (member) living.push_back(member);
        // Erasing invalidates the iterator, so the step forward comes from erase in that case.
        id = member ? std::next(id) : ids.erase(id);
    }
    return living;
}

// Of several links the first counts, unless a stronger one has somebody to share with.
int32_t TriggerManager::doSpirtLinkHurt(FightUnit& unit, int32_t damage)
{
    if (damage <= 0) return damage;
    const ConfTriggerEffect* link = nullptr;
    std::vector<FightUnit*> group;
    for (const ConfTriggerEffect* effect : unit.buffData->getEffectList(TriggerEffectType::SPIRIT_LINK, true)) {
        std::vector<FightUnit*> members = livingMembers(m_spiritLinks, unit, effect->sn);
        // The first link is taken even with an empty group. A later one needs both a higher value
        // and at least two members.
        if (link && (effect->value <= link->value || members.size() <= 1)) continue;
        link = effect;
        group = std::move(members);
    }
    // Without a second member the unit bears everything; this also keeps the division below from
    // dividing by zero.
    if (group.size() <= 1) return damage;
    // With 1000 damage, a value of 30% of kWhole and four members, the unit keeps 700 and the
    // other three take 100 each. Fractions are lost: 100 damage among five keeps 70, and 30 / 4
    // gives 7 each.
    const int32_t kept = partOf(damage, static_cast<double>(kWhole) - link->value.getVal());
    hurtOthers(group, unit, truncated((static_cast<double>(damage) - kept) / static_cast<double>(group.size() - 1)),
               TriggerEffectType::SPIRIT_LINK);
    return kept;
}

void TriggerManager::doFatalBondsHurt(FightUnit& unit, int32_t damage)
{
    const ConfTriggerEffect* bond = damage > 0 ? unit.buffData->getMaxEffect(TriggerEffectType::FATAL_BONDS, false) : nullptr;
    if (!bond) return;
    // The share is neither split nor taken off the unit's own damage: 200 damage at half of kWhole
    // costs each of the others 100, however many they are.
    hurtOthers(livingMembers(m_fatalBonds, unit, bond->sn), unit, partOf(damage, bond->value.getVal()), TriggerEffectType::FATAL_BONDS);
}

} // namespace varn
