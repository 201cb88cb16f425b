// Random armies of the sample content against random bases, with random commands, good and bad, and odd frame times.
// BATTLE_SEEDS="1 1000" fights that range of seeds in place of the usual few.
#include "game/battle/map/Grid.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/config/ConfBuildingCore.h"
#include "game/config/ConfSkill.h"
#include "game/net/handlers/MessageEvents.h"
#include "tests/battle/BattleTest.h"

#include <fstream>
#include <random>

using namespace varn;
using namespace test;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

constexpr int kSide = 58, kShore = 24;

// The whole course of a fight hangs on the order of the draws. A draw added or removed anywhere
// gives every seed a different fight. The numbers of mt19937 are fixed by the C++ standard, and
// the plain remainder keeps library distributions, which may differ, out of it.
class Dice {
public:
    explicit Dice(uint32_t seed) : m_numbers(seed) {}
    // Both ends are included: between(-2, 3) takes a remainder of 6 and gives -2 to 3. most must
    // not be below least, as the divisor could become 0.
    int between(int least, int most) { return least + static_cast<int>(m_numbers() % static_cast<uint32_t>(most - least + 1)); }
    bool oneIn(int chances) { return between(1, chances) == 1; }
    // The list must not be empty, since between(0, -1) has nothing to divide by. std::next lets it
    // work on maps as well, where the result is a copy of the whole pair.
    template <class List>
    auto pickFrom(const List& list)
    {
        return *std::next(list.begin(), between(0, static_cast<int>(list.size()) - 1));
    }
    // Needed beside pickFrom() because a list in braces does not tell a plain template parameter
    // its type.
    template <class T>
    T pick(std::initializer_list<T> list)
    {
        return pickFrom(list);
    }

private:
    std::mt19937 m_numbers;
};

// All the work is done in the constructor and the result stays in the plan's input, so the object
// itself can be thrown away at once. The steps share the dice, the counter of ids and the set of
// cells already built on.
class RandomInput {
public:
    RandomInput(Dice& dice, BattlePlan& plan) : m_dice(dice), m_plan(plan), m_input(plan.input)
    {
        using namespace BattleType;
        msg::SCBattleInfo& input = plan.input;
        // Removes what the fixture or an earlier fight left, so that a seed gives the same input
        // whatever was fought before it.
        input.Clear();
        // Repeated entries are weights: three fights in seven are City and two are Sea.
        input.set_battletype(dice.pick({City, City, City, Sea, Sea, NpcAttack, Boss}));
        m_atSea = input.battletype() == Sea;
        input.set_stageid(m_atSea ? kCoast : kLand);
        input.set_durtime(dice.between(30, 120));
        input.set_summoningunitprefix("new");
        input.mutable_attacker()->set_command(dice.between(0, 150));
        // command() picks from these skills without asking whether there are any, so at least one
        // row of the content must pass.
        for (const auto& [sn, skill] : ConfSkill::m_rows)
            if (skill.level == 2 && skill.nextLevelSn != 0) input.add_skills(sn);
        // The boss comes before the base, because it claims its cells and place() then keeps the
        // buildings off them.
        if (input.battletype() == Boss) addBoss();
        addBase();
        for (int troops = dice.between(1, 8); troops > 0; --troops) input.battletype() == NpcAttack ? addWave() : addTroop();
        if (dice.oneIn(2)) fillSuperWeapon(*input.mutable_atksuperweapon(), "colossus");
        if (dice.oneIn(4)) fillSuperWeapon(*input.mutable_defsuperweapon(), "guardian");
    }

private:
    // The dash keeps ids apart when a soldier's number is added to that of his troop. Without it,
    // soldier 12 of u1 and soldier 2 of u11 would both be u112.
    std::string newId() { return "u" + std::to_string(++m_ids) + "-"; }
    int anyActor(bool ships)
    {
        return contentActor(ships ? m_dice.pick({4, 13, 14, 15, 16}) : m_dice.pick({1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12}),
                            m_dice.between(1, 5));
    }

