/*
 * Lends layout nodes by effect id and takes them back by owner. init fills the table that
 * getEffectNode looks ids up in, so nothing is lent before it has run. A node goes from the free
 * deque of its effect to its owner's list in m_usedNodes, and comes back through takeBack, which
 * the three ways of returning share. m_curSize counts the pooled nodes in both places: building
 * one raises it and releaseEffectNode lowers it, while lending and returning leave it alone.
 */
#include "game/battleview/effect/BattleEffectPoolManager.h"

#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/battleview/effect/EffectLayout.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ConstantsModel.h"
#include "game/core/app/Managers.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

using engine::Node;

MANAGER(BattleEffectPoolManager)

void BattleEffectPoolManager::init()
{
    // Rows of other types get no entry, which is why getEffectNode answers null for them.
    for (const auto& [sn, row] : ConfResCsb::m_rows)
        if (row.type == ResCsbType::Layout || row.type == ResCsbType::AttMul) m_effects[sn].file = EffectLayout::fileOf(row.aniName);
    if (ConstantsModel* constants = ConstantsModel::Instance()) m_maxSize = constants->getConstantInt("EFFECT_POOL_MAX_SIZE", 2000);
}

Node* BattleEffectPoolManager::getEffectNode(int32_t id, Node* owner)
{
    const auto known = m_effects.find(id);
    if (known == m_effects.end()) return nullptr;
    Effect& effect = known->second;
    // Counted even when the node is not kept; releaseEffectNode sorts by this number.
    ++effect.useCount;

    engine::RefPtr<Node> node;
    if (effect.free.empty()) {
        node = DisplayUtil::CsbnodeByName(effect.file);
        // A null owner passes the limit, so m_curSize can rise above m_maxSize. With 2000 of 2000
        // counted, an actor's new node is neither counted nor listed, and so it never enters the
        // pool.
        if (!node || (owner && m_curSize >= m_maxSize)) return node;
        ++m_curSize;
    } else {
        node = std::move(effect.free.back());
        effect.free.pop_back();
        // Without clean-up, so that it keeps its timeline.
        node->removeFromParent(false);
        // The last user may have left the node playing, hidden, moved or scaled.
        EffectLayout::stop(*node);
        node->setVisible(true);
        node->setPosition({});
        node->setScale(1);
    }
    m_usedNodes[owner][id].push_back(node);
    return node;
}

void BattleEffectPoolManager::takeBack(Lent& lent)
{
    for (auto& [id, nodes] : lent) {
        auto& free = m_effects[id].free;
        // Returned nodes go in at the front and getEffectNode takes from the back, so those that
        // have been free longest are lent first.
        free.insert(free.begin(), nodes.begin(), nodes.end());
    }
}

void BattleEffectPoolManager::removeEffectNode(Node* owner)
{
    // Taking the entry out also drops the owner's address as a key; an owner without loans gives
    // an empty handle.
    if (auto entry = m_usedNodes.extract(owner)) takeBack(entry.mapped());
}

void BattleEffectPoolManager::takeBackEnded(const Node* owner)
{
    const auto entry = m_usedNodes.find(owner);
    if (entry == m_usedNodes.end()) return;
    Lent ended;
    for (auto& [id, nodes] : entry->second) {
        // Nodes that still have a parent move to the front: of A shown, B gone and C shown comes
        // A, C, B, and only B is taken back.
        const auto first = std::stable_partition(nodes.begin(), nodes.end(), [](const Node* node) { return node->parent(); });
        if (first == nodes.end()) continue;
        ended[id].assign(first, nodes.end());
        nodes.erase(first, nodes.end());
    }
    takeBack(ended);
}

void BattleEffectPoolManager::cleanEffectData()
{
    for (auto& [owner, lent] : m_usedNodes) takeBack(lent);
    m_usedNodes.clear();
}

void BattleEffectPoolManager::releaseEffectNode(int32_t size)
{
    std::vector<Effect*> effects;
    for (auto& [id, effect] : m_effects) effects.push_back(&effect);
    std::ranges::stable_sort(effects, {}, &Effect::useCount);
    for (Effect* effect : effects) {
        // Tested between effects, whose free nodes go all together: from 120 down to 100, a first
        // effect with 50 free leaves 70. Lent nodes stay, so the count may remain above the size.
        if (m_curSize <= size) return;
        m_curSize -= static_cast<int32_t>(effect->free.size());
        effect->free.clear();
    }
}

void BattleEffectPoolManager::resetPoolSize(int32_t size)
{
    releaseEffectNode(size);
    m_maxSize = size;
}

static const auto binding =
    engine::ScriptClass<BattleEffectPoolManager>("varnmamager", "varn.BattleEffectPoolManager")
        .constructor<>()
        .fn<&BattleEffectPoolManager::Instance>("Instance")
        .fn<&BattleEffectPoolManager::init>("init")
        .fn<&BattleEffectPoolManager::getEffectNode>("getEffectNode")
        .fn<&BattleEffectPoolManager::releaseEffectNode>("releaseEffectNode")
        .fn<&BattleEffectPoolManager::cleanEffectData>("cleanEffectData")
        .fn<&BattleEffectPoolManager::resetPoolSize>("resetPoolSize")
        .fn<&BattleEffectPoolManager::getCurSize>("getCurSize")
        .fn<&BattleEffectPoolManager::getMaxSize>("getMaxSize");

} // namespace varn
