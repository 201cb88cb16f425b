/*
 * Shows and stops the effects of one actor in battle: layouts, changes to the look of its body,
 * and sounds. Layouts take their place from two anchor nodes, which have to be added before
 * initEffectNode places them by the tables and prepares nodes in advance. Nodes that hang on the
 * actor are kept by row in m_effectNodes; those lent to the screen are kept in m_followers and
 * moved along by processEffectNode. Triggers, the shield and the counter hit all go through
 * playAniByCfgId, which chooses the way of playing by the type of the row. At the end release lets
 * go of both kinds.
 */
#include "game/battleview/actor/ActorEffects.h"

#include "game/animation/ActorAnimation.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/ActorCsbUtil.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/control/FightModuleInterface.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/battleview/effect/EffectLayout.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfConstants.h"
#include "game/config/ConfHeroSkill.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundNames.h"
#include "game/core/base/StringUtil.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

using engine::Node;

namespace {

// The first id without a row ends the list: if 9 has no row, the ids 5, 9, 7 play only 5. prepare
// and longestOf skip such an id and go on.
template <class Play>
void forEachRow(ActorEffects::Ids ids, Play play)
{
    for (const int32_t id : ids) {
        const auto* row = rowOf<ConfResCsb>(id);
        if (!row) return;
        play(*row);
    }
}

// False as well when the building or its type has no row.
bool isTower(int32_t buildingSn)
{
    const auto* building = rowOf<ConfBuilding>(buildingSn);
    const auto* kind = building ? rowOf<ConfBuildingType>(building->buildingType1) : nullptr;
    return kind && kind->aiTypeDef == AiType::Tower;
}

// In milliseconds; below 0 when none of them has a row.
int32_t longestOf(const std::vector<int32_t>& ids)
{
    // A row with a negative duration counts as 0, so -1 can only mean that no row was found.
    int32_t longest = -1;
    for (const int32_t id : ids)
        if (const auto* row = rowOf<ConfResCsb>(id)) longest = std::max({longest, row->duration, 0});
    return longest;
}

// Made from the sn alone, so that playAniDisableEffect can build the same key again and cancel the
// timer.
engine::TimerKey lastingTimer(int32_t effectSn) { return "lasting effect " + std::to_string(effectSn); }

std::string constantOfRow(int32_t sn)
{
    const auto* row = rowOf<ConfConstants>(sn);
    return row ? row->value : std::string();
}

} // namespace

// ---- Anchors

void ActorEffects::addBottomAnchor() { m_actor.addChild(m_pEffectBottom = Node::create()); }
// Both anchors must exist before anything else here runs, since placeAnchors and setVisible use
// them without asking.
void ActorEffects::addTopAnchor() { m_actor.addChild(m_pEffectTop = Node::create()); }

// Serves ConfBuilding and ConfActor alike, which name these columns the same. Scales are in
// percent: 150 becomes 1.5.
template <class Row>
void ActorEffects::placeAnchors(const Row& row)
{
    const auto pair = [](int32_t x, int32_t y) { return engine::Vec2(static_cast<float>(x), static_cast<float>(y)); };
    const auto place = [](Node& anchor, const engine::Vec2& position, const engine::Vec2& percent) {
        anchor.setPosition(position);
        anchor.setScale(percent.x / 100, percent.y / 100);
    };
    place(*m_pEffectTop, pair(row.effectX, row.effectY), pair(row.effectSX, row.effectSY));
    place(*m_pEffectBottom, pair(row.effect1X, row.effect1Y), pair(row.effect1SX, row.effect1SY));
    m_actor.overlays().setBuffOffset(pair(row.buffX, row.buffY));
}