    // Buildings do not overlap, but may touch and shut others in.
    msg::DBattleBuilding* place(int sn, int x, int y)
    {
        const int size = rowOf<ConfBuilding>(sn)->width;
        std::set<std::pair<int, int>> cells;
        // Counts through the square line by line: with a size of 3, i = 5 is the cell (x + 1, y +
        // 2).
        for (int i = 0; i < size * size; ++i) cells.emplace(x + i / size, y + i % size);
        if (std::ranges::any_of(cells, [&](const auto& cell) { return m_taken.contains(cell); })) return nullptr;
        m_taken.merge(cells);
        return &m_plan.armedBuilding(newId(), sn, x, y);
    }

    void addBase()
    {
        using namespace BuildingType;
        // At sea the base moves inland with its size, so that its first row is 24 + 3 = 27 for any
        // reach. With the largest reach of 14 the middle is row 41 and the outermost wall row 55,
        // still on the map.
        const int reach = m_dice.between(5, 14), middleY = m_atSea ? kShore + 3 + reach : kSide / 2;
        const auto somewhere = [&](int type, int level) {
            const int x = kSide / 2 + m_dice.between(-reach, reach), y = middleY + m_dice.between(-reach, reach - 2);
            return place(contentBuilding(type, level), x, y);
        };
        // The headquarters goes first, when nothing but a boss can be in its way. What follows is
        // left out where it would overlap.
        somewhere(BuildingType::Headquarters, m_dice.between(1, 5));
        // A ring takes the cells whose larger distance from the middle, across or down, equals the
        // radius: 24 for a radius of 3. Where something stands already the wall is missing and the
        // building closes the ring.
        for (int rings = m_dice.between(0, 2); rings > 0; --rings) {
            const int radius = m_dice.between(3, reach);
            for (int x = -radius; x <= radius; ++x)
                for (int y = -radius; y <= radius; ++y)
                    if (std::max(std::abs(x), std::abs(y)) == radius)
                        place(contentBuilding(BuildingType::Wall, 1), kSide / 2 + x, middleY + y);
        }
        for (int mines = m_dice.between(0, 8); mines > 0; --mines) somewhere(m_dice.pick({GroundMine, AirMine}), 1);
        for (int count = m_dice.between(0, 40); count > 0; --count) {
            const int type = m_dice.pick(
                {GunTower, BuildingType::Cannon, Mortar, FlameThrower, Flak, Dome, RallyFlag, GoldMine, GoldStore, OilStore, Barracks});
            // Just a building that found room is equipped, as a failed place() returns null.
            if (msg::DBattleBuilding* building = somewhere(type, m_dice.between(1, 3))) equip(*building);
        }
        if (!m_atSea) return;
        // The battery stands on the shore itself, three rows before the base begins, and its
        // guards are ships.
        if (const msg::DBattleBuilding* battery = place(contentBuilding(BeachGuard, 1), m_dice.between(5, 50), kShore))
            guard(*battery, true);
    }

    void equip(msg::DBattleBuilding& building)
    {
        building.set_destroypoint(m_dice.between(0, 3));
        // Rare states are mixed in: one building in twelve is being upgraded, and one in twenty
        // starts with no hp at all.
        building.set_buildingstatus(m_dice.oneIn(12) ? BuildingStatus::Upgrading : 0);
        if (m_dice.oneIn(20)) building.set_hp(0);
        if (building.type() == BuildingType::RallyFlag) guard(building, false);
        if (m_dice.oneIn(6))
            fillHero(*m_input.mutable_defencer()->mutable_battleherogarrison()->add_defenseheros()).set_buildingtype(building.type());
        if (!BuildingType::isDefence(building.type()) || m_dice.oneIn(2)) return;
        auto& cores = *m_input.add_defensebuildingequips();
        cores.set_buildingid(building.id());
        // The kind and the star are drawn once, so that the three cores of a building are alike.
        const int kind = m_dice.pickFrom(ConfBuildingCore::m_rows).first, star = m_dice.between(1, 3);
        for (int i = 0; i < 3; ++i) cores.add_equipcores()->set_confid(kind), cores.mutable_equipcores(i)->set_star(star);
    }

