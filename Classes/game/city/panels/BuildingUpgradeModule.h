// The next level of a building, or of several walls of one level: what it brings and unlocks, what it costs or still
// needs, and the two ways to get it. It waits for no answer; what the server changes meanwhile shows in it.
#pragma once

#include "game/city/panels/BuildingRows.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class ActorAnimation;

// A type of building that the next headquarters allows more of.
class BuildingUnlockItem : public IGridItem<DataGrid<BuildingUnlockItem, LimitGain>, LimitGain> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const LimitGain& gain) override;
};

class BuildingUpgradeModule : public PanelModule {
    PANEL_CLASS
public:
    void setData(const BuildingData& building);
    void setDatas(const std::vector<BuildingData*>& walls);
    ActorAnimation* getIconImage() const;
    // Close up, in place of the building's own picture and numbers.
    void showUnlockedBuilding(int32_t buildingType);
    bool goBack() override;

    // What is to be raised. Dialogs and builders answer when the panel has gone, so they hold a copy.
    struct Order {
        std::vector<int64_t> ids;
        int32_t sn = 0; // the row that they have now
        bool walls = false;
        int32_t count() const { return static_cast<int32_t>(ids.size()); }
        bool operator==(const Order&) const = default;
    };

private:
    // What the player's state makes of it.
    struct Offer {
        enum Lock { None, PlayerTooLow, BaseTooLow, AtWork } lock = None;
        std::vector<int32_t> lacking; // currencies
        bool operator==(const Offer&) const = default;
    };

    void setOrder(Order order);
    void updateView(const ConfBuilding& row);
    Offer offerOf(const ConfBuilding& row) const;
    void showOffer(const ConfBuilding& row);
    void followNews();
    void updateUnlockLIst(const ConfBuilding& row, const ConfBuilding& next);
    template <class Row>
    void fillSlots(const std::vector<const Row*>& rows, const char* iconFormat);
    void showOwnPicture(bool shown);
    void onBuildingChanged(BuildingData* building);
    void onBtnUpdate();
    void onBtnComplete();

    Order m_order;
    Shown<Offer> m_offer;
    std::string m_unlocksTitle; // as the layout has it; a skill's condition may take its place
    engine::WeakPtr<ActorAnimation> m_model;
    engine::WeakPtr<DataGrid<BuildingUnlockItem, LimitGain>> m_gains;
};

} // namespace varn
