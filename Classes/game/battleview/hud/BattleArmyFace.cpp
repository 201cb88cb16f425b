/*
 * Builds and runs the player's row of battle controls: troop buttons, groups, skills with their
 * points, and the super weapon. updateArmy() makes them in a fixed order, because the height of
 * the groups depends on the number of troop buttons and that of the super weapon on the number of
 * skill buttons. Afterwards events keep the counts, frames and points current. Troop and super
 * weapon buttons are also handed to CliHeroSkillManager, which shows buff icons on them.
 */
#include "game/battleview/hud/BattleArmyFace.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hud/BattleSkillItem.h"
#include "game/battleview/hud/BattleSuperWeaponItem.h"
#include "game/battleview/hud/BattleTroopItem.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/node/CSBAnimation.h"
#include "game/model/Types.h"

namespace varn {

using engine::Node;
using engine::Vec2;

namespace {

constexpr float kRowHeight = 80; // by which things above the buttons make way

void clickUnlessSelected(BattleButton* button)
{
    // Accepts null, so the result of itemAt() or getSkillItem() can be passed on unchecked.
    if (button && !button->isSelected()) button->onClick();
}

template <class Item>
Item* itemAt(const std::vector<engine::RefPtr<Item>>& items, int index)
{
    // The sign is tested before the cast, which would turn a negative index into a huge one.
    return index >= 0 && static_cast<size_t>(index) < items.size() ? items[static_cast<size_t>(index)].get() : nullptr;
}

} // namespace

BattleArmyFace::BattleArmyFace()
{
    m_events.listen(Event::CommandPointsChanged, this, &BattleArmyFace::doCommandChange);
    m_events.listen(Event::BattleSkillsChanged, this, &BattleArmyFace::showWhetherAffordable);
    m_events.listen(Event::TroopDestroyed, this, &BattleArmyFace::troopUnitDie);
    m_events.listen(Event::GroupSelected, [this](int32_t group) { showGroupSelected(group, true); });
    m_events.listen(Event::GroupCancelled, [this](int32_t group) { showGroupSelected(group, false); });
    m_events.listen(Event::GroupCooldownBegan, this, &BattleArmyFace::doGroupBeginCD);
}

BattleArmyFace::~BattleArmyFace() = default;

void BattleArmyFace::updateArmy(const BattleInfo& info)
{
    for (const BattleTroopInfo& troop : info.atkTroops) addTroopItem(troop);
    // Looks for the first button that is not used. If all are used, the index equals the size,
    // itemAt() gives null and nothing is clicked.
    const auto first = std::ranges::find(m_troopItems, false, [](const auto& item) { return item->isUsed(); });
    doTroopClick(static_cast<int>(first - m_troopItems.begin()));
    setAtkGroupDatas(info);
    updateSkillInfo(info);
    updateSuperWeaponInfo(info);
}

void BattleArmyFace::setHeight(const std::string& path, float y)
{
    if (Node* node = root().node(path)) node->setPositionY(y);
}

// ---- Troops

void BattleArmyFace::addTroopItem(const BattleTroopInfo& troop)
{
    addToTroopRow(BattleTroopItem::create(), troop, ConstantsModel::Instance()->getConstantInt("TROPP_NO_ARMY", 101));
}

void BattleArmyFace::addToTroopRow(BattleTroopItem* item, const BattleTroopInfo& troop, int32_t defaultIcon)
{
    if (!item) return;
    // The place is taken before the button joins the list, so the size is still its own index; the
    // first one stands at 0.
    item->setPosition(placeOf(m_troopItems.size()));
    m_troopItems.emplace_back(item);
    enlist(*item, troop, defaultIcon, "node_army_item");
}

void BattleArmyFace::enlist(BattleTroopItem& item, const BattleTroopInfo& troop, int32_t defaultIcon, const std::string& parent)
{
    item.setData(troop, defaultIcon);
    DisplayUtil::AddChild(root().node(parent), &item);
    // A second button for the same building is shown, but this entry, and with it the count of
    // living units, stays with the first.
    m_troops.try_emplace(troop.buildingId, Troop{&item, static_cast<int32_t>(troop.soldiers.size())});
    CliHeroSkillManager::Instance()->insertTroopItem(troop.buildingId, &item);
}

Vec2 BattleArmyFace::placeOf(size_t button)
{
    // Fills row by row: if a row held 4 buttons, button 5 would stand in column 1 of row 1, both
    // counted from 0.
    const size_t column = button % kButtonsInARow, row = button / kButtonsInARow;
    return Vec2(static_cast<float>(column), static_cast<float>(row)) * kButtonStep;
}

void BattleArmyFace::troopUnitDie(int64_t buildingId)
{
    // Each event takes one unit off and shows the new number, so 5 becomes 4. Buildings without an
    // entry are ignored.
    if (const auto it = m_troops.find(buildingId); it != m_troops.end()) it->second.item->updateArmyNum(--it->second.alive);
}

void BattleArmyFace::doTroopClick(int index) { clickUnlessSelected(itemAt(m_troopItems, index)); }
BattleTroopItem* BattleArmyFace::getFirstBattleTroopItem() const { return itemAt(m_troopItems, 0); }

// ---- Groups

float BattleArmyFace::groupsHeight(size_t troops) const { return 20 + std::max(rowsOf(troops), 1.0f) * kRowHeight; }

Node* BattleArmyFace::getGroupNode(int32_t group)
{
    // Group 0 is node_a, group 2 is node_c. Callers must expect null, for a number out of range as
    // well as for a group whose node is gone.
    return group >= 0 && group < BattleInfo::kGroupCount ? root().optional(engine::format("node_group.node_%c", 'a' + group)) : nullptr;
}

// Groups without members lose their button, and the others close up.
void BattleArmyFace::setAtkGroupDatas(const BattleInfo& info)
{
    // Needs the finished troop buttons. Up to one row gives 20 + 80 = 100, two rows give 180.
    setHeight("node_group", groupsHeight(m_troopItems.size()));
    std::vector<float> slots;
    size_t shown = 0;
    for (int32_t group = 0; group < BattleInfo::kGroupCount; ++group) {
        Node* node = getGroupNode(group);
        if (!node) continue;
        // The old place is noted before anything moves. As shown never runs ahead of the places
        // noted, slots[shown] below always exists.
        slots.push_back(node->position().x);
        // While groups are not open, every button goes, with members or without.
        if (!info.base.groupOpen || info.groups[static_cast<size_t>(group)].members.empty()) {
            node->removeFromParent();
            continue;
        }
        // With nodes at 0, 100 and 200 and the middle group empty, the last one takes slots[1] and
        // moves to 100.
        node->setPositionX(slots[shown++]);
        // The click just announces the choice. The frame is lit by showGroupSelected(), which
        // listens for the event, so a group selected by other means lights up too.
        PanelPart(*this, node).click("btn", [group] {
            ResponderManager::dispatch(Event::GroupSelected, group);
            AudioManager::playSound(BattleManager::Instance()->getGroupSelectAudio(), false);
        });
    }
}

void BattleArmyFace::showGroupSelected(int32_t group, bool selected)
{
    const PanelPart part(*this, getGroupNode(group));
    if (!part.node()) return;
    part.visible("img_selected", selected);
    BattleButton::showFrame(part, "btn", selected);
}

// The effect is one second long.
void BattleArmyFace::doGroupBeginCD(int32_t group)
{
    const float cooldown = BattleManager::Instance()->getBaseInfo()->getGroupOperationCd();
    // Played at speed 1 / cooldown, it lasts as long as the cooldown: 4 seconds give a speed of
    // 0.25. The test for above 0 also keeps the division valid.
    if (Node* node = getGroupNode(group); node && cooldown > 0)
        CSBAnimationUtil::playAniOnce("csd/effect/effect_cd.csb", DisplayUtil::GetChildByName(node, "node_effect_cd"), true, 1 / cooldown);
}

// ---- Skills and their points

float BattleArmyFace::pointsHeight(size_t skills) const { return skills == 0 ? 10 : 35 + rowsOf(skills) * kRowHeight; }

void BattleArmyFace::updateSkillInfo(const BattleInfo& info)
{
    for (const BattleSkillInfo& skill : info.skills) {
        auto* item = BattleSkillItem::create();
        if (!item) continue;
        // Counted by the buttons made so far, so one that could not be created leaves no gap.
        const Vec2 place = placeOf(m_skillItems.size());
        // The negated x makes the skills run the opposite way from the troop buttons.
        item->setPosition(-place.x, place.y);
        item->setData(skill);
        m_skillItems.emplace_back(item);
        DisplayUtil::AddChild(root().node("node_skill_item"), item);
    }
    // No skills give a height of 10, one row 35 + 80 = 115, two rows 195.
    setHeight("node_command", pointsHeight(m_skillItems.size()));
    // Held at the start until flyPoints() plays it when new points arrive.
    DisplayUtil::PauseNodeAnimation(root().node("node_command"), 0);
    m_points = info.skillCommand;
    showPoints();
    // Comes last because showWhetherAffordable() answers it by reading the skill buttons and
    // m_points, which must both be set.
    ResponderManager::dispatch(Event::BattleSkillsChanged);
}

BattleSkillItem* BattleArmyFace::getSkillItem(int32_t skillType) const
{
    const auto it = std::ranges::find_if(m_skillItems, [skillType](const auto& item) { return item->getSkillType() == skillType; });
    return it == m_skillItems.end() ? nullptr : it->get();
}

void BattleArmyFace::doSkillClick(int index) { clickUnlessSelected(itemAt(m_skillItems, index)); }
void BattleArmyFace::doSkillTypeClick(int32_t skillType) { clickUnlessSelected(getSkillItem(skillType)); }

// The two cheap helpers do not light the sign.
void BattleArmyFace::showWhetherAffordable()
{
    // With 6 points, a Mass skill for 4 and another skill for 8 leave the sign unlit. Without any
    // skills it stays unlit as well.
    const bool affordable = std::ranges::any_of(m_skillItems, [this](const auto& item) {
        return item->getSkillType() != SkillType::Mass && item->getSkillType() != SkillType::Strengthen && item->getCost() <= m_points;
    });
    root().visible("node_command.bg_point.fight_point", !affordable);
    root().visible("node_command.bg_point.fight_point_fire", affordable);
}

void BattleArmyFace::showPoints() { root().plain("node_command.txt_num", std::to_string(m_points)); }

void BattleArmyFace::doCommandChange(int32_t points, const std::string& buildingId)
{
    const int32_t before = std::exchange(m_points, points);
    // m_points already holds the new value, so the sign changes at once, even while the number
    // still waits for the flight.
    ResponderManager::dispatch(Event::BattleSkillsChanged);
    // From 10 to 14 the gain of 4 flies and the number follows on arrival. A loss, no change or a
    // flight that cannot start shows the number right away. The difference is taken in 64 bits,
    // since two 32-bit values can be too far apart for 32.
    if (points <= before || !flyPoints(saturated(int64_t{points} - before), buildingId)) showPoints();
}

// From the ruin to the counter, which changes when they arrive.
bool BattleArmyFace::flyPoints(int32_t gain, const std::string& buildingId)
{
    const FightActor* ruin = ActorManager::Instance()->getActor(buildingId);
    const Node* counter = root().node("node_command");
    // False tells the caller to show the number itself, as no flight will do it.
    if (!ruin || !counter) return false;
    // The actor's origin goes through world coordinates into those of this panel, to which the
    // effects are added.
    const Vec2 from = toNode(ruin->toWorld({}));
    CSBOnceAnimation* flight = CSBAnimationUtil::playAniOnce("csd/effect/battle_skill.csb", this, from, true, 1);
    if (!flight) return false;
    flight->runAction(engine::actions::moveTo(flight->m_duration, counter->position()));
    // showPoints() reads m_points on arrival, so when flights overlap each one ends on the latest
    // total, not on the one it set out with.
    flight->m_onEndCallback = [this] {
        DisplayUtil::PlayNodeAnimation(root().node("node_command"), false);
        showPoints();
    };
    // The "+4" at the ruin is an extra: without it the flight still updates the counter, so the
    // result stays true.
    if (const Node* pop = CSBAnimationUtil::playAniOnce("csd/effect/battle_point_pop.csb", this, from, true, 1))
        DisplayUtil::SetTextString(pop->children().front(), "txt_res_count", engine::format("+%d", gain));
    return true;
}

// ---- The super weapon

void BattleArmyFace::updateSuperWeaponInfo(const BattleInfo& info)
{
    const bool exists = info.getAtkSuperWeapon().isExist();
    root().visible("node_super_weapon", exists);
    auto* item = exists ? BattleSuperWeaponItem::create() : nullptr;
    // Without a weapon, or without a button for it, the point counter also keeps its place.
    if (!item) return;
    item->setData(info.getAtkSuperWeapon());
    DisplayUtil::AddChild(root().node("node_super_weapon"), item);
    CliHeroSkillManager::Instance()->initSuperWeaponItem(item);
    // Uses the skill buttons, so updateSkillInfo() must have run: one row gives 10 + 80 = 90.
    setHeight("node_super_weapon", 10 + rowsOf(m_skillItems.size()) * kRowHeight);
    Node* points = root().node("node_command");
    // The counter steps aside for the weapon, to the x of a marker node in the layout; if either
    // node is missing it stays where it is.
    if (const Node* beside = root().node("node_pos_command"); beside && points) points->setPositionX(beside->position().x);
}

} // namespace varn
