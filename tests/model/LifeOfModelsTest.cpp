// All models together: made, prepared for another login, handed to another player, deleted.
#include "game/model/AchievementModel.h"
#include "game/model/BlackListModel.h"
#include "game/model/BufferModel.h"
#include "game/model/ChatModel.h"
#include "game/model/CommandModel.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ItemModel.h"
#include "game/model/MailModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/RewardModel.h"
#include "game/model/ServerListModel.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "tests/support/MessageTest.h"

#include <activities.pb.h>
#include <army.pb.h>
#include <chat.pb.h>
#include <city.pb.h>
#include <gifts.pb.h>
#include <league.pb.h>
#include <mail.pb.h>
#include <orders.pb.h>
#include <session.pb.h>
#include <tasks.pb.h>
#include <world.pb.h>

using namespace varn;

// Fills the models with one small piece of data each and then checks which pieces outlive another
// login, a change of player and the deletion of the models. play() puts the data in, and held()
// turns what is left into one line of names, so a test compares a single string. A model may keep
// its data through reset() and give it up when SCInitData brings another player, so the order of
// these two steps matters.
class LifeOfModelsTest : public test::MessageTest {
protected:
    // SCInitData has to come first. It names the player and replaces the bag, and for a different
    // player it drops mails, chat, orders and more, so sent last it could undo what the others put
    // in.
    void play()
    {
        receive<msg::SCInitData>("human { id: 7 } itemBag { itemId: 1 }");
        receive<msg::SCCommonBuilding>("building { id: 1 }");
        receive<msg::SCMailList>("mails { id: 1 }");
        receive<msg::SCAchievementList>("Achievements { confId: 1 }");
        receive<msg::SCFortress>("fortress { id: 1 }");
        receive<msg::SCInitLeagueInfo>("leagueInfo { id: 70 }");
        receive<msg::SCActorSkinInit>("skinInfos { actorType: 1 }");
        receive<msg::SCInformMsg>("channel: 2 sendHumanId: 8 content: 'secret'");
        receive<msg::SCPresentInfo>("presents { id: 1 expireRemainTime: 9000 }");
        receive<msg::SCActivityList>("activities { sn: 1 }");
        receive<msg::SCBuildingBuff>("buffs { buildingId: 1 leftTime: 5 }");
        receive<msg::SCBoxInfo>("boxes { postion: 1 leftTime: 9000 }");
        receive<msg::SCGetAllCommandInfo>("commands { id: 1 }");
        // From here on the models are filled by direct calls. The state must be 0 or more to count
        // as a war in held(), since -1 means none.
        GuildWarModel::Instance()->saveBattleState(1, 9000);
        ServerListModel::Instance()->setListReady(true);
        BlackListModel::Instance()->add(50, "Eve", "", 0, 0, 0);
        MailModel::Instance()->setReceiver("Bob");
        PlayerModel::Instance()->setSelectedHeadImg(1002);
    }

    // What of the game above is still there.
    static std::string held()
    {
        // The names come out in the order of this list, and the expected strings follow it. A new
        // entry also has to be filled in play() and added to those strings at the same place.
        const std::pair<const char*, bool> parts[] = {
            {"player", PlayerModel::Instance()->isHumanDataReady()},
            {"portrait", PlayerModel::Instance()->getSelectedHeadImg() != 0},
            {"city", MainCityModel::Instance()->getBuildingDataById(1) != nullptr},
            {"achievements", !AchievementModel::Instance()->getItems().empty()},
            {"world", WorldModel::Instance()->getFortressById(1) != nullptr},
            {"servers", ServerListModel::Instance()->isListReady()},
            {"war", GuildWarModel::Instance()->getBattleState() >= 0},
            {"skins", SkinModel::Instance()->getSkinInfo(1) != nullptr},
            {"blocked", BlackListModel::Instance()->isInBlackList(50)},
            {"loaded", MailModel::Instance()->isLoaded()},
            {"mails", MailModel::Instance()->getItem(1) != nullptr},
            {"receiver", MailModel::Instance()->getReceiver() == "Bob"},
            {"chat", !ChatModel::Instance()->getMsgs().empty() || ChatModel::Instance()->getHasNewPrivate()},
            {"presents", !ChatModel::Instance()->getPresentInfo().empty()},
            {"bag", ItemModel::Instance()->getItem(1) != nullptr},
            {"league", GuildModel::Instance()->getMyGuildInfo() != nullptr},
            {"activities", RewardModel::Instance()->getActivity(1) != nullptr},
            {"buffs", BufferModel::Instance()->isHaveBuffer(1)},
            {"boxes", !WorldBoxModel::Instance()->getBoxes().empty()},
            {"orders", !CommandModel::Instance()->getCommands().empty()},
        };
        std::string names;
        for (const auto& [name, there] : parts)
            if (there) names += (names.empty() ? "" : " ") + std::string(name);
        return names;
    }
};

TEST_F(LifeOfModelsTest, OnlyTheSamePlayerFindsHisLettersAfterAnotherLogin)
{
    play();
    // All twenty parts must be there at first, otherwise their absence later on would prove
    // nothing.
    ASSERT_EQ(
        held(),
        "player portrait city achievements world servers war skins blocked loaded mails receiver chat presents bag league activities buffs boxes orders");
    // Called from script here and from C++ further down, so both ways in are covered. The mail
    // itself stays, but "loaded" is gone.
    run("varn.DataManager:Instance():reset()");
    EXPECT_EQ(held(), "mails receiver chat presents bag league activities buffs boxes orders");
    receive<msg::SCInitData>("human { id: 7 }");
    // The same player is back, and so is the blocked one: his entry outlived the reset although it
    // was not found in between. The bag is gone because this message brings no items.
    EXPECT_EQ(held(), "player blocked mails receiver chat presents league activities buffs boxes orders");
    data->reset();
    receive<msg::SCInitData>("human { id: 8 }");
    // For another player the letters, chat, presents, blocked players, boxes and orders are gone
    // as well. League, activities and buffs are not cleared by the change of player.
    EXPECT_EQ(held(), "player league activities buffs");
}

TEST_F(LifeOfModelsTest, DeletedModelsTickNoMore)
{
    play();
    // Makes sure that something is ticking before the deletion; without it the last check would
    // pass on an empty list.
    ASSERT_FALSE(processes.getProcessDict(0).members.empty());
    // With a dot this deletes the object that owns the models. data->reset(), as in the test
    // above, prepares them for another login and leaves them alive.
    data.reset();
    EXPECT_FALSE(PlayerModel::Instance() || MainCityModel::Instance() || SkinModel::Instance());
    // A process left behind here would be called on the next tick with its model already deleted.
    EXPECT_TRUE(processes.getProcessDict(0).members.empty());
}
