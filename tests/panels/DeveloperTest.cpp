// The developers' panel, by touches against the local server.
#include "game/battleview/record/FightReportBuilder.h"
#include "game/net/requests/CommonCSHelper.h"
#include "server/City.h"
#include "tests/panels/PlayerTest.h"

#include <session.pb.h>

namespace {

using namespace varn;

// Tests the panel with which developers grow a base, give items and replay battles. Its buttons
// and its typed lines become commands that the server carries out just while its option is on, and
// a few lines are handled by the game alone. The fixture turns the option on before she enters,
// and send() types a line and waits for the answer. Results are read from the game's model and
// from the server's record.
class DeveloperTest : public test::PlayerTest {
protected:
    void SetUp() override
    {
        server.world().options.commands = true;
        enter();
    }
    void send(const std::string& line)
    {
        type(0, line);
        tap("Send command");
        sync();
    }
};

// Once the account has two commanders, the login has to stop at a choice between them.
TEST_F(DeveloperTest, ASecondCommanderIsChosenAtTheNextLogin)
{
    tapNear("btn", "Developer");
    tap("Add a commander");
    ASSERT_TRUE(sees("The account has another commander*"));
    picture("another_commander", true);
    tap("btn_close");
    // Throws away the game's data and so leads back to the login screen, without a restart of the
    // game.
    run("varn.ModuleManager:cleanDatas()");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::EnterGame); }));
    visitor.logInAs("anna", "secret");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::SelectRole); })) << screen();
    picture("commanders");
    tap("Trial*");
    // Looked for inside the choice of commanders, since other screens have a "Start" as well.
    tap(find("Start", module(ModuleId::SelectRole)));
    ASSERT_TRUE(waitFor([] { return module(ModuleId::MainFace); })) << screen();
    EXPECT_TRUE(human().name().starts_with("Trial"));
}

TEST_F(DeveloperTest, GrowsABaseThatTheServerKeeps)
{
    tapNear("btn", "Developer");
    tap("Grow my base");
    ASSERT_TRUE(sees("Your base has grown."));
    picture("grown_base");
    EXPECT_EQ(model().getHeadquartersLevel(), 8);
    for (int type = 1; type <= server::SeaTroopBuilding; ++type) {
        // Walls and scene objects are left out of the comparison with the allowed number.
        if (type == server::Wall || type == server::SceneObject) continue;
        const auto built = std::ranges::count(anna().buildings(), type, [](const auto& building) { return building.common().type(); });
        EXPECT_EQ(built, server::allowedOf(server.world(), anna(), type)) << "of type " << type;
    }
    EXPECT_GT(human().gold(), 100'000);
    // The gift of gold must stay within what her stores can hold.
    EXPECT_LE(human().gold(), model().getResMax(CurrencyType::Gold));
    EXPECT_LE(human().load(), human().loadmax());
    expectServerAgrees();

    tapNear("btn", "Developer");
    // The number is the level to reach, not one to add: headquarters go from 8 down to 2.
    send("!grow 2");
    EXPECT_EQ(model().getHeadquartersLevel(), 2);
    tap("Attack my own base");
    ASSERT_TRUE(sees("Retreat"));
    visitor.wait(1);
    // Picks the troops first, as the tap on the map lands whatever is chosen.
    tap("X*");
    tapAt({250, 440});
    ASSERT_TRUE(sees("Return", 240));
    visitor.wait(4);
    tap("Return");
    const auto watchReplay = [this] {
        ASSERT_TRUE(sees("btn_speed"));
        tap("btn_speed");
        // The replay is over when the developers' panel, from which it was started, shows again.
        ASSERT_TRUE(sees("Send command", 240));
    };
    tap("Replay the last battle");
    watchReplay();
    // The record of the battle just fought is handed out as a report file, so "!report 7" has
    // something to fetch. The two blanks in the line do no harm.
    deliver("battle_report/7.br", std::string(FightReportBuilder::Instance()->getRecord().content()));
    send("!report  7");
    watchReplay();
}

// Uses the buttons in an order that matters: headquarters rise from 1 to 3 first, which sets how
// far the other buildings can follow.
TEST_F(DeveloperTest, EachButtonDoesWhatItSays)
{
    tapNear("btn", "Developer");
    const int64_t steel = human().steel();
    tap("+ Steel");
    for (int times = 0; times < 2; ++times) {
        tap("Raise headquarters");
        ASSERT_TRUE(sees("The base grows"));
        tap("OK");
        ASSERT_TRUE(waitFor([] { return !find("The base grows"); }));
    }
    tap("Build what is missing");
    tap("Raise all buildings");
    ASSERT_TRUE(sees("More firepower"));
    tap("OK");
    ASSERT_TRUE(waitFor([] { return !find("More firepower"); }));
    tap("Research everything");
    ASSERT_TRUE(sees("Everything is researched."));
    // Steel grows by the 10,000 of the button and by nothing else, so the building and research in
    // between took none.
    EXPECT_EQ(human().steel(), steel + 10000);
    EXPECT_EQ(model().getHeadquartersLevel(), 3);
    for (const int type : {server::GunTower, server::Bunker}) EXPECT_EQ(server::levelOf(server.world(), anna(), type), 3);
    // A next level of 0 means that the technology has no higher one.
    for (const int tech : anna().techs()) EXPECT_EQ(server.world().tables.number(server::kTechs, tech, "nextLevelSn"), 0);

    constexpr int32_t kCrate = 10001;
    const int32_t crates = held(kCrate);
    tap("Give items");
    type(1, "Anna 10001 5");
    tap("Give items");
    sync();
    // The first tap, before anything is typed, brings 20 crates, and the typed line brings 5.
    EXPECT_EQ(held(kCrate), crates + 25);
    tap("Replay the last battle");
    ASSERT_TRUE(sees("You have fought no battle*"));

    send("  !givemoney 3 -5 ");
    EXPECT_EQ(last<msg::CSDebugCommand>().content(), "!givemoney 3 -5");
    ASSERT_TRUE(sees("Write: !givemoney currency amount"));
    // Neither line reaches the server: the game answers lines about reports itself.
    const size_t sent = received<msg::CSDebugCommand>().size();
    for (const char* line : {"!reports", "!report ../other"}) send(line);
    EXPECT_EQ(received<msg::CSDebugCommand>().size(), sent);
    send("!help");
    ASSERT_TRUE(sees("!grow*!tech*"));
    picture("developer_help");
    tap("Confirm");
    tap("btn_close");

    // The option is read again at the login, so the button goes. The request sent without it is
    // refused and headquarters stay at 3.
    server.world().options.commands = false;
    logInAgain();
    EXPECT_FALSE(find("Developer"));
    CommonCSHelper::CSDebugCommand("!grow");
    ASSERT_TRUE(sees("This server takes no commands."));
    EXPECT_EQ(model().getHeadquartersLevel(), 3);
}

} // namespace