void ActorEffects::initEffectNode()
{
    const int32_t type = m_actor.getType(), sn = m_actor.getSn();
    const bool moves = isTroopType(type) || isPhantomType(type);
    // Only troops, phantoms, buildings and mines of the tower kind get effects prepared; for all
    // others the anchors stay as created.
    if (!moves && type != UnitType::Building && !(type == UnitType::Mine && isTower(sn))) return;

    // Reset first, so that an actor without a row does not keep an earlier offset.
    m_actor.overlays().setBuffOffset({});
    if (const auto* building = type == UnitType::Building ? rowOf<ConfBuilding>(sn) : nullptr) placeAnchors(*building);
    if (const auto* unit = moves ? rowOf<ConfActor>(sn) : nullptr) {
        placeAnchors(*unit);
        if (const auto* kind = rowOf<ConfActorType>(unit->category)) {
            m_effectScale = kind->speedEffScale;
            // A type of 0 or less leaves the bar as it is.
            if (kind->bloodBarType > 0) m_actor.overlays().setHpBarKind(kind->bloodBarType);
        }
    }
    // Whatever does not move is looked up as a building, a tower among the mines included.
    prepare(ActorCsbUtil::GetCsbList(moves ? ActorCsbUtil::Owner::Actor : ActorCsbUtil::Owner::Building, sn, m_actor.getSkinSn()));
}

// Null for any other location; callers then show nothing.
Node* ActorEffects::anchorOf(const ConfResCsb& row) const
{
    return row.location == ResCsbLocation::Bottom ? m_pEffectBottom : row.location == ResCsbLocation::Top ? m_pEffectTop : nullptr;
}

void ActorEffects::setVisible(bool visible)
{
    // Kept because setAttMulCount has to know it when it shows its node later.
    m_visible = visible;
    m_pEffectBottom->setVisible(visible);
    m_pEffectTop->setVisible(visible);
    // This node hangs on the actor itself, so hiding the anchors does not hide it. It is not shown
    // again here, but by the next setAttMulCount.
    if (m_pAttMulNode && !visible) m_pAttMulNode->setVisible(false);
}

// Both containers are emptied before their nodes are removed, so nothing that runs during the
// removal finds them there. Followers that play once are forgotten too and no longer move with the
// actor.
void ActorEffects::release()
{
    // What plays once ends by itself.
    for (const Follower& follower : std::exchange(m_followers, {}))
        if (follower.node && follower.row->isLoop) follower.node->removeFromParent();
    // Before the actor is cleaned up, so that they keep their timelines.
    for (const auto& [sn, node] : std::exchange(m_effectNodes, {}))
        if (node && (node->parent() == &m_actor || node->parent() == m_pEffectBottom || node->parent() == m_pEffectTop))
            node->removeFromParent(false);
    // The pool is told last, when the nodes have already left the actor.
    if (BattleEffectPoolManager* pool = BattleEffectPoolManager::Instance()) pool->removeEffectNode(&m_actor);
}

// ---- Nodes

void ActorEffects::prepare(Ids ids)
{
    // AttMul rows are only remembered, and their node is made at the first count above 0. Rows
    // with a parent are left out too, because their nodes belong to the screen and are lent when
    // they play.
    for (const int32_t id : ids) {
        const auto* row = rowOf<ConfResCsb>(id);
        if (row && row->type == ResCsbType::AttMul) m_attMulRow = row;
        else if (row && !row->parent) getEffectNodeInSelf(*row);
    }
}

Node* ActorEffects::getEffectNode(const ConfResCsb& row) { return row.parent ? getEffectNodeInBattle(row) : getEffectNodeInSelf(row); }

// One node for each row: a second call gives back the first node, so playing again restarts it
// instead of adding another.
Node* ActorEffects::getEffectNodeInSelf(const ConfResCsb& row)
{
    constexpr int kAttMulZ = 11000;
    if (const auto known = m_effectNodes.find(row.sn); known != m_effectNodes.end()) return known->second;
    BattleEffectPoolManager* pool = BattleEffectPoolManager::Instance();
    Node* parent = row.type == ResCsbType::AttMul ? &m_actor : anchorOf(row);
    // Without a pool or a place to hang it the result is null and nothing is remembered, so a
    // later call tries again.
    Node* node = pool && parent ? pool->getEffectNode(row.sn, &m_actor) : nullptr;
    if (!node) return nullptr;
    // Hidden until it is played, since prepare fetches nodes long before they are needed.
    node->setVisible(false);
    parent->addChild(node, row.type == ResCsbType::AttMul ? kAttMulZ : 0);
    m_effectNodes[row.sn] = node;
    return node;
}

