// A player who finds his way back to his city from wherever he is, knowing only the buttons that lead back.
#pragma once

#include "game/config/ModuleId.h"
#include "game/net/requests/CommonCSHelper.h"
#include "tests/support/CityTest.h"

#include <set>

namespace test {

// For longer runs, and other ones.
inline int fromEnvironment(const char* name, int otherwise)
{
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

class WayHome : public CityTest {
protected:
    WayHome() : CityTest(grownBase()) {}

    // Home is where the build menu opens and the server is there.
    testing::AssertionResult goHome()
    {
        constexpr int kTries = 150;
        for (int tries = 0; tries < kTries; ++tries) {
            if (engine::Node* way = wayBack(tries)) tapAt(Eyes::middleOf(way));
            else if (find("Do you already have an account?")) visitor.logInAs("anna", "secret");
            else if (varn::City::shown() && server.clients() == 0) varn::CommonCSHelper::CSPing(); // and finds the line dead
            else if (opensBuildMenu()) return testing::AssertionSuccess();
            else tapAt({20, 320}); // beside what is open
            step(4, 0.5);
        }
        snapshot("lost");
        return testing::AssertionFailure() << "He is lost among: " << screen();
    }

    // Mostly the uppermost; in case that one is covered, now and then another.
    static engine::Node* wayBack(int tries = 0)
    {
        static const std::set<std::string> words{"Start", "Home", "Return", "Leave", "Retreat", "Confirm", "Cancel", "OK"};
        static const std::set<std::string> names{"btn_close", "btn_back", "btn_home", "btn_world", "btn_cancel"};
        std::vector<engine::Node*> ways = shown();
        std::erase_if(ways, [](engine::Node* node) {
            const bool inSight = engine::Rect(0, 0, 1136, 640).contains(Eyes::middleOf(node));
            return !inSight || (!names.contains(node->name()) && !words.contains(wordsOf(node)));
        });
        if (ways.empty() || tries % 5 == 4) return nullptr;
        return ways[ways.size() - 1 - static_cast<size_t>(tries % 5 == 3 ? tries / 5 : 0) % ways.size()];
    }

private:
    bool opensBuildMenu()
    {
        engine::Node* build = find("Build", module(varn::ModuleId::MainFace));
        if (!build || !varn::City::shown()) return false;
        tapAt(Eyes::middleOf(build));
        const bool opened = waitFor([] { return find("Economy"); }, 2);
        if (opened) tapAt({568, 500});
        return opened;
    }
};

} // namespace test
