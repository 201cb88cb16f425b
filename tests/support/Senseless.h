// A finger that taps and drags without sense: mostly on something that can be touched, so that buttons are met often.
#pragma once

#include "engine/node/Node.h"
#include "host/visit/LocalGame.h"

#include <functional>
#include <random>

namespace test {

class Senseless {
public:
    Senseless(visit::LocalGame& game, unsigned seed) : random(seed), m_game(game) {}

    int pick(size_t count) { return static_cast<int>(random() % count); }
    engine::Vec2 anywhere() { return {static_cast<float>(pick(1136)), static_cast<float>(pick(640))}; }
    // Mostly below that node, if there is one.
    engine::Vec2 somewhere(const engine::Node* within);
    // A tap or a drag, now and then with a second finger or cancelled; what takes text gets some. Answers where it came down.
    engine::Vec2 touch(const engine::Node* within, const std::function<void()>& whileDragging = {});

    std::mt19937 random;

private:
    visit::LocalGame& m_game;
};

} // namespace test
