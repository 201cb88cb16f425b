// Anna with a base that is high enough for both arenas, and with a clock that can be put forward. The day begins at
// 22:13; the arenas close from midnight to 1:00.
#pragma once

#include "game/config/ModuleId.h"
#include "game/model/RewardModel.h"
#include "server/Calendar.h"
#include "tests/support/CityTest.h"

#include <tasks.pb.h>

namespace test {

inline int32_t progressOf(int32_t quest) { return varn::RewardModel::Instance()->getLivenessQuests().at(quest)->currentamount(); }

class ArenaTest : public CityTest {
protected:
    ArenaTest() : CityTest(base()) {}

    static Base base()
    {
        Base base;
        base.human = "level: 20 diamond: 100 gold: 2000 oil: 1000 steel: 0";
        base.add(1, 7, 26, 17).add(2, 5, 48, 6, "place: 1" + Base::soldiers(1003, 12));
        return base;
    }

    server::saved::Player& held() { return *server.world().players.find(human().id()); }
    void tapIn(varn::ModuleType panel, const std::string& what) { tap(find(what, module(panel))); }
    void tapTwice(engine::Node* node)
    {
        ASSERT_TRUE(node) << screen();
        const Vec2 point = Eyes::middleOf(node);
        tapAt(point);
        tapAt(point);
        sync();
    }
    // Long enough for notices to go and for a button to count again.
    void rest() { step(2, 2); }
    static std::string words(varn::ModuleType panel, const std::string& node)
    {
        engine::Node* found = module(panel) ? find(node, module(panel)) : nullptr;
        return found ? wordsOf(found) : "(not shown)";
    }

    void pauseFor(int64_t milliseconds)
    {
        putAway(static_cast<double>(milliseconds) / 1000);
        sync();
    }
    // Until the next time that the server's clock shows this; seconds before it may be negative.
    void pauseUntil(int hour, int seconds = 0)
    {
        const int64_t wanted = hour * server::kHour + seconds * server::kSecond;
        pauseFor(((wanted - engine::now()) % server::kDay + server::kDay) % server::kDay);
    }
};

} // namespace test
