// The sample content on trial: each kind of unit, tower or skill comes to a small field alone, and what it does there is
// compared with what its description tells the player.
#pragma once

#include "game/config/ConfActorType.h"
#include "tests/battle/BattleTest.h"
#include "tests/support/SampleUnits.h"

namespace varn::msg {
class DBattleActor;
class DBattleTroop;
class SCBattleInfo;
class SCFightHpChg;
} // namespace varn::msg

namespace test {

using Words = std::set<std::string>;

constexpr int kFighters = 17; // fly from carriers only

class SampleArms : public BattleTest {
protected:
    // Nobody dies of anything here.
    static constexpr int kTough = 100'000'000;
    static constexpr int kMiddle = 29, kShore = 24;

    void SetUp() override
    {
        BattleTest::SetUp();
        useContent();
        m_plain = input;
    }

    // An empty field; at sea the defender's side begins at the shore.
    void clear(bool atSea)
    {
        battle.remove();
        input = m_plain;
        input.mutable_attacker()->set_command(1000);
        input.set_stageid(atSea ? kCoast : kLand);
        m_front = atSea ? kShore : kMiddle;
    }
    void put(const std::string& id, int type, int x, int behindFront = 0, int level = 1)
    {
        armedBuilding(id, contentBuilding(type, level), x, m_front + behindFront).set_hp(kTough);
    }
    void send(const std::string& id, int sn, int count = 1) { toughen(troop(id, sn, count)); }
    void guard(const std::string& id, const std::string& home, int sn, int count = 1) { toughen(defenders(id, home, sn, count)); }
    // Some cells before the front.
    void go(const std::string& id, int x = kMiddle, int distance = 6) { drop(id, x, m_front - distance); }
    // After clear() and whatever stands there: a unit of that kind comes, and is "a1".
    void advance(int sn, int distance = 6)
    {
        send("a", sn);
        begin();
        go("a", kMiddle, distance);
    }
    // Its soldiers stand where they are.
    void hold(const std::string& troopId)
    {
        for (varn::FightUnit* each : units().getFightUnitByTroopId(troopId)) each->startImmobilize(1000, varn::DamageSource::Weapon, 0);
    }
    bool isHurt(const std::string& id)
    {
        if (hp(id) < 0) throw std::runtime_error("there has been no unit " + id);
        return hp(id) < kTough;
    }
    bool getsHurt(const std::string& id, float seconds = 20)
    {
        return until([&] { return isHurt(id); }, seconds);
    }

    // Where nearly all attacks are aimed.
    void putPost(int behindFront = 0) { put("post", varn::BuildingType::GoldStore, 28, behindFront); }
    static bool swims(int sn)
    {
        return varn::rowOf<varn::ConfActorType>(varn::rowOf<varn::ConfActor>(sn)->category)->areaValue & varn::AreaBit::Sea;
    }

    // What somebody's first hit took off.
    int firstHit(const std::string& id) const
    {
        const auto hits = said<varn::msg::SCFightHpChg>(id);
        return hits.empty() ? 0 : kTough - hits.front().hp();
    }
    // Each level does it better than the one before, which comes before it among the rows.
    void expectMoreThanBefore(const std::string& name, int level, double amount)
    {
        EXPECT_GT(amount, level == 1 ? 0 : m_before[name]) << name << " " << level;
        m_before[name] = amount;
    }

private:
    static void toughen(varn::msg::DBattleTroop& troop)
    {
        for (varn::msg::DBattleActor& soldier : *troop.mutable_soldiers()) soldier.set_hp(kTough);
    }
    varn::msg::SCBattleInfo m_plain;
    int m_front = 0;
    std::map<std::string, double> m_before;
};

} // namespace test
