// Starts the real game off-screen against the real local server and steps its frames by hand. One process
// holds one game, so every such test runs in a process of its own. It fails when a screen asked for a node, a text or
// a picture in vain; a test that is about that takes them with gaps.take(). Likewise when it sent what the server has no
// function for.
#pragma once

#include "engine/base/Clock.h"
#include "host/visit/LocalGame.h"

#include <gtest/gtest.h>

namespace test {

class GameTest : public testing::Test, protected visit::LocalGame {
protected:
    explicit GameTest(server::Options options = {}) : LocalGame(std::move(options)) {}
    void TearDown() override;
};

} // namespace test
