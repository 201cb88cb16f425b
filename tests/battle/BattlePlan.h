// The input of a battle, put together by hand from the rows that are loaded.
#pragma once

#include "game/battle/input/BattleTypes.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfWeapon.h"

#include <battle.pb.h>

namespace test {

// Rows of the sample content.
constexpr int contentActor(int category, int level) { return 1000 + category + 100 * (level - 1); }
constexpr int contentBuilding(int type, int level) { return type * 10000 + 1000 + level; }

class BattlePlan {
public:
    // With the hit points of its row. `damage` is that of a hit of either weapon.
    varn::msg::DBattleBuilding& building(const std::string& id, int sn, int x, int y, float damage = 10)
    {
        varn::msg::DBattleBuilding& entry = *input.add_buildings();
        entry.set_id(id);
        entry.set_sn(sn);
        entry.set_subtype(varn::BuildingSubtype::Building);
        entry.mutable_pos()->set_x(static_cast<float>(x));
        entry.mutable_pos()->set_y(static_cast<float>(y));
        entry.set_damageph1(damage);
        entry.set_damageph2(damage);
        if (const auto* row = varn::rowOf<varn::ConfBuilding>(sn)) {
            entry.set_type(row->buildingType1);
            entry.set_hp(row->hp);
        }
        return entry;
    }
    // With the damage of its weapon's row, as a server would send it.
    varn::msg::DBattleBuilding& armedBuilding(const std::string& id, int sn, int x, int y)
    {
        const auto* weapon = varn::rowOf<varn::ConfWeapon>(varn::rowOf<varn::ConfBuilding>(sn)->weapon1);
        varn::msg::DBattleBuilding& entry = building(id, sn, x, y, weapon ? weapon->damagePH.getVal() : 0);
        entry.set_dotdamage1(weapon ? weapon->dotDamage.getVal() : 0);
        return entry;
    }
    // Its soldiers are named after it, with numbers from 1.
    varn::msg::DBattleTroop& troop(const std::string& id, int sn, int count = 1, int group = 0)
    {
        return fill(*input.add_atksoldiers(), id, sn, count, group);
    }
    // They stand around that building.
    varn::msg::DBattleTroop& defenders(const std::string& id, const std::string& home, int sn, int count = 1)
    {
        input.add_defsoldiers()->set_belongid(home);
        return fill(*input.mutable_defsoldiers()->rbegin(), id, sn, count, 0);
    }

    varn::msg::SCBattleInfo input;

private:
    static varn::msg::DBattleTroop& fill(varn::msg::DBattleTroop& entry, const std::string& id, int sn, int count, int group)
    {
        entry.set_id(id);
        entry.set_actorsn(sn);
        entry.set_groupid(group);
        const auto* row = varn::rowOf<varn::ConfActor>(sn);
        for (int i = 1; i <= count; ++i) {
            varn::msg::DBattleActor& soldier = *entry.add_soldiers();
            soldier.set_id(id + std::to_string(i));
            soldier.set_sn(sn);
            soldier.set_groupid(group);
            soldier.set_hp(row ? row->hp.getVal() : 1);
        }
        return entry;
    }
};

} // namespace test