    void guard(const msg::DBattleBuilding& home, bool ships)
    {
        const int sn = anyActor(ships);
        auto& troop = m_plan.defenders(newId(), home.id(), sn, m_dice.between(1, 4));
        for (auto& soldier : *troop.mutable_soldiers()) soldier.set_patrolstate(m_dice.between(0, 1));
    }

    // A template because the heroes of buildings and those of troops are messages of different
    // types. The ids come from the same counter as those of the units, so no two heroes share one.
    template <class Hero>
    Hero& fillHero(Hero& hero)
    {
        hero.set_heroid(++m_ids);
        hero.set_confid(m_dice.between(1, 6));
        hero.set_star(m_dice.between(1, 3));
        return hero;
    }

    void addTroop()
    {
        // At sea one troop in three still consists of land or air units. On land the dice are not
        // thrown for this, as the condition stops at m_atSea.
        const int sn = anyActor(m_atSea && !m_dice.oneIn(3)), count = m_dice.between(1, 12);
        auto& troop = m_plan.troop(newId(), sn, count, m_dice.between(0, 2));
        // This number ties the hero and his unit to the troop, as both repeat it below.
        troop.set_buildingid(++m_ids);
        if (m_dice.oneIn(4)) troop.mutable_battleskin()->set_skinsn(m_dice.pick({101, 301, 999}));
        if (m_dice.oneIn(2)) return;
        auto& hero = fillHero(*m_input.mutable_attacker()->mutable_battleherogarrison()->add_troopheros());
        hero.set_buildingid(troop.buildingid());
        if (m_atSea) return;
        // His soldiers are made in a plan of their own and copied, so that m_input does not get
        // another troop of them.
        auto& inPerson = *m_input.add_herounits();
        inPerson.set_heroid(hero.heroid());
        inPerson.set_buildingid(troop.buildingid());
        *inPerson.mutable_actors() = BattlePlan().troop(newId(), contentActor(20, 1), 1).soldiers();
    }

    void addWave()
    {
        auto& wave = *m_input.mutable_npcbattleinfo()->add_npctroops();
        wave.set_id(newId());
        wave.set_attacktime(m_dice.between(0, 25));
        wave.set_attackdirection(m_dice.between(0, 9));
        // A wave may be empty, and its soldiers may arrive with 0 hp, so the battle must cope with
        // both.
        for (int count = m_dice.between(0, 10); count > 0; --count) {
            auto& unit = *wave.add_npcsoldiers();
            unit.set_id(newId());
            unit.set_sn(anyActor(false));
            unit.set_hp(m_dice.between(0, 2000));
            unit.set_allrate(m_dice.between(0, 50));
        }
    }

    void addBoss()
    {
        readText("id: 'boss' sn: 1 hp: 20000 pos { x: 26 y: 26 } weapones { sn: 911001 hp: 1 damagePH1: 90 pos { x: 4.5 y: 1.5 } }"
                 "weapones { sn: 921001 hp: 1 damagePH1: 30 pos { x: 1.5 y: 1.5 } }",
                 *m_input.mutable_bossbattleinfo()->mutable_bossunit());
        // Claims the six by six cells from (26, 26) to (31, 31), where the boss stands.
        for (int i = 0; i < 36; ++i) m_taken.emplace(26 + i / 6, 26 + i % 6);
    }

    void fillSuperWeapon(msg::DBattleSuperWeapon& weapon, const std::string& id)
    {
        readText("sn: 1 star: 2 skinSn: 1 exList { sn: 1 star: 1 } pos { x: 8 y: 50 } battleId: '" + id + "'", weapon);
    }

    Dice& m_dice;
    BattlePlan& m_plan;
    msg::SCBattleInfo& m_input;
    // Has no value until the constructor sets it from the battle type. That must happen before the
    // steps that build the base and the troops read it.
    bool m_atSea;
    int m_ids = 0;
    std::set<std::pair<int, int>> m_taken;
};

