// The player's card and what it leads to, by touches against the local server.
#include "engine/files/Settings.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/SettingModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/NameCSHelper.h"
#include "server/Neighbours.h"
#include "tests/panels/PlayerTest.h"

#include <gifts.pb.h>
#include <session.pb.h>

namespace {

using namespace varn;

// Tests the card that shows a player's picture, name and titles, with the gift codes and settings
// behind it. The base is made to measure: 300 diamonds pay for one picture and not for another, 39
// attacks won are one short of a title, and the first change of name is used up. Tests open the
// card from the city, tap through it and compare the game's own view, human(), with the server's
// record, anna(). Later amounts in a test rest on earlier purchases.
test::Base withSquad()
{
    test::Base base;
    base.human = "level: 9 expCur: 70 diamond: 300 gold: 4000 medals: 300 attackWinAmount: 39 hasChangedName: true";
    base.add(1, 5, 26, 17).add(2, 1, 34, 23, "place: 1" + test::Base::soldiers(1003, 2));
    base.more = "items { itemId: 901 sn: 30001 num: 1 }";
    return base;
}

class CardTest : public test::PlayerTest {
protected:
    CardTest() : PlayerTest(withSquad()) {}
    void openCard()
    {
        tapNear("btn_1", "mainui_head_1");
        ASSERT_TRUE(sees("Your card"));
    }
    // Opens the code panel anew for each code, so a panel that stayed open has to be closed before
    // the next call.
    void redeem(const std::string& typed)
    {
        tap("Gift code");
        type(0, typed);
        tap("Redeem");
    }
};

TEST_F(CardTest, PicturesAreChosenOrBoughtOnce)
{
    openCard();
    EXPECT_TRUE(find("70/1620"));
    tap("Picture");
    tapNear("btn_1", "Pilot");
    tap("Confirm");
    sync();
    EXPECT_EQ(anna().human().imageid(), 1006);

    tap("Picture");
    EXPECT_TRUE(find("120k"));
    // 800 is more than her 300 diamonds, so she is told so instead of being asked to confirm.
    tap("800");
    ASSERT_TRUE(sees("You don't have enough diamonds*"));
    tapIn(ModuleId::AskDialog, "Cancel");
    tapNear("btn_1", "Diver");
    tap("200");
    ASSERT_TRUE(sees("Buy this picture for 200 of your diamonds?"));
    tap("OK");
    NameCSHelper::CSChangeImageId(1007); // asked twice, it is paid once
    sync();
    EXPECT_FALSE(find("200", module(ModuleId::PlayerHeader)));
    tap("Confirm"); // the diver was chosen before the purchase
    sync();
    EXPECT_EQ(anna().human().imageid(), 1007);
    // 300 less 200, once.
    EXPECT_EQ(anna().human().diamond(), 100);

    tap("Picture");
    // She has 4000 gold and the picture costs 5000. The missing 1000 are paid in diamonds, so the
    // gold ends at 0 and the diamonds below 100.
    tap("5000");
    tap("OK");
    picture("picture_with_missing_gold");
    tapIn(ModuleId::TradeResDialog, "btn_yes");
    sync();
    EXPECT_EQ(human().imageid(), 1008);
    EXPECT_EQ(human().gold(), 0);
    const int64_t diamonds = human().diamond();
    EXPECT_LT(diamonds, 100);

    // What was bought has to come back from the server, not from the game's memory.
    logInAgain();
    openCard();
    tap("Picture");
    tapNear("btn_1", "Admiral");
    tap("Confirm");
    NameCSHelper::CSChangeImageId(77);
    ASSERT_TRUE(sees("There is no such picture."));
    EXPECT_EQ(anna().human().imageid(), 1007);
    // Neither the choice after the new login nor the refused request costs a diamond.
    EXPECT_EQ(anna().human().diamond(), diamonds);
}

TEST_F(CardTest, CodesNamesTitlesAndTheWayOut)
{
    openCard();
    // Blanks alone are not sent, and the panel stays open. The count of one request after the next
    // code proves it.
    redeem("   ");
    EXPECT_TRUE(module(ModuleId::GiftCode));
    tapIn(ModuleId::GiftCode, "btn_close");
    redeem(std::string(40, 'x'));
    ASSERT_TRUE(sees("This code is not valid."));
    EXPECT_EQ(received<msg::CSGift>().size(), 1u);
    // The game cuts what it sends to 32 characters.
    EXPECT_EQ(last<msg::CSGift>().code(), std::string(32, 'x'));
    redeem(" welcome ");
    ASSERT_TRUE(sees("Received: VIP day card x1 and 100 diamonds"));
    // Blanks around a code and the case of its letters make no difference, so this is the same
    // code again. It pays once: 300 and 100 are 400.
    redeem("WELCOME");
    ASSERT_TRUE(sees("You have redeemed this code already."));
    EXPECT_EQ(human().diamond(), 400);

    // The fortieth victory is written straight into the server's record, and the title has to
    // reach her without a request.
    anna().mutable_human()->set_attackwinamount(40);
    ASSERT_TRUE(sees("You have earned a title: Raider."));
    tap("btn_rename");
    type(0, "Annika");
    tap("Confirm");
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::ChangeRoleName) && find("Annika", module(ModuleId::PlayerInfo)); })) << screen();
    // Her one rename card went on "Annika", so a second change is refused.
    tap("btn_rename");
    ASSERT_TRUE(sees("You need a rename card*"));
    picture("card_own");

    tap("Log out");
    tap("Cancel");
    tap("Log out");
    tap("btn_yes");
    ASSERT_TRUE(sees("Start"));
    // Logging out also has to close the connection, not just show the first screen.
    EXPECT_TRUE(waitFor([this] { return server.clients() == 0; }));
}

