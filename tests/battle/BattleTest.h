// Small battles on small tables, seen through their messages.
//
//     rows("ConfActor = { { sn = 1, hp = 50 }, { sn = 9, like = 1, runSpeed = 160 } }");   // changes row 1, adds row 9
//     building("hq", Headquarters, 28, 28);
//     troop("t", Soldier, 3);                                                             // t1, t2, t3
//     begin();
//     drop("t", 20, 29);
//     ASSERT_TRUE(until([&] { return field.ended(); }));
//     EXPECT_EQ(said<msg::SCFightDie>("hq").size(), 1u);
#pragma once

#include "game/battle/server/FightDataManager.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "tests/battle/BattlePlan.h"
#include "tests/battle/Battlefield.h"
#include "tests/support/MessageTest.h"

#include <battle_events.pb.h>

namespace test {

// Stage 2 is land; on stage 3 the rows below 20 are sea and the next four beach. Both have 58 by 58 cells.
constexpr int kLand = 2, kCoast = 3;
// Rows of ConfActor, ConfBuilding and ConfWeapon.
enum { Soldier = 1, Tank = 2, Healer = 3, Gunship = 4, Boat = 5, Carrier = 6, Fighter = 7 };
enum { Headquarters = 101, Tower = 102, Wall = 103, Mine = 104, Store = 105, Flag = 106 };
enum { Rifle = 1, Syringe = 2, Cannon = 3, Charge = 4 };

constexpr const char* kBattleTables = R"(
    ConfNpcMap = {
        { sn = 2, battleMapSn = 2, groundWide = 58, groundHigh = 58, airArea = "0,0,58,58", groundArea = "0,0,58,58" },
        { sn = 3, battleMapSn = 3, groundWide = 58, groundHigh = 58, airArea = "0,0,58,58", groundArea = "0,24,58,34",
          shipArea = "0,0,58,20", seaArea = "0,0,58,20", beachArea = "0,20,58,4" } },
    ConfActorType = {
        { sn = 1, armorType = 1, aiTypeAtk = 1, aiTypeDef = 2, targetChangeTime = 5, areaValue = 2, droopAreaValue = 2, sizew = 1, sizeh = 1 },
        { sn = 2, like = 1, armorType = 2 },
        { sn = 4, like = 1, armorType = 3, aiTypeAtk = 7, aiTypeDef = 8, air = 1, areaValue = 1, droopAreaValue = 1 },
        { sn = 5, like = 1, armorType = 4, aiTypeAtk = 9, aiTypeDef = 10, areaValue = 8, droopAreaValue = 4 },
        { sn = 6, like = 5, armorType = 5, aiTypeAtk = 11, aiTypeDef = 12 },
        { sn = 7, like = 4, armorType = 6, aiTypeAtk = 13, aiTypeDef = 13 } },
    ConfActor = {
        { sn = 1, category = 1, level = 1, hp = 100, runSpeed = 80, lockRange = 400, maxAttackRange = 200, weapon1 = 1, deathHurtDelay = 0.1 },
        { sn = 2, like = 1, category = 2, hp = 1000 },
        { sn = 3, like = 1, type = 3, weapon1 = 2 },
        { sn = 4, like = 1, category = 4 },
        { sn = 5, like = 1, category = 5 },
        { sn = 6, like = 1, category = 6, hp = 1000, maxAttackRange = 1200, aircraftCarriersInfo = 1 },
        { sn = 7, like = 1, category = 7, runSpeed = 400 } },
    ConfAircraftCarriers = { { sn = 1, planSn = 7, num = 3, lastPlanNum = 3 } },
    ConfWeapon = {
        { sn = 1, targetType = 87, damagePH = 50, attackMode = 1, attackSpeed = 1, attackInterval = 0.25, bulletNumber = 1,
          bulletSpeed = 1000, maxAttackRange = 200, attackNumMax = 2 },
        { sn = 2, like = 1, targetType = 17, damagePH = -20 },
        { sn = 3, like = 1, targetType = 85, maxAttackRange = 400 },
        { sn = 4, like = 1, targetType = 17, maxDamageRadius = 160 } },
    ConfBuildingClass = {
        { sn = 1, block = 1, defence = 1, battleReport = 1 }, { sn = 7, like = 1, attack = 1 }, { sn = 11, like = 1 },
        { sn = 6, block = 1, defence = 1 }, { sn = 9, attack = 1, defence = 1 } },
    ConfBuildingType = {
        { sn = 1, aiTypeDef = 5 }, { sn = 8, like = 1 }, { sn = 11, like = 1 }, { sn = 19, like = 1 },
        { sn = 9, aiTypeDef = 4 }, { sn = 10, like = 9 }, { sn = 38, like = 9 }, { sn = 12, aiTypeDef = 6 } },
    ConfBuilding = {
        { sn = 101, buildingClass = 1, buildingType1 = 1, level = 1, width = 3, height = 3, hp = 1000, deathHurtDelay = 0.1 },
        { sn = 102, like = 101, buildingClass = 7, buildingType1 = 9, width = 2, height = 2, hp = 500, weapon1 = 3, alertRange = 480, maxAttackRange = 400 },
        { sn = 103, like = 101, buildingClass = 6, buildingType1 = 8, width = 1, height = 1, hp = 200 },
        { sn = 104, like = 103, buildingClass = 9, buildingType1 = 12, hp = 10, weapon1 = 4, triggerRadius = 80, deathDelay = 0.5 },
        { sn = 105, like = 101, buildingClass = 11, buildingType1 = 19, width = 2, height = 2, hp = 100 },
        { sn = 106, like = 105, buildingType1 = 11 } })";