// Every number of a message is one, and every unit that it names is noted.
void inspect(const Message& message, std::set<std::string>& named)
{
    const auto& reflection = *message.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    // Lists just the fields that are set, so that an absent name or number is not looked at.
    reflection.ListFields(message, &fields);
    for (const FieldDescriptor* field : fields) {
        // Lists of messages are descended into. Lists of plain values have no message type, so the
        // loop ends before it starts and they are not checked.
        if (field->is_repeated()) {
            for (int i = 0; field->message_type() && i < reflection.FieldSize(message, field); ++i)
                inspect(reflection.GetRepeatedMessage(message, field, i), named);
        } else if (field->message_type()) {
            inspect(reflection.GetMessage(message, field), named);
        } else if (field->type() == FieldDescriptor::TYPE_FLOAT) {
            EXPECT_TRUE(std::isfinite(reflection.GetFloat(message, field))) << message.ShortDebugString();
        } else if (field->type() == FieldDescriptor::TYPE_STRING && field->name() != "troopid") {
            // Every single string but troopid counts as the name of a unit. A new string field
            // that names something else has to be exempted here, or its message in
            // checkMessages().
            named.insert(reflection.GetString(message, field));
        }
    }
}

// A fight draws its input from a seed, then alternates random commands with frames of random
// length until the battle is over, and can check the units after each frame. checkMessages()
// afterwards judges the whole record of what was sent.
class RandomBattle : public BattleTest {
protected:
    void SetUp() override
    {
        BattleTest::SetUp();
        useContent();
    }

    // To its end, or until it is removed.
    void fight(uint32_t seed, bool checked = true)
    {
        Dice dice(seed);
        RandomInput(dice, *this);
        // Fights may follow each other in one test, and the ids of units repeat, so old positions
        // and idle counts must go.
        m_lastDeed.clear();
        // Never empty, as command() picks from it. "none" also serves as the id of a use that does
        // not exist.
        m_skillUses = {"none"};
        field.speed = dice.pick({1.0f, 1.0f, 2.0f});
        ASSERT_TRUE(begin(seed));
        // One fight in four may draw frames of 0.6 seconds; in the others the same slot of the
        // list gives 0.1.
        const bool coarse = dice.oneIn(4);
        while (battle.getState() == FightServer::State::Running && !HasFailure()) {
            ASSERT_LE(battle.getTime(), static_cast<float>(input.durtime()));
            // Most of the army should land early: during the first 8 seconds every second frame
            // brings a command on average, later one in 25.
            if (dice.oneIn(battle.getTime() < 8 ? 2 : 25)) command(dice);
            // Frames of no length are among the usual ones, and about one in 3000 lasts 12
            // seconds.
            frame(dice.oneIn(3000) ? 12 : dice.pick({0.0f, 0.001f, 1 / 60.0f, 1 / 30.0f, 0.07f, 0.1f, coarse ? 0.6f : 0.1f}));
            // A handler may have removed the battle during the frame, and then there are no units
            // left to check.
            if (checked && FightServer::Instance()) checkUnits();
        }
        // The rest of a large troop is still announced.
        for (int i = 0; i < 100; ++i) frame(0.1f);
    }

