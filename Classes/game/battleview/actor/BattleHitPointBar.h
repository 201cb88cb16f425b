// The bar over a unit that was hit. Its colour tells how much is left, its kind chooses the pictures.
#pragma once

#include "engine/node/Node.h"

#include <string>

namespace engine {
class LoadingBar;
}

namespace varn {

class BattleHitPointBar : public engine::Node {
public:
    ENGINE_CREATE(BattleHitPointBar)
    using Node::init;
    bool init(int kind);

    void setPercent(int percent);
    int getPercent() const { return m_percent; }
    std::string getBarFile() const;

private:
    engine::LoadingBar* m_bar = nullptr; // a child
    int m_kind = 1;
    int m_percent = 100;
};

} // namespace varn
