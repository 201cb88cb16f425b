// The local server's battles, fought by the real simulation on the sample content: every kind can be won, and what the
// server makes of the report.
#include "server/Builders.h"
#include "server/Ground.h"
#include "server/Purse.h"
#include "server/Views.h"
#include "server/battle/Bases.h"
#include "server/battle/Battles.h"
#include "server/battle/Heroes.h"
#include "server/battle/Missions.h"
#include "tests/battle/BattleTest.h"
#include "tests/support/SampleUnits.h"

#include <army.pb.h>
#include <boss.pb.h>
#include <build_paths.h>
#include <city.pb.h>
#include <missions.pb.h>
#include <sea.pb.h>
#include <session.pb.h>

#include <sys/socket.h>

using namespace varn;
namespace saved = server::saved;

namespace {

class BattlesTest : public test::BattleTest {
protected:
    void SetUp() override
    {
        BattleTest::SetUp();
        useContent();
        player.mutable_human()->set_name("Anna");
        client.playerId = player.human().id();
    }

    void startAnew()
    {
        server::startCity(local, player);
        server::Replies::equip(local, player);
    }
    void startGrown(int level, uint32_t seed = 99)
    {
        server::buildBase(local, player, level, seed);
        for (const int currency : {server::Gold, server::Oil, server::Steel}) server::setStock(*player.mutable_human(), currency, 0);
    }

    void ask(const google::protobuf::Message& request)
    {
        answers.clear();
        server::Replies::answer(client, {idOfMessage(request), request.SerializeAsString()});
        for (size_t before = 1; std::exchange(before, answers.size()) != answers.size() || answers.empty();) {
            client.stream.flush(local.now(), 0);
            game.receive();
            for (server::Frame frame; game.take(frame);) answers.push_back(frame);
        }
    }
    template <class Message>
    Message answer() const
    {
        Message message;
        const auto found = std::ranges::find(answers, idOfMessage(message), &server::Frame::id);
        EXPECT_TRUE(found != answers.end() && message.ParseFromString(found->body)) << message.GetTypeName() << " has not come whole";
        return message;
    }
    static msg::CSBattleInfo attackOn(int64_t target, int targetType = server::kMissionTarget)
    {
        return test::messageOf<msg::CSBattleInfo>(engine::format("targetId: %lld targetType: %d battleType: 1", target, targetType));
    }

    // As a beginner would: everybody from one side as soon as he may, and shells on the nearest defence.
    msg::CSBattleResult fight(const google::protobuf::Message& request)
    {
        ask(request);
        input = answer<msg::SCBattleInfo>();
        field.onRecord = onMessage;
        log.clear();
        if (!begin()) throw std::runtime_error("the battle does not begin");
        EXPECT_EQ(log, std::vector<std::string>{});
        BattleInfo waiting(input);
        for (int second = 0; second < input.durtime() + 2 && !field.ended(); ++second) {
            dropTroops(waiting);
            shell(waiting);
            for (int i = 0; i < 10; ++i) frame(0.1f);
        }
        EXPECT_TRUE(field.ended());
        battle.sendBattleEndMesage(0);
        sent();
        return lastRequest<msg::CSBattleResult>();
    }
    msg::SCBattleResult play(const google::protobuf::Message& request)
    {
        ask(fight(request));
        return answer<msg::SCBattleResult>();
    }

    msg::SCBattleResult giveUp(const google::protobuf::Message& request)
    {
        ask(request);
        input = answer<msg::SCBattleInfo>();
        EXPECT_TRUE(begin());
        battle.end(1);
        battle.sendBattleEndMesage(1);
        sent();
        ask(lastRequest<msg::CSBattleResult>());
        return answer<msg::SCBattleResult>();
    }

    int soldiers() const
    {
        int count = 0;
        for (const saved::Building& building : player.buildings())
            if (building.common().type() == server::TroopBuilding) count += building.actors_size();
        return count;
    }

    static server::Options options()
    {
        server::Options given;
        given.content = CONTENT_FOLDER;
        return given;
    }
    static std::array<int, 2> connected()
    {
        std::array<int, 2> ends{};
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends.data());
        return ends;
    }