    void command(Dice& dice)
    {
        // Two cells beyond the map on each side, so that some commands miss it.
        const int x = dice.between(-2, kSide + 1), y = dice.between(-2, kSide + 1);
        const engine::Vec2 at = dice.oneIn(30) ? engine::Vec2(std::nanf(""), 1e30f) : centreOf({x, y});
        // The list is tested for emptiness first, because pickFrom() needs at least one entry. One
        // command in eight has no aim even so.
        const FightUnit* aim = units().getAllUnits().empty() || dice.oneIn(8) ? nullptr : dice.pickFrom(units().getAllUnits());
        const std::string target = aim ? aim->id() : "nobody";
        // Half of the aimed commands also use the place of their unit. In the rest, place and
        // target do not belong together.
        const engine::Vec2 place = aim && dice.oneIn(2) ? aim->position() : at;
        // One throw out of 100 decides: 55 drops, 7 super weapons, 4 of their skills, 10 shots of
        // aimed skills, 10 skills, 11 group orders, 2 pauses and 1 retreat. The parity of the same
        // number serves as the flag of a group order.
        const int order = dice.between(1, 100);
        // In battles against waves the player has no troops, so there is nothing to pick from and
        // the unknown id is sent.
        if (order <= 55)
            battle.CSTroopAdd(input.atksoldiers().empty() || order == 1 ? "nobody" : dice.pickFrom(input.atksoldiers()).id(), x, y);
        else if (order <= 62) battle.CSSuperWeaponAdd(x, y);
        else if (order <= 66) battle.CSSuperWeaponSkillStart(dice.oneIn(2) ? "colossus" : target);
        else if (order <= 76) battle.CSBattleSkillUseRequest(dice.pickFrom(m_skillUses), place.x, place.y);
        else if (order <= 86) useSkill(order == 77 ? 0 : dice.pickFrom(input.skills()), place, target);
        else if (order <= 97) battle.CSBattleGroupOperation(dice.between(-2, 3), order % 2, place.x, place.y, target);
        else if (order <= 99) battle.CSBattlePause(0.3f);
        else if (battle.getTime() > 15) battle.CSFightRetreat();
    }

    void useSkill(int sn, const engine::Vec2& at, const std::string& target)
    {
        battle.CSBattleSkillUse(sn, sn % 2, cellOf(at).x, cellOf(at).y, at.x, at.y, target);
        msg::SCBattleSkillUse answer;
        // The command itself may end with the battle removed by a handler, hence the first test.
        // The id is kept even if the skill was refused, as command() is meant to send bad ids too.
        if (FightServer::Instance() && answer.ParsePartialFromString(record.back().bytes)) m_skillUses.push_back(answer.id());
    }

    void checkUnits()
    {
        for (FightUnit* fighter : units().getAllUnits()) {
            const FightUnitData& unit = *fighter->data;
            ASSERT_TRUE(unit.hp >= 0 && unit.hp <= unit.maxHp) << unit.id;
            ASSERT_TRUE(std::isfinite(unit.x) && std::isfinite(unit.y)) << unit.id;
            // Passes over healers and those who have changed sides, in either direction: the side
            // in the data and that of the fighter must both be the attacker's.
            if (fighter->isActor() && unit.isAtker && fighter->isAtker() && !unit.isDoctor) checkBusy(*fighter);
        }
    }

    // An attacker that has neither moved nor shot for long must have nothing that it could get at.
    void checkBusy(FightUnit& unit)
    {
        constexpr int kPatience = 300; // frames
        // The first look at a unit creates its entry with a count of 0. Both names refer into the
        // map, so that what is assigned below is remembered.
        auto& [position, idle] = m_lastDeed[unit.id()];
        const bool excused = unit.actionStatus == FightUnit::Status::Attack || unit.isInImmobilize() || unit.isOutOfControl() ||
                             unit.inRetreat || unit.data->hide;
        // exchange() stores the new position and hands back the old one, so one line both compares
        // and remembers.
        const bool moved = std::exchange(position, unit.position()) != unit.position();
        idle = moved || excused || field.held ? 0 : idle + 1;
        // The search floods the map and is dear, so it runs at 300 idle frames, at 600 and so on,
        // not in each frame between.
        if (idle == 0 || idle % kPatience != 0) return;
        const FightUnit* target = reachableTarget(unit);
        // The text after the macro is evaluated just when the check fails, and then target is not
        // null.
        EXPECT_FALSE(target) << unit.id() << " (" << unit.data->sn << ") idles at " << unit.data->xgrid << ", " << unit.data->ygrid
                             << " at " << battle.getTime() << " and could get at " << target->id() << " at " << target->data->xgrid << ", "
                             << target->data->ygrid << "; it aims at '" << unit.attackTargetId.id() << "', waits for path "
                             << static_cast<int>(unit.pathKind) << ", blocked " << unit.blockedByUnit << " by " << unit.blockPosition.x / 80
                             << ", " << unit.blockPosition.y / 80 << " type " << input.battletype();
    }

