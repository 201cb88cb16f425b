// Small battles with triggers. The effect types and the rules between them are the sample content's; effects and
// triggers are written by the test, also in the middle of a battle.
//
//     duel();
//     cast("a1", {.type = Type::ATTACK, .value = 5000});
#pragma once

#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerEffect.h"
#include "tests/battle/BattleTest.h"

namespace varn::msg {
class DFightUnit;
class DTriggerInfo;
class SCFightUnitAdd;
class SCTriggerInfo;
} // namespace varn::msg

namespace test {

using Type = varn::TriggerEffectType;
using Sns = std::vector<int32_t>;
constexpr int kUp = 1, kDown = -1;

// Rows of ConfTriggerCondition and ConfTriggerTarget.
enum { Always = 1, OnAttack = 2, OnDeath = 3 };
enum { Self = 1, LastTarget = 2, OwnSide = 3, OtherSide = 4 };

struct Effect {
    Type type = Type::NONE;
    int direction = kUp;
    int value = 0;
    int duration = 60000;
    int subType = 0;
    int endsOn = 0;
    std::array<int, 6> params{};
    int line = 0;
};

struct Trigger {
    int condition = Always;
    int target = Self;
    Sns effects{};
    int count = 1;
    int cooldown = 0;
    int delay = 0;
    int chance = varn::kWhole;
    int line = 0;
};

class TriggerTest : public BattleTest {
protected:
    void SetUp() override
    {
        BattleTest::SetUp();
        run("TemplateData.ConfTriggerSMachineOff = require 'tables.ConfTriggerSMachineOff'");
        rows("ConfTriggerSMachineOff = {}");
        rows(R"(
            ConfTriggerCondition = { { sn = 1, type = 1000 }, { sn = 2, type = 1002, paramNum = 1 }, { sn = 3, type = 1005 } },
            ConfTriggerTarget = { { sn = 1, type = 1 }, { sn = 2, type = 11 }, { sn = 3, type = 2, unitType = 1 }, { sn = 4, type = 2, unitType = 999 } })");
    }

    // Both answer the new row's sn, and are lost by the next rows().
    int add(const Effect& effect)
    {
        varn::ConfTriggerEffect& row = varn::ConfTriggerEffect::m_rows[++m_lastSn];
        row.sn = m_lastSn;
        row.triggerEffectType = static_cast<int32_t>(effect.type);
        row.incOrDec = effect.direction;
        row.value = effect.value;
        row.duration = effect.duration;
        row.subType = effect.subType;
        row.forceEndCondition = effect.endsOn;
        row.aniLine = effect.line;
        std::tie(row.param1, row.param2, row.param3, row.param4, row.param5, row.param6) = std::tuple_cat(effect.params);
        return m_lastSn;
    }
    int addTrigger(Trigger trigger)
    {
        varn::ConfTrigger& row = varn::ConfTrigger::m_rows[++m_lastSn];
        trigger.effects.resize(3);
        row.sn = m_lastSn;
        row.condition1 = trigger.condition;
        row.targetId = trigger.target;
        row.triggerEffect1 = trigger.effects[0];
        row.triggerEffect2 = trigger.effects[1];
        row.triggerEffect3 = trigger.effects[2];
        row.count = trigger.count;
        row.timeCD = trigger.cooldown;
        row.time = trigger.delay;
        row.probability = trigger.chance;
        row.aniLine = trigger.line;
        return m_lastSn;
    }
    int give(const std::string& id, const Trigger& trigger)
    {
        const int sn = addTrigger(trigger);
        varn::TriggerManager::Instance()->insertTriggerItem(&unit(id), {sn});
        return sn;
    }
    // Takes one frame, at whose end the effect begins.
    int cast(const std::string& id, const Effect& effect, int target = Self)
    {
        const int sn = add(effect);
        give(id, {.target = target, .effects = {sn}});
        frame();
        return sn;
    }
    varn::FightUnitBuffData& buffs(const std::string& id) { return *unit(id).buffData; }

    // Tank a1 stands between headquarters that it cannot wear down and a tower. It hits for 50 and is hit for 10, each once
    // a second; when this returns it is 2.5 s, the tank has 500 of its 1000 hit points, and no shot is in the air.
    void duel()
    {
        building("hq", Headquarters, 28, 28).set_hp(kHqHp);
        building("tower", Tower, 21, 29);
        troop("a", Tank);
        beginDuel();
    }
    void beginDuel()
    {
        ASSERT_TRUE(begin());
        drop("a", 26, 29);
        runFor(2.5f);
        unit("a1").setHp(500, 0);
        unit("hq").setHp(kHqHp, 0);
        record.clear();
    }
    // A battle whose attackers a1, b1 ... have landed on those cells and found nothing to do.
    void idle(const std::vector<std::array<int, 3>>& sorts)
    {
        rows("ConfWeapon = { { sn = 1, targetType = 85 } }");
        building("hq", Headquarters, 50, 50);
        for (char name = 'a'; const auto& [sn, x, y] : sorts) troop({name++}, sn);
        ASSERT_TRUE(begin());
        for (char name = 'a'; const auto& [sn, x, y] : sorts) drop({name++}, x, y);
        runFor(2.5f);
        record.clear();
    }

    // When the unit's reports had that sn in a list: timesOf("a1", &DTriggerInfo::triggerids, sn).
    using List = const google::protobuf::RepeatedField<int32_t>& (varn::msg::DTriggerInfo::*)() const;
    std::vector<float> timesOf(const std::string& id, List list, int sn) const
    {
        std::vector<float> times;
        for (const auto& [time, info] : reportsOf(id))
            if (std::ranges::count((info.*list)(), sn)) times.push_back(time);
        return times;
    }
    std::vector<float> fired(const std::string& id, int sn) const { return timesOf(id, &varn::msg::DTriggerInfo::triggerids, sn); }
    std::vector<float> ended(const std::string& id, int sn) const { return timesOf(id, &varn::msg::DTriggerInfo::disableeffectids, sn); }
    bool took(const std::string& id, int sn) const { return !timesOf(id, &varn::msg::DTriggerInfo::succeffectids, sn).empty(); }
    bool refused(const std::string& id, int sn) const { return !timesOf(id, &varn::msg::DTriggerInfo::faileffectids, sn).empty(); }

    std::vector<std::pair<float, varn::msg::DTriggerInfo>> reportsOf(const std::string& id) const
    {
        std::vector<std::pair<float, varn::msg::DTriggerInfo>> reports;
        varn::msg::SCTriggerInfo message;
        for (const Said& entry : record)
            if (entry.id == varn::idOfMessage(message) && message.ParseFromString(entry.bytes))
                for (const auto& info : message.triggerinfo())
                    if (info.id() == id) reports.emplace_back(entry.time, info);
        return reports;
    }
    std::vector<varn::msg::DFightUnit> summoned() const
    {
        std::vector<varn::msg::DFightUnit> units;
        for (const auto& message : said<varn::msg::SCFightUnitAdd>())
            for (const auto& added : message.fightunit())
                if (added.issummoning()) units.push_back(added);
        return units;
    }

    static constexpr int kHqHp = 100000;

private:
    int m_lastSn = 100;
};

} // namespace test