    server::World local{options()};
    saved::Player& player = local.players.add("anna");
    const std::array<int, 2> ends = connected();
    server::Client client{local, ends[0], 1};
    server::Stream game{ends[1]};
    std::vector<server::Frame> answers;
    decltype(field.onRecord) onMessage;

private:
    // The last cell of those areas on the way from the map's edge to its middle, with some distance to spare.
    int approach(uint8_t areaBits) const
    {
        int y = 0;
        while (y < kMiddle && !(battle.getCastArea(kMiddle, y) & areaBits)) ++y;
        while (y < kMiddle - kSpare && (battle.getCastArea(kMiddle, y + 1 + kSpare) & areaBits)) ++y;
        return y;
    }
    void dropTroops(BattleInfo& waiting)
    {
        const auto mayLand = [this](uint8_t areaBits) { return areaBits != AreaBit::Beach || !world().isLockBeach(); };
        for (BattleTroopInfo& troop : waiting.atkTroops)
            if (mayLand(troop.dropAreaMask) && std::exchange(troop.available, false))
                battle.CSTroopAdd(troop.id, kMiddle, approach(troop.dropAreaMask));
        const uint8_t heavy = waiting.getAtkSuperWeapon().getDroopAreaValue();
        if (mayLand(heavy)) battle.CSSuperWeaponAdd(kMiddle, approach(heavy));
    }
    void shell(const BattleInfo& waiting)
    {
        const FightUnitData* nearest = nullptr;
        for (const FightUnitData* building : world().getDefBuildingInfo())
            if (building->hp > 0 && !building->weapons.empty() && (!nearest || building->y < nearest->y)) nearest = building;
        if (nearest && !waiting.skills.empty() && std::lround(battle.getTime()) % 2 == 0)
            battle.CSBattleSkillUse(waiting.skills[0].sn, false, nearest->xgrid, nearest->ygrid, nearest->x, nearest->y, "");
    }

    static constexpr int kMiddle = server::kBattleSide / 2, kSpare = 3;
};

class CampaignTest : public BattlesTest, public testing::WithParamInterface<int> {};

} // namespace

TEST_F(BattlesTest, ANewPlayerTakesTheFirstBaseAndIsPaidForIt)
{
    startAnew();
    ask(attackOn(2));
    EXPECT_EQ(answer<msg::SCErrorNotice>().content(), "Win the mission before this one first.");

    const int before = soldiers();
    const msg::SCBattleResult result = play(attackOn(1));
    ASSERT_TRUE(result.iswin() && result.uploadreport()) << result.ShortDebugString();
    ASSERT_GT(result.resource_size(), 1);
    for (const auto& paid : result.resource()) EXPECT_EQ(server::stockOf(player.human(), paid.type()), paid.totalresource());
    EXPECT_EQ(player.human().diamond(), 5 * result.levelresult());
    EXPECT_EQ(soldiers(), before - (result.actorresult().empty() ? 0 : result.actorresult(0).amount()));

    ask(msg::CSDefenseActivityInfo());
    EXPECT_EQ(answer<msg::SCDefenseActivityInfo>().currbarrier(), 2);
}

TEST_F(BattlesTest, TheFirstBaseFallsFromAnySideWithoutSkills)
{
    startAnew();
    ask(attackOn(1));
    input = answer<msg::SCBattleInfo>();
    for (const auto& [x, y] : {std::pair{29, 10}, {29, 48}, {10, 29}, {48, 29}}) {
        ASSERT_TRUE(begin());
        drop(input.atksoldiers(0).id(), x, y);
        while (!field.ended()) frame(0.1f);
        EXPECT_GT(said<msg::SCBattleRealTimeData>().back().stars(), 0) << x << ", " << y;
    }
}