class BattleTest : public ModelTest, protected BattlePlan {
protected:
    // A power of two, so that battle times are exact.
    static constexpr float kFrame = 1.0f / 16;

    struct Said {
        float time;
        int id;
        std::string bytes;
        bool operator==(const Said&) const = default;
    };

    void SetUp() override
    {
        ModelTest::SetUp();
        // What triggers and buffs need to work at all is the content's.
        loadContentScripts();
        run("TemplateData = { ConfTriggerEffectType = require 'tables.ConfTriggerEffectType', ConfTriggerSMachineOn = require 'tables.ConfTriggerSMachineOn' }");
        rows(kBattleTables + std::string(", ConfTriggerEffectType = {}, ConfTriggerSMachineOn = {}"));
        readText(
            "battleId: 77 stageId: 2 battleType: 1 durTime: 180 summoningUnitPrefix: 'new' attacker { id: 1 command: 10 } defencer { id: 2 }",
            input);
        field.onRecord = [this](float at, int id, const google::protobuf::Message& message) {
            record.push_back({at, id, message.SerializePartialAsString()});
        };
    }
    void TearDown() override
    {
        battle.remove();
        ModelTest::TearDown();
    }

    // Before begin(). A row whose sn exists changes the fields that it names; `like` starts from a copy of another.
    void rows(const std::string& changes)
    {
        run("for name, changes in pairs({ " + changes + R"( }) do
                local rows = TemplateData[name] or {}
                local function find(sn) for _, row in ipairs(rows) do if row.sn == sn then return row end end end
                for _, change in ipairs(changes) do
                    local row = find(change.sn)
                    if not row then row = {} rows[#rows + 1] = row end
                    for key, value in pairs(change.like and find(change.like) or {}) do row[key] = value end
                    for key, value in pairs(change) do row[key] = value end
                end
                rows.size, TemplateData[name] = #rows, rows
            end)");
        tables("");
    }
    // The tables of the sample content in place of the small ones, and its rules for trigger groups.
    void useContent()
    {
        run("package.loaded['config.init'] = nil require 'config.init'");
        run("__G__TRACKBACK__ = error require 'features.trigger_groups'");
        tables("");
    }

    bool begin(uint32_t seed = 1)
    {
        record.clear();
        return field.begin(input, seed);
    }
    // Anywhere: also where a player could not.
    void drop(const std::string& troopId, int x, int y)
    {
        battle.addCastArea(x, y, varn::AreaBit::Any);
        battle.CSTroopAdd(troopId, x, y);
    }
    void frame(float seconds = kFrame) { processes.process(seconds); }
    void runFor(float seconds)
    {
        for (long frames = std::lround(seconds / kFrame); frames > 0; --frames) frame();
    }
    // False when it still does not hold after so many seconds.
    bool until(const std::function<bool()>& condition, float seconds = 200)
    {
        for (long frames = std::lround(seconds / kFrame); frames > 0 && !condition(); --frames) frame();
        return condition();
    }

    varn::FightUnitManager& units() { return *battle.getFightUnitManager(); }
    varn::FightDataManager& world() { return *battle.getFightDataManager(); }
    varn::FightUnit& unit(const std::string& id)
    {
        varn::FightUnit* found = units().getFightUnitById(id);
        if (!found) throw std::runtime_error("there is no unit " + id);
        return *found;
    }
    // Also of one that has gone.
    int hp(const std::string& id) { return world().getRecord(id) ? world().getRecord(id)->hp : -1; }

    // The recorded messages of a kind; with an id, those that have it in their field "id".
    template <class Message>
    std::vector<Message> said(const std::string& id = {}) const
    {
        std::vector<Message> found;
        const int kind = varn::idOfMessage(Message::default_instance());
        for (const Said& entry : record) {
            if (entry.id != kind) continue;
            found.emplace_back().ParsePartialFromString(entry.bytes);
            if constexpr (requires { found.back().id() == id; })
                if (!id.empty() && found.back().id() != id) found.pop_back();
        }
        return found;
    }
    // The ids of the messages since the last call, which are forgotten.
    std::vector<int> takeIds()
    {
        std::vector<int> ids;
        for (const Said& entry : std::exchange(record, {})) ids.push_back(entry.id);
        return ids;
    }

    std::vector<Said> record;
    Battlefield field;
    varn::FightServer& battle = field.server;
};

} // namespace test
