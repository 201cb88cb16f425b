// The battle that is measured, on the tables of the sample content: 100 buildings, 30 of them towers, 150 walls and 40
// defenders on patrol, against a mixed army that comes from all four sides.
//
// Both sides are tougher than their rows say, so that after half a minute nearly all attackers are still in the fight
// and the base still stands. Its toughness grows with the army: it falls at the same pace before any number.
#pragma once

#include "game/model/Types.h"
#include "tests/battle/BattlePlan.h"

namespace test {

struct LargeBattle : BattlePlan {
    struct Drop {
        std::string troopId;
        int x, y;
    };

    // In tens.
    explicit LargeBattle(int attackers = 200) : m_attackers(attackers)
    {
        input.set_battleid(1);
        input.set_stageid(2);
        input.set_battletype(varn::BattleType::City);
        input.set_durtime(600);
        input.set_summoningunitprefix("new");
        addBuildings();
        addWalls();
        for (int number = 0; number < attackers / kTroopSize; ++number) addAttackers(number);
    }

    std::vector<Drop> drops;

private:
    static constexpr int kLevel = 3, kTroopSize = 10, kFirst = 9, kPitch = 4;
    int m_attackers;

    void addBuildings()
    {
        using namespace varn::BuildingType;
        constexpr int kTowers[] = {GunTower, Cannon, Mortar, FlameThrower, Flak, Dome};
        constexpr int kOthers[] = {GoldMine, GoldStore, OilPump, OilStore, SteelWorks, Radar, SteelStore};
        constexpr int kGuards[] = {1, 2, 5, 3}; // riflemen, gunners, rocketeers, tanks
        size_t towers = 0, flags = 0;
        for (int i = 0; i < 100; ++i) {
            const int column = i / 10, row = i % 10;
            const bool flag = (column == 2 || column == 7) && (row == 2 || row == 7);
            const bool tower = !flag && towers < 30 && (column + 2 * row) % 3 == 1;
            const int type = flag ? RallyFlag : tower ? kTowers[towers++ % 6] : kOthers[i % 7];
            auto& entry =
                armedBuilding("b" + std::to_string(i), contentBuilding(type, kLevel), kFirst + kPitch * column, kFirst + kPitch * row);
            entry.set_hp(entry.hp() * m_attackers / 16);
            if (!flag) continue;
            auto& guards = defenders(entry.id() + "-", entry.id(), contentActor(kGuards[flags++], kLevel), kTroopSize);
            for (auto& guard : *guards.mutable_soldiers()) guard.set_patrolstate(1), guard.set_hp(guard.hp() * m_attackers / 20);
        }
    }

    // In the lanes between the buildings: a ring, and a part of a line across it.
    void addWalls()
    {
        constexpr int kLow = kFirst + 3, kHigh = kLow + 8 * kPitch, kMiddle = kLow + 4 * kPitch;
        for (int x = kLow; x <= kHigh; ++x)
            for (int y = kLow; y <= kHigh; ++y)
                if (x == kLow || x == kHigh || y == kLow || y == kHigh || (x == kMiddle && y <= kLow + 22))
                    building("w" + std::to_string(x * 100 + y), contentBuilding(varn::BuildingType::Wall, kLevel), x, y);
    }

    void addAttackers(int number)
    {
        // Riflemen, gunners, tanks, rocketeers, medics, snipers, jeeps, artillery, riflemen, gunships.
        constexpr int kKinds[] = {1, 2, 3, 5, 6, 7, 8, 9, 1, 11};
        auto& squad = troop("t" + std::to_string(number) + "-", contentActor(kKinds[number % 10], kLevel), kTroopSize, number % 3);
        for (auto& soldier : *squad.mutable_soldiers()) soldier.set_hp(soldier.hp() * 10);
        const int along = 6 + number / 4 * 19 % 46, edge = number % 2 ? 3 : 54;
        drops.push_back(number % 4 < 2 ? Drop{squad.id(), along, edge} : Drop{squad.id(), edge, along});
    }
};

} // namespace test
