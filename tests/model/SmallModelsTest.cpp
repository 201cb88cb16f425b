// Settings and atlases that outlive a start, sounds by building, and the server's clock as a date.
#include "engine/base/Clock.h"
#include "engine/files/Settings.h"
#include "game/model/AudioModel.h"
#include "game/model/CommonModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerCacheModel.h"
#include "game/model/SettingModel.h"
#include "tests/support/MessageTest.h"

#include <army.pb.h>
#include <city.pb.h>
#include <monument.pb.h>

using namespace varn;
using Names = std::set<std::string>;

// Drives the small models through setters, server frames and config tables, and checks what they
// answer, what they store and which events they send. Several tests end one life of the models and
// begin another with startAgain(), so that a value can reach the second life solely through the
// settings on the disk. The models are singletons, and a test therefore fetches Instance() anew
// after each start instead of keeping a pointer. The sound and clock tests need no second start.
class SmallModelsTest : public test::MessageTest {
protected:
    // What was not written to the disk is lost.
    void startAgain()
    {
        // The order matters: the old models go first, then the settings are read again from the
        // disk, and the new models are initialised from what was read.
        data.reset();
        engine::settings::reload();
        data.emplace().init();
    }
};

TEST_F(SmallModelsTest, SettingsAreThereAtTheNextStart)
{
    test::EventLog events({110004});
    // True is what the setting holds without an entry, so this changes nothing: no key is written
    // and no event is sent.
    SettingModel::Instance()->setConsumeConfirm(true);
    EXPECT_FALSE(engine::settings::has("consumeConfirm"));
    // The switch returns the new state. It is stored without sending 110004, which belongs to the
    // other setting.
    EXPECT_FALSE(SettingModel::Instance()->switchBattleEff());
    EXPECT_TRUE(events.take().empty());
    startAgain();
    EXPECT_TRUE(SettingModel::Instance()->isConsumeConfirm());
    EXPECT_FALSE(SettingModel::Instance()->isBattleEff());

    SettingModel::Instance()->setConsumeConfirm(false);
    EXPECT_EQ(events.take(), std::vector<int>{110004});
    startAgain();
    // The fallback is true for both keys, so a missing entry would make the expression true. It is
    // false just when both were stored as false.
    EXPECT_FALSE(engine::settings::getBool("consumeConfirm", true) || engine::settings::getBool("isbattleeff", true));
    EXPECT_TRUE(SettingModel::Instance()->switchConsumeConfirm());
}

TEST_F(SmallModelsTest, WhoSpendsWithoutAQuestionOrHidesAChannelDoesSoForHimself)
{
    SettingModel::Instance()->setPlayer(1);
    SettingModel::Instance()->setConsumeConfirm(false);
    SettingModel::keepOffChatBar(2, true);
    startAgain();
    SettingModel::Instance()->setPlayer(1);
    EXPECT_TRUE(!SettingModel::Instance()->isConsumeConfirm() && SettingModel::isOffChatBar(2));
    SettingModel::Instance()->setPlayer(2);
    // The second player has no entries of his own and gets the defaults: he is asked before
    // spending, and channel 2 is shown.
    EXPECT_TRUE(SettingModel::Instance()->isConsumeConfirm() && !SettingModel::isOffChatBar(2));
}

TEST_F(SmallModelsTest, TheCitysAtlasesAreKnownAtTheNextStart)
{
    // Rows 1 and 2 share type 2 and subType 2, and the lower sn wins, so 'second row' must not
    // turn up. Actor 31 leads through its category 3 to 'tank'. The decoration is looked up by its
    // confId 900, which gives 'statue', although its type 45 would match row 5.
    tables(
        "ConfActor = { { sn = 31, category = 3 } },"
        "ConfUnitPlist = { { sn = 1, type = 2, subType = 2, plist0 = 'yard', plist2 = 'fence' }, { sn = 2, type = 2, subType = 2, plist0 = 'second row' },"
        " { sn = 3, type = 1, subType = 3, plist7 = 'tank' }, { sn = 4, type = 4, subType = 900, plist0 = 'statue' }, { sn = 5, type = 2, subType = 45, plist0 = 'by type' },"
        " { sn = 6, type = 3, subType = 8, plist0 = 'skin' } }");
    EXPECT_EQ(PlayerCacheModel::Instance()->getAll(), Names());
    receive<msg::SCBuildingTroopTarmac>("building { id: 1 confId: 20 type: 2 } actorId: 31");
    receive<msg::SCBuildingDeco>("building { id: 2 confId: 900 type: 45 }");
    receive<msg::SCCommonBuilding>("building { id: 3 confId: 70 type: 7 }");
    receive<msg::SCBuildingInfoEnd>("humanId: 1");
    startAgain();
    // The names are stored as a sorted JSON list. The building of type 7 has no row and adds
    // nothing.
    EXPECT_EQ(engine::settings::getText("player_chace"), R"(["fence","statue","tank","yard"])");
    RecordList<msg::DActorSkinInfo> skins;
    skins.Add()->set_skinid(8);
    PlayerCacheModel::Instance()->insert(skins);
    EXPECT_EQ(PlayerCacheModel::Instance()->getAll(), (Names{"fence", "skin", "statue", "tank", "yard"}));

    // Entries that are not text are skipped, while an object or a broken list gives no names. The
    // empty results after {"a"} also show that init() replaces the earlier names.
    const std::pair<const char*, Names> stored[] = {{R"([5, "a", null])", {"a"}}, {R"({"a": "b"})", {}}, {R"(["a", )", {}}};
    for (const auto& [text, names] : stored) {
        engine::settings::setText("player_chace", text);
        PlayerCacheModel::Instance()->init();
        EXPECT_EQ(PlayerCacheModel::Instance()->getAll(), names) << text;
    }
}

TEST_F(SmallModelsTest, TheFirstSoundOfItsKindCounts)
{
    // The lowest sn decides, not the place in the table: 5 comes before 9, hence 'door'. The same
    // id under audioType 4 is a separate sound.
    tables(
        "ConfBuildAudio = { { sn = 9, audioType = 1, id = 3, Audio1 = 'later' }, { sn = 5, audioType = 1, id = 3, Audio1 = 'door' }, { sn = 1, audioType = 4, id = 3, Audio1 = 'coins' } }");
    EXPECT_EQ(AudioModel::Instance()->getAudioByBuildingType(3), "door");
    EXPECT_EQ(AudioModel::Instance()->getAudioByCurrencyType(3), "coins");
    EXPECT_EQ(AudioModel::Instance()->getAudioByCurrencyType(4), "");
}

TEST_F(SmallModelsTest, TheServersClockRunsOn)
{
    // The date is formed in local time, so the zone is fixed to make the result the same on every
    // machine.
    setenv("TZ", "UTC", 1);
    tzset();
    engine::setManualTime(5000);
    // This is one second before midnight in milliseconds. The manual clock then runs on by 2500,
    // which gives 86,401,500: one second into the second day, with the half second cut off.
    CommonModel::Instance()->updateServerTime(86'399'000);
    engine::setManualTime(7500);
    std::string date;
    CommonModel::Instance()->getServerTimeFullStr("%d-%d-%d %d:%d:%d", date);
    EXPECT_EQ(date, "1970-1-2 0:0:1");
}
