// Keeps the nodes of the layouts of ConfResCsb between their uses, so that a battle does not build the same again and
// again. A node is lent to an actor until that is removed, or to the battle as a whole until that is removed.
#pragma once

#include "engine/node/Node.h"
#include "game/core/base/Singleton.h"

#include <deque>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

class BattleEffectPoolManager : public Singleton<BattleEffectPoolManager> {
public:
    // When the tables are loaded.
    void init();

    // Without a parent and at its own size; null for a row that has no layout. A null owner is the battle. When the pool
    // is full, an actor gets a node that is not kept.
    engine::Node* getEffectNode(int32_t id, engine::Node* owner);
    void removeEffectNode(engine::Node* owner);
    // Only what its owner no longer shows.
    void takeBackEnded(const engine::Node* owner);
    // Takes back all that is lent. Not while actors still show it: when a battle is removed or starts.
    void cleanEffectData();

    // Drops free nodes until no more than so many exist, those of the least used effects first.
    void releaseEffectNode(int32_t size);
    void resetPoolSize(int32_t size);
    int32_t getCurSize() const { return m_curSize; }
    int32_t getMaxSize() const { return m_maxSize; }

private:
    struct Effect {
        std::string file;
        unsigned useCount = 0;
        std::deque<engine::RefPtr<engine::Node>> free;
    };
    using Lent = std::map<int32_t, std::vector<engine::RefPtr<engine::Node>>>;

    void takeBack(Lent& lent);

    std::map<int32_t, Effect> m_effects;
    std::unordered_map<const engine::Node*, Lent> m_usedNodes;
    int32_t m_curSize = 0; // free and lent
    int32_t m_maxSize = 0;
};

} // namespace varn