TEST_P(CampaignTest, APlayerOfABasesLevelTakesIt)
{
    startGrown(GetParam());
    player.mutable_forces()->mutable_stars()->Resize(GetParam() - 1, 1);
    const msg::SCBattleResult result = play(attackOn(GetParam()));
    EXPECT_TRUE(result.iswin()) << result.ShortDebugString();
    EXPECT_GE(input.skills_size(), 3);
}
INSTANTIATE_TEST_SUITE_P(Levels, CampaignTest, testing::Values(2, 4, 7, 10));

TEST_F(BattlesTest, AWeakPlayerLosesHisTroopsAndGetsNothing)
{
    startAnew();
    player.mutable_forces()->mutable_stars()->Resize(5, 1);
    const msg::SCBattleResult result = play(attackOn(6));
    EXPECT_TRUE(!result.iswin() && result.resource().empty() && !result.battleresultmessage().empty());
    EXPECT_EQ(std::pair(soldiers(), player.forces().stars_size()), std::pair(0, 5));
    EXPECT_EQ(answer<msg::SCRemoveActor>().actorconfid_size(), input.atksoldiers(0).soldiers_size());
    for (saved::Building& yard : *player.mutable_buildings()) {
        if (yard.common().type() != server::TroopBuilding) continue;
        yard.add_trainees(yard.lastactor()); // they come too late
        yard.set_trainedat(INT64_MAX);
    }
    ask(attackOn(1));
    EXPECT_TRUE(answer<msg::SCErrorNotice>().content().starts_with("You have no troops"));
}

TEST_F(BattlesTest, ANewBaseHoldsAgainstTheFirstWavesButNotAgainstLateOnes)
{
    startAnew();
    const auto request = test::messageOf<msg::CSDefenseEnterChallenge>("state: 0");
    const msg::SCBattleResult held = play(request);
    EXPECT_TRUE(held.iswin()) << held.ShortDebugString();
    EXPECT_GT(held.actorresult_size(), 0) << "the raiders that fell";
    EXPECT_EQ(player.forces().wavelevel(), 2);

    EXPECT_EQ(giveUp(request).battleresultmessage(), "You gave up before the raiders were beaten.");

    player.mutable_forces()->set_wavelevel(6);
    EXPECT_FALSE(play(request).iswin());
    EXPECT_EQ(player.forces().wavelevel(), 6);

    // One that reaches further is seen whole, from further away.
    const int near = input.stageid();
    server::addBuilding(local, player, server::GoldMine, server::firstLevelOf(server::GoldMine), {1, 1});
    ask(request);
    EXPECT_NE(answer<msg::SCBattleInfo>().stageid(), near);
}

TEST_F(BattlesTest, AGrownBaseBeatsOffAFewRaidersFromAnySide)
{
    for (const int level : {5, 8, server::kStrongestBase}) {
        player.clear_buildings();
        server::buildHome(local, player, level);
        ask(test::messageOf<msg::CSDefenseEnterChallenge>("state: 0"));
        input = answer<msg::SCBattleInfo>();
        for (int direction = 1; direction <= 8; ++direction) {
            for (auto& troop : *input.mutable_npcbattleinfo()->mutable_npctroops()) troop.set_attackdirection(direction);
            ASSERT_TRUE(begin());
            while (!field.ended()) frame(0.1f);
            EXPECT_TRUE(world().isAtkersAllDead()) << level << " from " << direction;
        }
    }
}

TEST_F(BattlesTest, AGrownArmyDestroysTheFirstBoss)
{
    startGrown(3);
    EXPECT_FALSE(giveUp(msg::CSEnterManualBossBattle()).iswin());
    const msg::SCBattleResult result = play(msg::CSEnterManualBossBattle());
    EXPECT_TRUE(result.iswin());
    EXPECT_EQ(result.bossresult().onceper(), "100.0%");
    EXPECT_EQ(player.human().gold(), input.bossbattleinfo().totalhp() / 10);
    EXPECT_EQ(player.forces().bosslevel(), 2);
    EXPECT_GT(result.actorresult_size(), 0) << "it shoots back";
}