TEST_F(CardTest, SettingsTakeEffectAtOnceAndAreStored)
{
    const AudioManager& audio = *AudioManager::Instance();
    // Each tap turns a switch over, so a second call puts all five back.
    const auto flipAll = [this] {
        for (const char* button : {"btn_audio", "btn_music", "btn_effecton", "btn_consume", "btn_building"}) tap(button);
    };
    const auto badges = [] { return shown(&city()).size(); };
    // Counted before the switch for building badges is touched, to see that fewer are shown
    // afterwards.
    const size_t withBadges = badges();
    openCard();
    tap("Settings");
    ASSERT_TRUE(sees("This server runs on your own machine."));
    flipAll();
    picture("settings_off");
    EXPECT_EQ(audio.getSoundVolume(), 0);
    EXPECT_EQ(audio.getMusicVolume(), 0);
    EXPECT_LT(badges(), withBadges);
    engine::settings::reload(); // as after a crash
    // The defaults given here are the opposite of what is expected, so a key that was never stored
    // would fail the check.
    for (const char* key : {"musicVolume", "soundVolume"}) EXPECT_EQ(engine::settings::getFloat(key, 1), 0) << key;
    for (const char* key : {"isbattleeff", "consumeConfirm", "buildingInfoVolume"})
        EXPECT_FALSE(engine::settings::getBool(key, true)) << key;

    // Opened again, the panel has to start from the switched-off state, or the second round of
    // taps would not turn everything on.
    tapIn(ModuleId::PlayerSetting, "btn_close");
    tap("Settings");
    flipAll();
    EXPECT_EQ(audio.getSoundVolume(), 1);
    EXPECT_FLOAT_EQ(audio.getMusicVolume(), 0.2f);
    EXPECT_NE(audio.getBgAudioId(), -1);
    EXPECT_TRUE(SettingModel::Instance()->isConsumeConfirm());
    // The contact text is asked for once, although the settings were opened twice.
    EXPECT_EQ(received<msg::CSContactUs>().size(), 1u);
}

TEST_F(CardTest, AnotherPlayersCardStaysHisAndLeadsToAMail)
{
    CommonCSHelper::CSViewPlayer(server::neighbours(server.world()).back()->human().id());
    tap("Player card");
    ASSERT_TRUE(sees("Commander"));
    // News about Anna herself arrives while Leviathan's card is open. It must not turn his card
    // into hers, with her name and her buttons.
    say<msg::SCHumanInfoChange>("human { gold: 5 }");
    engine::Node* card = module(ModuleId::PlayerInfo);
    EXPECT_TRUE(find("Leviathan", card));
    EXPECT_TRUE(find("img_army", card));
    for (const char* own : {"Log out", "btn_rename"}) EXPECT_FALSE(find(own, card));
    picture("card_of_neighbour");
    tap("Write a mail");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::MailWrite) && find("*Leviathan*", module(ModuleId::MailWrite)); })) << screen();
}

} // namespace