// The node hangs outside the actor, so it gets the anchor's world position and scale at the start
// and has to be recorded to follow afterwards.
Node* ActorEffects::getEffectNodeInBattle(const ConfResCsb& row)
{
    const Node* anchor = anchorOf(row);
    if (!anchor) return nullptr;
    // One that loops is there once, however often it is asked for.
    for (const Follower& follower : m_followers)
        if (row.isLoop && follower.row == &row && follower.node && follower.node->parent()) return follower.node;
    Node* node = EffectLayout::lendToScreen(row, anchor->toWorld({}), anchor->scaleX(), anchor->scaleY());
    if (node) m_followers.push_back({node, &row});
    return node;
}

void ActorEffects::processEffectNode()
{
    // Must come first: the loop below uses node and parent unchecked. The anchor needs no check,
    // because only rows that have one were recorded.
    std::erase_if(m_followers, [](const Follower& follower) { return !follower.node || !follower.node->parent(); });
    // Goes by way of world coordinates, as the anchor and the node's parent are in different
    // branches of the tree.
    for (const Follower& follower : m_followers)
        follower.node->setPosition(follower.node->parent()->toNode(anchorOf(*follower.row)->toWorld({})));
}

// ---- Playing

void ActorEffects::playAniByCfgId(Ids ids)
{
    // Three ways: a layout gets a node, an InMap row goes to the battle screen, and the rest
    // change the actor itself.
    forEachRow(ids, [this](const ConfResCsb& row) {
        if (row.type == ResCsbType::Layout) playAniByCsb(row);
        else if (row.type == ResCsbType::InMap) playAniInMap(row);
        else playAniByType(row);
    });
}

// Also collects the layout nodes played, adding to what shown already holds. InMap rows do not
// reach the screen this way, as playAniByType does nothing for them.
void ActorEffects::playAniByCfgId(Ids ids, std::vector<Node*>& shown)
{
    forEachRow(ids, [&](const ConfResCsb& row) {
        if (row.type != ResCsbType::Layout) playAniByType(row);
        else if (Node* node = playAniByCsb(row)) shown.push_back(node);
    });
}

void ActorEffects::stopAniByCfgId(Ids ids)
{
    forEachRow(ids, [this](const ConfResCsb& row) {
        if (row.type != ResCsbType::Layout) return;
        // Looks the node up instead of calling getEffectNode, which would create one just to stop
        // it.
        if (const auto own = m_effectNodes.find(row.sn); own != m_effectNodes.end() && own->second) EffectLayout::stop(*own->second);
        for (const Follower& follower : m_followers)
            if (follower.row == &row && row.isLoop && follower.node) EffectLayout::stop(*follower.node);
    });
}

// Null when the row has no anchor or no node could be had; nothing plays then.
Node* ActorEffects::playAniByCsb(const ConfResCsb& row)
{
    Node* node = getEffectNode(row);
    if (node) EffectLayout::playForDuration(*node, row, row.parent != 0);
    return node;
}

void ActorEffects::playAniInMap(const ConfResCsb& row)
{
    // Without a battle screen the effect is dropped, not kept for later.
    if (FightModuleInterface* screen = BattleManager::Instance()->getBattleModule()) screen->addBattleAniPlay(&m_actor, &row);
}