    // A building in range of any cell that the unit can walk or shoot its way to.
    const FightUnit* reachableTarget(const FightUnit& unit)
    {
        // A unit that does not go for buildings in the first place may stand idle, so nothing
        // counts as reachable for it.
        if (!(unit.data->primaryTargetMask & TargetMask::Buildings)) return nullptr;
        std::vector<std::pair<int, int>> front{{unit.data->xgrid, unit.data->ygrid}};
        std::set<std::pair<int, int>> seen(front.begin(), front.end());
        for (size_t next = 0; next < front.size(); ++next) {
            // A copy, not a reference: front grows within this loop, and its memory may move. The
            // index stays valid for the same reason.
            const auto [x, y] = front[next];
            for (const FightUnit* other : units().getFighters(false))
                if (other->data->type == UnitType::Building && !other->isDie() && !other->buffData->isUnusableTarget() &&
                    other->position().distance(centreOf({x, y})) < unit.getRange())
                    return other;
            for (const BALocation& cell : FightDataManager::getAreaAroundGrids(x, y, 1, 1))
                if (!(world().getPlaceData(cell.x, cell.y) & ~CellBit::Wall) &&
                    battle.getBattleInfo().checkInAreaRect(cell.x, cell.y, unit.data->areaValue) && seen.emplace(cell.x, cell.y).second)
                    front.emplace_back(cell.x, cell.y);
        }
        return nullptr;
    }

    void checkMessages()
    {
        // Their ids are those of troops, skills, bullets or the battle; a refused skill repeats the place that it was given.
        const std::set<int> aboutNoUnit{
            MsgId::SCBattleInfo,  MsgId::SCFightBegin,   MsgId::SCTroopAdd,       MsgId::SCTroopRetreated,
            MsgId::SCHeroUnitAdd, MsgId::SCFightRetreat, MsgId::SCBattleSkillUse, MsgId::SCBattleSkillUseRequest};
        // The empty name counts as known, because it stands for no unit.
        std::set<std::string> added{""}, named, dead;
        for (const Said& entry : record) {
            const std::unique_ptr<Message> message(messageOfId(entry.id)->New());
            message->ParsePartialFromString(entry.bytes);
            // The message must have all its required fields. The battle info is exempt.
            ASSERT_TRUE(entry.id == MsgId::SCBattleInfo || message->IsInitialized()) << message->ShortDebugString();
            // Shots have ids of their own which later messages may name, so they count as
            // introduced.
            if (const auto* shot = dynamic_cast<msg::SCFightAtk*>(message.get())) added.insert(shot->id());
            if (const auto* change = dynamic_cast<msg::SCFightHpChg*>(message.get())) ASSERT_LE(change->hp(), change->maxhp());
            // No unit may be reported dead twice.
            if (const auto* death = dynamic_cast<msg::SCFightDie*>(message.get()))
                ASSERT_TRUE(dead.insert(death->id()).second) << death->id();
            if (!aboutNoUnit.contains(entry.id))
                inspect(*message, entry.id == MsgId::SCFightUnitAdd || entry.id == MsgId::SCBossFightUnitAdd ? added : named);
        }
        // Compared after the whole record has been read. So each named unit must be announced at
        // some time, but not necessarily before it is first named.
        for (const std::string& id : named) EXPECT_TRUE(added.contains(id)) << id;
        EXPECT_EQ(said<msg::SCFightEnd>().size(), 1u);
    }

    std::string bytesOf(uint32_t seed)
    {
        // Without the checks, as just the bytes matter here. The report has to be generated before
        // the record is read.
        fight(seed, false);
        field.writer.generateReport();
        return std::string(field.writer.getRecord().content());
    }

private:
    // For each unit id, the position at the last look and the number of frames since it last did
    // something.
    std::map<std::string, std::pair<engine::Vec2, int>> m_lastDeed;
    std::vector<std::string> m_skillUses;
};

