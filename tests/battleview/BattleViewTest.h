// The real game with its sample content, logged in, and a battle on its screen that the test has planned itself:
//
//     building("hq", Headquarters, 28, 28);
//     troop("t", Rifleman, 3);                    // t1, t2, t3
//     begin();
//     drop("t", 20, 29);                          // or by touch: tapCell(20, 29)
//     ASSERT_TRUE(until([&] { return actor("t1"); }));
//     snapshot("landing");
//
// The server knows nothing of such a battle: finish() stands in for its result. A battle that the server has begun
// needs neither begin() nor finish().
#pragma once

#include "game/battle/map/BattleMapManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/BattleModule.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/net/MsgIDMgr.h"
#include "tests/battle/BattlePlan.h"
#include "tests/support/SampleUnits.h"
#include "tests/support/Visitor.h"

#include <battle_events.pb.h>
#include <google/protobuf/text_format.h>

namespace varn::msg {
class SCBattleResult;
} // namespace varn::msg

namespace test {

class BattleViewTest : public Visitor, protected BattlePlan {
protected:
    using Vec2 = engine::Vec2;
    // Rows of the sample content, at level 1.
    enum Actors { Rifleman = kRifleman, Gunner, Tank, PatrolBoat, Rocketeer, Medic };
    enum LaterActors { Artillery = 1009, RocketTruck, Gunship, Bomber, Destroyer };
    enum Buildings { Headquarters = 11001, Wall = 81001, GunTower = 91001, Cannon = 141001, GoldVault = 191001 };
    enum Skills { Shelling = 20101, Flare = 20201, AirStrike = 20301, Medkit = 20401, Pulse = 20601, Particles = 20701, Missile = 20901 };
    static constexpr int kLand = 2, kCoast = 3;

    void SetUp() override
    {
        Visitor::SetUp();
        settle();
        plan(
            "battleId: 77 stageId: 2 battleType: 1 durTime: 180 summoningUnitPrefix: 'new' attacker { id: 1 name: 'Anna' level: 4 command: 30 }"
            "defencer { id: 2 name: 'Brack' level: 3 medal: 120 }");
    }

    template <class Message>
    static Message& read(const std::string& text, Message& message)
    {
        google::protobuf::TextFormat::Parser parser;
        parser.AllowPartialMessage(true);
        EXPECT_TRUE(parser.MergeFromString(text, &message)) << text;
        return message;
    }
    // Adds to the input, in the schema's text form.
    void plan(const std::string& text) { read(text, input); }
    void planSuperWeapon() { plan("atkSuperWeapon { battleId: 'colossus' id: 9 sn: 1 star: 1 skinSn: 1 groupId: 0 hp: 6000 }"); }
    // A walled base whose gate looks to low x, three troops in three groups, and skills.
    void planRaid()
    {
        read("type: 3 count: 900", *building("hq", Headquarters, 28, 26).add_resources());
        read("type: 3 count: 100", *building("vault", GoldVault, 24, 31).add_resources());
        building("tower", GunTower, 24, 27);
        for (int y = 24; y < 30; ++y) building("wall" + std::to_string(y), Wall, 22, y);
        troop("a", Rifleman, 4, 0).set_buildingid(11);
        troop("b", Gunship, 1, 1).set_buildingid(12);
        troop("c", Tank, 2, 2).set_buildingid(13);
        for (const int skill : {Shelling, Flare, AirStrike, Particles}) input.add_skills(skill);
        input.set_groupopen(true);
    }

    // Until the base stands and touches count.
    void begin()
    {
        varn::CalculateUtil::RandomInt(0, 1, 1);
        battle().start(nullptr, &input, 0);
        awaitTouches();
    }
    void awaitTouches()
    {
        ASSERT_TRUE(until([] { return live() && live()->isEventEnabled(); }, 10)) << screen();
    }
    bool until(const std::function<bool()>& condition, double seconds = 200) { return stepUntil(condition, seconds, kFrame); }
    void runFor(double seconds) { step(static_cast<int>(std::lround(seconds / kFrame)), kFrame); }

    // As if the battle had said it, now.
    template <class Message>
    static void say(const std::string& text)
    {
        Message message;
        varn::MsgIDMgr::Instance()->doMsg(varn::idOfMessage(message), read(text, message).SerializePartialAsString());
    }
    // Ends the battle at once, and shows this result.
    void finish(const std::string& result = "isWin: true levelResult: 1 battleType: 1")
    {
        varn::FightServer::Instance()->end(0);
        say<varn::msg::SCBattleResult>(result);
        ASSERT_TRUE(until([] { return module(varn::ModuleId::BattleResult); }, 5));
    }

    // Records travel over HTTP from now on.
    void goOverHttp()
    {
        std::string document = server.settings();
        const std::string_view off = "httpBattle=\"0\"", id = "server id=\"1\"";
        document.replace(document.find(off), off.size(), "httpBattle=\"1\"");
        document.replace(document.find(id), id.size(), "server id=\"9\"");
        varn::ServerConfig::Instance()->setXmlString(document);
        varn::ServerConfig::Instance()->init();
        varn::GameConfig::Instance()->setServerIdAndName("9", "");
    }

    static varn::BattleManager& battle() { return *varn::BattleManager::Instance(); }
    // Of a live battle or a replay; null without one.
    static varn::BattleScreen* field() { return dynamic_cast<varn::BattleScreen*>(battle().getBattleModule()); }
    static varn::BattleModule* live() { return dynamic_cast<varn::BattleModule*>(field()); }
    static varn::FightActor* actor(const std::string& id) { return field() ? field()->actors().getActor(id) : nullptr; }

    // The words of a node of the display, by the names on the way to it.
    static std::string words(const std::string& node, const std::string& below = {})
    {
        engine::Node* found = find(node, below.empty() ? field() : find(below, field()));
        return found ? wordsOf(found) : "(not shown)";
    }
    // The shown nodes of a class, in the order of drawing.
    template <class T>
    static std::vector<T*> all(engine::Node* below = Eyes::scene())
    {
        std::vector<T*> found;
        for (engine::Node* node : shown(below))
            if (auto* one = dynamic_cast<T*>(node)) found.push_back(one);
        return found;
    }

    // Anywhere: also where a player could not.
    static void drop(const std::string& troopId, int x, int y)
    {
        varn::FightServer::Instance()->addCastArea(x, y, varn::AreaBit::Any);
        varn::FightServer::Instance()->CSTroopAdd(troopId, x, y);
    }
    static Vec2 onMap(int x, int y) { return varn::BattleMapManager::Instance()->getMapPosOfGrid(x, y); }
    static Vec2 onScreen(int x, int y) { return field()->camera().mapRoot()->toWorld(onMap(x, y)); }
    static void lookAt(int x, int y, float zoom = 0.6f) { field()->camera().lookAt(onMap(x, y), zoom); }
    // Brings it to the middle first, where no button covers it.
    void tapCell(int x, int y)
    {
        lookAt(x, y, field()->camera().zoom());
        tapAt(onScreen(x, y));
    }
};

} // namespace test