TEST_F(BattlesTest, TheLentSquadronTakesTheFirstHarbour)
{
    startAnew();
    const msg::SCBattleResult result = play(msg::CSSeaStartBattle());
    EXPECT_TRUE(result.iswin() && !world().isLockBeach()) << result.ShortDebugString();
    EXPECT_GT(input.defsoldiers_size(), 0);
    EXPECT_NEAR(result.battletimecost(), battle.getTime() * 1000, 1000);
    EXPECT_EQ(player.forces().harbourlevel(), 2);
}

TEST_F(BattlesTest, WhatARaiderTakesTheOtherPlayerLosesButAnExerciseCostsNothing)
{
    startGrown(3);
    const int before = soldiers();
    const msg::SCBattleResult exercise = play(msg::CSSelfBattle());
    EXPECT_TRUE(exercise.resource().empty() && exercise.actorresult().empty());
    EXPECT_EQ(soldiers(), before);
    EXPECT_EQ(player.human().attackwinamount(), 0) << "nor is it a victory";

    saved::Player& other = local.players.add("ben");
    server::startCity(local, other);
    other.mutable_human()->set_gold(10000);
    saved::Building& site = server::addBuilding(local, other, server::GoldMine, server::firstLevelOf(server::GoldMine), {1, 1});
    site.mutable_common()->set_status(server::UnderConstruction);
    msg::DBuildingWorker& builder = server::addWorker(local, other);
    builder.set_status(server::UnderConstruction);
    builder.set_buildingid(site.common().id());
    builder.set_lefttimestamp(local.now());
    saved::Building& flag = server::addBuilding(local, other, server::RallyFlag, server::firstLevelOf(server::RallyFlag), {5, 1});
    flag.add_trainees(test::kRifleman);
    flag.set_trainedat(local.now());
    const msg::SCBattleResult result = play(attackOn(other.human().id(), 1));
    // A fifth is at stake: 1,250 in the headquarters, and 750 in the vault, which keeps a fifth of that. Three stars add
    // three tenths.
    ASSERT_EQ(result.levelresult(), 3);
    EXPECT_GE(hp(std::to_string(site.common().id())), 0) << "finished while he was away";
    EXPECT_EQ(input.defsoldiers_size(), 1) << "and trained";
    EXPECT_EQ(std::pair(other.human().gold(), player.human().gold()), (std::pair<int64_t, int64_t>(8150, 2405)));
}

TEST_F(BattlesTest, SkinAndHeroOfAMissionGoIntoTheNextBattle)
{
    startGrown(4);
    player.mutable_forces()->add_stars(1);
    const saved::Player rested = player;
    play(attackOn(2));
    EXPECT_EQ(answer<msg::SCActorSkinInfo>().skininfos().skinid(), 101);
    EXPECT_EQ(server::visitOf(local, player).targetskininfos_size(), 1) << "visitors see it";
    *player.mutable_buildings() = rested.buildings();
    play(attackOn(3));
    *player.mutable_buildings() = rested.buildings();
    EXPECT_TRUE(std::ranges::any_of(input.atksoldiers(), &msg::DBattleTroop::has_battleskin));
    EXPECT_TRUE(play(attackOn(1)).iswin());
    ASSERT_EQ(input.herounits_size(), 1);
    EXPECT_GT(hp(input.herounits(0).actors(0).id()), 0);
}