std::pair<uint32_t, uint32_t> seeds(uint32_t first, uint32_t last)
{
    // sscanf leaves alone what it cannot read: "5" changes the first seed and keeps the given last
    // one. Without the variable both stay as given.
    if (const char* range = std::getenv("BATTLE_SEEDS")) std::sscanf(range, "%u %u", &first, &last);
    return {first, last};
}

TEST_F(RandomBattle, EveryBattleEndsAndStaysSound)
{
    for (auto [seed, last] = seeds(1, 6); seed <= last && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        fight(seed);
        checkMessages();
        // What was under way at the end may still summon.
        for (const FightUnit* left : units().getAllUnits()) EXPECT_TRUE(left->data->isSummoning) << left->id();
    }
}

TEST_F(RandomBattle, AnyHandlerMayRemoveTheBattleOrGiveACommand)
{
    for (auto [seed, last] = seeds(1, 8); seed <= last; ++seed) {
        Dice dice(seed);
        // Counts the listed events over the whole fight. If it is higher than their number, the
        // battle is never removed and runs to its end.
        int countdown = dice.between(1, 1500);
        // Lives for one round of the loop. Its handler runs in the middle of the battle's own
        // work, wherever an event is sent.
        const EventLog meddler(
            {Event::SCFightAtk, Event::SCFightHpChg, Event::SCFightDie, Event::SCFightMove, Event::SCFightUnitAdd, Event::SCTriggerInfo,
             Event::SCBattleTargetChanged, Event::SCFightMoveSpeedChg, Event::SCEnableHeroSkill, Event::SCBattleSkillCommandChanged},
            [&](int, const EventArgs&) {
                // A command may send events itself and so come back here before it is done. As the
                // count goes on below zero, the battle is removed once at most.
                if (--countdown == 0) battle.remove();
                else if (dice.oneIn(40)) command(dice);
            });
        fight(seed, false);
        // Also proves that a removed battle is silent: one more event would take the count to -1,
        // and the two sides would differ.
        EXPECT_EQ(FightServer::Instance() == nullptr, countdown == 0) << seed;
    }
}

// The child is another process with another past, and its memory lies elsewhere.
TEST_F(RandomBattle, TheSameInputCommandsAndSeedGiveTheSameBytes)
{
    constexpr uint32_t kSeed = 3;
    const char* answerFile = std::getenv("BATTLE_BYTES");
    // Parent and child fight different battles first, so that their pasts are not alike when the
    // compared one starts.
    bytesOf(answerFile ? 1 : 2); // only a first battle shows its troops gradually
    const std::string bytes = bytesOf(kSeed);
    // The child ends here, with its bytes in the file. Without this branch it would start a child
    // of its own, and so on.
    if (answerFile) return static_cast<void>(std::ofstream(answerFile) << bytes);

    // Equal bytes mean little if hardly anything happened, so the fight must have had its share of
    // hits.
    EXPECT_GT(said<msg::SCFightHpChg>().size(), 100u);
    EXPECT_TRUE(bytesOf(kSeed) == bytes);
    // Another seed must give other bytes, or the comparison would prove nothing. The fight after
    // it shows that the different battle left no trace.
    EXPECT_TRUE(bytesOf(4) != bytes);
    EXPECT_TRUE(bytesOf(kSeed) == bytes);

    const std::filesystem::path file = folder / "bytes";
    // The link leads to the running test program itself, and the filter picks this very test. The
    // variable in front turns that run into the child.
    const std::string child = "BATTLE_BYTES='" + file.string() + "' '" + std::filesystem::read_symlink("/proc/self/exe").string() +
                              "' --gtest_filter=RandomBattle.TheSameInput* >/dev/null";
    ASSERT_EQ(std::system(child.c_str()), 0);
    std::ifstream answer(file);
    EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(answer), {}) == bytes);
}

} // namespace
