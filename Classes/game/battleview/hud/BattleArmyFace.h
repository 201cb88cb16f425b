// The part of a display with which the attacker commands: a button for each troop, group and skill, the super weapon,
// and the command points that pay for skills. Buttons stand in rows of four, troops from the left, skills from the right.
#pragma once

#include "game/battleview/hud/BattleFaceItem.h"

#include <unordered_map>

namespace varn {

struct BattleTroopInfo;

class BattleArmyFace : public BattleFaceItem {
public:
    void doSkillClick(int index) override;
    void doSkillTypeClick(int32_t skillType) override;
    void doTroopClick(int index) override;
    BattleSkillItem* getSkillItem(int32_t skillType) const override;
    BattleTroopItem* getFirstBattleTroopItem() const override;
    engine::Node* getGroupNode(int32_t group) override;

protected:
    static constexpr size_t kButtonsInARow = 4;
    static constexpr float kButtonStep = 100;
    static float rowsOf(size_t buttons) { return std::ceil(static_cast<float>(buttons) / kButtonsInARow); }

    BattleArmyFace();
    ~BattleArmyFace() override;
    void updateArmy(const BattleInfo& info);
    virtual void addTroopItem(const BattleTroopInfo& troop);
    // Puts a new button into the row of troops, or under a node of its own. A null one is left out.
    void addToTroopRow(BattleTroopItem* item, const BattleTroopInfo& troop, int32_t defaultIcon);
    void enlist(BattleTroopItem& item, const BattleTroopInfo& troop, int32_t defaultIcon, const std::string& parent);
    // How high the groups stand above so many troops, and the points above so many skills.
    virtual float groupsHeight(size_t troops) const;
    virtual float pointsHeight(size_t skills) const;

private:
    struct Troop {
        engine::RefPtr<BattleTroopItem> item;
        int32_t alive;
    };

    static engine::Vec2 placeOf(size_t button);
    void setAtkGroupDatas(const BattleInfo& info);
    void updateSkillInfo(const BattleInfo& info);
    void updateSuperWeaponInfo(const BattleInfo& info);
    void setHeight(const std::string& path, float y);
    void showGroupSelected(int32_t group, bool selected);
    void doGroupBeginCD(int32_t group);
    void troopUnitDie(int64_t buildingId);
    void doCommandChange(int32_t points, const std::string& buildingId);
    bool flyPoints(int32_t gain, const std::string& buildingId);
    void showPoints();
    void showWhetherAffordable();

    std::vector<engine::RefPtr<BattleTroopItem>> m_troopItems;
    std::vector<engine::RefPtr<BattleSkillItem>> m_skillItems;
    std::unordered_map<int64_t, Troop> m_troops; // by their building
    int32_t m_points = 0;
};

} // namespace varn