TEST_F(BattlesTest, HeroesCoresAndRulesOfAStrongBaseAreSeenAtWork)
{
    std::set<int> triggers;
    std::set<int64_t> casters;
    onMessage = [&](float, int, const google::protobuf::Message& message) {
        if (const auto* casts = dynamic_cast<const msg::SCEnableHeroSkill*>(&message))
            for (const auto& cast : casts->heroskill()) casters.insert(cast.heroid());
        if (const auto* results = dynamic_cast<const msg::SCTriggerInfo*>(&message))
            for (const auto& unit : results->triggerinfo()) triggers.insert(unit.triggerids().begin(), unit.triggerids().end());
    };
    startGrown(server::kStrongestBase, 100); // an army whose colossus gets among the guards, where it stomps
    player.mutable_forces()->mutable_stars()->Resize(server::kStrongestBase - 1, 1);
    for (const auto general : {server::CaptainReyes, server::Viper, server::MajorStone}) server::appointHero(local, player, general);
    const msg::SCBattleResult result = play(attackOn(server::kStrongestBase));
    EXPECT_GT(result.destroyper(), 0) << "the report has been accepted: " << result.ShortDebugString();
    EXPECT_TRUE(result.has_superweaponresult() && result.superweaponresult().hpper() < 10000) << "it counts among the losses";

    constexpr int64_t kIronCompany = 100001;
    EXPECT_TRUE(casters.contains(kIronCompany));
    for (const auto& hero : input.attacker().battleherogarrison().troopheros())
        EXPECT_TRUE(casters.contains(hero.heroid())) << hero.confid();
    EXPECT_TRUE(casters.contains(input.defencer().battleherogarrison().defenseheros(0).heroid()));
    log.clear();
    run("fired = {}");
    for (const int sn : triggers) run(engine::format("fired[%d] = true", sn));
    run(R"(for _, name in ipairs { "spin up", "reactive armour", "thorns", "bulwark", "garrison", "overdrive", "unleash", "stomp" } do
               if not fired[TemplateData.ConfTrigger.snOf(name)] then print("never fired: " .. name) end
           end)");
    EXPECT_EQ(log, std::vector<std::string>{});
}

TEST_F(BattlesTest, AReportThatCannotBeTrueCountsForNothing)
{
    using Report = msg::CSBattleResult;
    startAnew();
    const saved::Player before = player;
    const std::pair<const char*, std::function<void(Report&)>> lies[] = {
        {"a stranger", [](Report& report) { report.mutable_soldiers(0)->set_id("stranger"); }},
        {"more than he had", [](Report& report) { report.mutable_soldiers(0)->set_hp(141); }},
        {"less than nothing", [](Report& report) { report.mutable_buidlings(0)->set_hp(-1); }},
        {"twice", [](Report& report) { *report.add_buidlings() = report.buidlings(0); }},
        {"overtime", [](Report& report) { report.set_actualbattleelapse(200000); }},
        {"another kind", [](Report& report) { report.set_battletype(8); }},
        {nullptr, [](Report&) {}},
    };
    for (const auto& [what, lie] : lies) {
        ask(attackOn(1));
        input = answer<msg::SCBattleInfo>();
        auto report = test::messageOf<Report>(
            engine::format("battleId: %lld battleType: 1 soldiers { id: '%s' hp: 140 } buidlings { id: '%s' hp: 0 }", input.battleid(),
                           input.atksoldiers(0).soldiers(0).id(), input.buildings(0).id()));
        lie(report);
        ask(report);
        EXPECT_EQ(answer<msg::SCBattleResult>().iswin(), !what) << what;
        EXPECT_EQ(player.SerializePartialAsString() == before.SerializePartialAsString(), what != nullptr) << what;
        ask(report);
        EXPECT_EQ(answer<msg::SCErrorNotice>().content(), "This battle is not being fought.");
    }
}

TEST_F(BattlesTest, GeneratedBasesCouldBeAPlayers)
{
    for (const int level : {1, 5, server::kStrongestBase}) {
        saved::Player enemy = server::makeEnemy("Enemy", level);
        server::buildBase(local, enemy, level, static_cast<uint32_t>(level));
        std::map<int, int64_t> counts;
        for (const saved::Building& building : enemy.buildings()) {
            const msg::DCommonBuilding& common = building.common();
            if (++counts[common.type()] == 1 || common.type() != server::Wall) {
                EXPECT_TRUE(server::isFree(local, enemy, common.type(), common.confid(), {common.x(), common.y()}, common.id()));
            }
        }
        EXPECT_EQ(server::levelOf(local, enemy, server::Headquarters), level);
        for (const int type : {server::GunTower, server::GoldMine, server::TroopBuilding})
            EXPECT_EQ(counts[type], server::allowedOf(local, enemy, type)) << level;
        EXPECT_TRUE(counts[server::Wall] >= 24 && counts[server::Wall] <= server::allowedOf(local, enemy, server::Wall));
    }
}