void ActorEffects::playAniByType(const ConfResCsb& row)
{
    constexpr float kDark = 50, kPlain = 255;
    BodyLook& look = m_actor.look();
    switch (row.type) {
    case ResCsbType::InvisibleStart:
    case ResCsbType::InvisibleLoop:
    case ResCsbType::InvisibleEnd: return playInvisibility(row.type);
    case ResCsbType::InvincibleStart: return look.fade(BodyLook::Invincibility, kDark, 1);
    case ResCsbType::InvincibleLoop: return look.pulse(BodyLook::Invincibility, kDark, 1.5f);
    case ResCsbType::InvincibleEnd: return look.fade(BodyLook::Invincibility, kPlain, 3);
    case ResCsbType::DisableDirection: return m_actor.setDirectionEnabled(false);
    case ResCsbType::EnableDirection: return m_actor.setDirectionEnabled(true);
    // Types without a change of look end here, AttMul among them, whose node is shown by
    // setAttMulCount.
    default: return;
    }
}

// The player sees his own units faintly, and those of the other side not at all.
void ActorEffects::playInvisibility(int32_t type)
{
    constexpr float kFaint = 125, kFull = 255;
    const bool ends = type == ResCsbType::InvisibleEnd;
    BodyLook& look = m_actor.look();
    // For a foe the change comes at once, without a fade, and the effect nodes go with the body,
    // since they would give away its place.
    if (m_actor.isFoe()) {
        look.set(BodyLook::Opacity, ends ? kFull : 0);
        return m_actor.setEffectNodesVisible(ends);
    }
    // The start sets full opacity and then fades to faint. The loop goes straight to faint, so it
    // also suits an actor whose start was not played. The end fades up from whatever is there.
    if (!ends) look.set(BodyLook::Opacity, type == ResCsbType::InvisibleStart ? kFull : kFaint);
    if (type != ResCsbType::InvisibleLoop) look.fade(BodyLook::Opacity, ends ? kFull : kFaint, 1);
}

// ---- Triggers

void ActorEffects::play(Ids bottom, Ids top, int32_t sound)
{
    // The two lists are independent: an id without a row cuts short its own list only, and the
    // sound is played in any case.
    playAniByCfgId(bottom);
    playAniByCfgId(top);
    AudioManager::playBattleSound(soundOfFile(sound), false, false);
}

void ActorEffects::playAniTrigger(Ids triggers)
{
    for (const int32_t sn : triggers)
        if (const auto* row = rowOf<ConfTrigger>(sn)) play(row->aniBottom, row->aniTop, row->audio);
}

// Plays the onset alone. No lasting part is scheduled, so there is nothing to stop later.
void ActorEffects::playAniFailEffect(Ids effects)
{
    for (const int32_t sn : effects)
        if (const auto* row = rowOf<ConfTriggerEffect>(sn)) play(row->aniOnBottom, row->aniOnTop, row->audioOn);
}

// What lasts begins when the onset has played.
void ActorEffects::playAniSuccEffect(Ids effects)
{
    constexpr float kShortestOnset = 0.1f;
    for (const int32_t sn : effects) {
        const auto* row = rowOf<ConfTriggerEffect>(sn);
        if (!row) continue;
        play(row->aniOnBottom, row->aniOnTop, row->audioOn);
        // May run much later, so it takes the pointer to the row by value and not the loop's
        // variable by reference.
        const auto lasting = [this, row](float) { play(row->aniDurationBottom, row->aniDurationTop, row->audioDuration); };
        const int32_t onset = std::max(longestOf(row->aniOnBottom), longestOf(row->aniOnTop));
        // Without an onset the lasting part begins at once. Otherwise the longer of the two lists
        // decides: 1500 milliseconds give 1.5 seconds, while 40 are raised to 0.1.
        if (onset < 0) lasting(0);
        else m_actor.scheduleOnce(lasting, std::max(static_cast<float>(onset) / 1000, kShortestOnset), lastingTimer(sn));
    }
}

