// The card of one kind of unit among those that a building can train: what one costs, how many fit, or what is still missing.
#pragma once

#include "game/config/ConfTrain.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class ConfActor;

// It belongs to the building of the open ArmyProduceChangeModule. Its record names the level that is shown.
class ArmyItem : public IGridItem<DataGrid<ArmyItem, ConfTrain>, ConfTrain> {
public:
    using GridItem::root; // for the tutorial
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ConfTrain& row) override;

protected:
    virtual bool isOfLandingShip() const { return false; }
    // The level that the building gets, given the one that is researched.
    virtual const ConfActor& trainedLevel(const ConfActor& researched) { return researched; }
    virtual void setArmyData(const ConfActor& unit);
    virtual void onLockArmy();

    void lockByLevel(const ConfActor& unit);
    void lockByActivation(const ConfActor& unit, const char* key);
    void lock(const std::string& reason);

    bool m_locked = false;

private:
    void showLock();
    void onBtn();
    void onBtnInfo();

    int64_t m_buildingId = 0;
    int32_t m_count = 0;
};

// The dock limits the kinds and their levels; the limit is shown in turn with the stars.
class ArmyItemLandingShip : public ArmyItem {
public:
    using ArmyItem::ArmyItem;

protected:
    bool isOfLandingShip() const override { return true; }
    const ConfActor& trainedLevel(const ConfActor& researched) override;
    void setArmyData(const ConfActor& unit) override;
    void onLockArmy() override {}

private:
    void starAni();

    int32_t m_levelCap = 0;
    bool m_showsStars = true;
};

} // namespace varn
