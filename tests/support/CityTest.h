// A player who stands in her city, and her finger on its map. Cells are the city's own: the server's plus (0, 24).
//
//     class MyTest : public test::CityTest {};                                        // a new player
//     class MyTest : public test::CityTest { MyTest() : CityTest(test::grownBase()) {} };
#pragma once

#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/City.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "tests/support/Bases.h"
#include "tests/support/ShownState.h"
#include "tests/support/Visitor.h"

#include <google/protobuf/text_format.h>

namespace varn::msg {
class DHuman;
} // namespace varn::msg

namespace test {

class CityTest : public Visitor {
protected:
    using Vec2 = engine::Vec2;

    CityTest() = default;
    explicit CityTest(const Base& base) : Visitor({.folder = base.saved()}), m_isNew(false) {}
    // A test that wants another window overrides it and calls enter() itself.
    void SetUp() override { enter(); }
    void enter(const engine::Size& window = {});
    // The line is cut, and she comes back.
    void logInAgain();
    // The game is ended and launched again: it knows no more than what it has saved and what the server tells.
    void startAnew();
    // Until the camera rests.
    void awaitCity();
    // Until the server has answered all that was sent.
    void sync();

    // ---- Looking
    static varn::City& city() { return *varn::City::shown(); }
    static varn::MainCityModel& model() { return *varn::MainCityModel::Instance(); }
    static const varn::msg::DHuman& human() { return varn::PlayerModel::Instance()->getHuman(); }
    template <class Unit = varn::BuildingUnit>
    static Unit* unitOf(int32_t type)
    {
        return dynamic_cast<Unit*>(city().getBuildingByType(type));
    }
    template <class Unit = varn::BuildingUnit>
    static Unit* unitById(int64_t id)
    {
        return dynamic_cast<Unit*>(city().getBuildingUnitByID(id));
    }
    static varn::BuildingUnit* selected() { return model().getCurrentSelectBuilding(); }
    static varn::BuildingUnit* pending() { return city().getBuildingUnitByID(varn::BuildingUnit::kNewId); }
    // A line for each building: id, row and cell.
    static std::string plan();
    // Every record has its unit at its cell, and the grid shows their footprints and nothing else.
    static testing::AssertionResult isInOrder();
    // That, and the game shows her own state as it would after a new start. So do these panels, when she opens them.
    void expectServerAgrees(const std::vector<varn::ModuleType>& panels = {}, int64_t secondsOnTheWay = 1);

    // ---- Doing
    // Brings it to the middle of the screen, and answers a point there that hits it.
    Vec2 lookAt(const varn::MapUnit* unit);
    void tapUnit(const varn::MapUnit* unit) { tapAt(lookAt(unit)); }
    // With a tap, unless it is selected; a bubble that is in the way is collected first.
    void select(varn::BuildingUnit* unit);
    // Selects the first of that type, and taps a button of its row when that has come up.
    void useBuilding(int32_t type, const std::string& button);
    void tapGround();
    // Two taps on one spot, whatever lies there at the second.
    void doubleTap(engine::Node* node);
    // Until its corner is on that cell. With `hold` the finger stays down, until lift().
    void dragTo(varn::BuildingUnit* unit, const Vec2& cell, bool hold = false);
    void lift();
    // As the build menu does it, by the row of ConfShopItem; answers the unit that waits to be placed.
    varn::BuildingUnit* order(int32_t shopItem);
    void confirm();

    // The server says it, in the text form of messages.
    template <class M>
    void say(const std::string& fields)
    {
        M message;
        google::protobuf::TextFormat::Parser parser;
        parser.AllowPartialMessage(true);
        ASSERT_TRUE(parser.ParseFromString(fields, &message)) << fields;
        server.send(message);
        sync();
    }

private:
    ShownState look(const std::vector<varn::ModuleType>& panels);
    void touch(engine::EventDispatcher::Phase phase, const Vec2& point);

    bool m_isNew = true;
    Vec2 m_finger;
};

} // namespace test
