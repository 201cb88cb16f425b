// A player in her city, with a look at what the server holds of her.
#pragma once

#include "engine/base/Clock.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "server/Reply.h"
#include "tests/support/CityTest.h"

namespace test {

class PlayerTest : public CityTest {
protected:
    using CityTest::CityTest;

    server::saved::Player& anna() { return *server.world().players.find(human().id()); }
    static int32_t held(int32_t sn) { return varn::ItemModel::Instance()->getItemNumBySnId(sn, false); }
    void tapIn(varn::ModuleType panel, const std::string& what)
    {
        ASSERT_TRUE(waitFor([&] { return module(panel) && find(what, module(panel)); })) << what << " is not among: " << screen();
        tap(find(what, module(panel)));
    }
    void pauseFor(double seconds)
    {
        putAway(seconds);
        step(2, 1.1);
    }
};

} // namespace test