void ActorEffects::playAniDisableEffect(Ids effects)
{
    for (const int32_t sn : effects) {
        const auto* row = rowOf<ConfTriggerEffect>(sn);
        if (!row) continue;
        // An effect may end during its onset. If the timer stayed, the lasting part would begin
        // after this and nothing would stop it.
        m_actor.unschedule(lastingTimer(sn));
        stopAniByCfgId(row->aniDurationBottom);
        stopAniByCfgId(row->aniDurationTop);
        play(row->aniOffBottom, row->aniOffTop, row->audioOff);
    }
}

void ActorEffects::updateShield(bool on)
{
    // Nearly every report says "off".
    if (!on && m_effectNodes.empty() && m_followers.empty()) return;
    // An array of one, because playing and stopping take lists.
    const int32_t shield[] = {ConstantsModel::Instance()->getConstantInt("TRIGGER_SHIELD_ANI_CSB_SN", 88)};
    if (on) playAniByCfgId(shield);
    else stopAniByCfgId(shield);
}

void ActorEffects::setAttMulCount(int32_t count)
{
    constexpr float kBelowBar = 20, kSeconds = 5;
    m_attMulCount = count;
    // The node is fetched only for a count above 0. A count of 0 goes on with the node of an
    // earlier call, if there is one, to hide it.
    if (m_attMulRow && count > 0) m_pAttMulNode = getEffectNodeInSelf(*m_attMulRow);
    Node* node = m_pAttMulNode;
    if (!node) return;
    // A new count must not bring the node back while the effects are hidden.
    node->setVisible(count > 0 && m_visible);
    // Set on each call, as the height of the bar may have changed: 120 puts the node at 100.
    node->setPositionY(m_actor.getHPBarHeight() - kBelowBar);
    DisplayUtil::SetTextString(node, "num", std::to_string(count));
    EffectLayout::endAfter(*node, kSeconds);
}

void ActorEffects::playActionHurtByCounter()
{
    constexpr int32_t kEffectRow = 337, kIntervalRow = 338;
    const int32_t effect[] = {StringUtil::ParseInt(constantOfRow(kEffectRow))};
    const float interval = StringUtil::ParseFloat(constantOfRow(kIntervalRow), 0.8f);
    // With an interval of 0.8 a timer at 0.5 shows nothing and one at 0.8 does. A refused hit
    // leaves the timer alone, so rapid hits do not put the effect off for ever. An effect of 0 or
    // less, or a negative interval, turns it off.
    if (effect[0] <= 0 || interval < 0 || m_counterTimer < interval) return;
    m_counterTimer = 0;
    playAniByCfgId(effect);
}

void ActorEffects::playHeroSkillEffect(int32_t skillSn)
{
    const auto* skill = rowOf<ConfHeroSkill>(skillSn);
    const auto* signRow = skill ? rowOf<ConfResCsb>(skill->skillEffect) : nullptr;
    const auto* baseRow = skill ? rowOf<ConfResCsb>(skill->skillEffectBase) : nullptr;
    // Sign and base belong together. Rows and nodes of both are checked before anything is
    // stopped, so a skill that cannot be shown leaves the earlier one playing.
    if (!signRow || !baseRow) return;
    Node* sign = getEffectNode(*signRow);
    Node* base = getEffectNode(*baseRow);
    if (!sign || !base) return;

    // Has to happen before the new ones play: the nodes are shared by row, so stopping afterwards
    // could end the effect just begun.
    for (const int32_t earlier : CliHeroSkillManager::getHeroSkillEffIds())
        if (const auto own = m_effectNodes.find(earlier); own != m_effectNodes.end() && own->second) EffectLayout::stop(*own->second);
    DisplayUtil::SetImg(sign, "node_icon.icon", skill->skillIcon);
    // The table has milliseconds: 3500 becomes 3.5. The skill's duration is used here, not that of
    // the effect rows.
    const float seconds = static_cast<float>(skill->duration) / 1000;
    EffectLayout::playFor(*sign, *signRow, seconds, signRow->parent != 0);
    EffectLayout::playFor(*base, *baseRow, seconds, baseRow->parent != 0);
}

} // namespace varn
