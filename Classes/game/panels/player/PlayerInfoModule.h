// A player's card: who he is, what he has won, and his army. Whoever opens it says whose it is, with Event::OwnCardAsked or
// Event::ViewedCardAsked. The own one follows the player's record; another's is what the last look at his city told.
#pragma once

#include "game/model/city/MainCityModel.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn::msg {
class DHuman;
} // namespace varn::msg

namespace varn {

class ArmyDataItem : public IGridItem<DataGrid<ArmyDataItem, ArmyData>, ArmyData> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ArmyData& entry) override;
};

class PlayerInfoModule : public PanelModule {
    PANEL_CLASS
public:
    void updateMyView();
    void updateOtherPlayerView();
    void updateUserInfo(const msg::DHuman& human);

private:
    void showWhose(bool own);
    void showArmy(const std::vector<ArmyData>& army);

    engine::WeakPtr<DataGrid<ArmyDataItem, ArmyData>> m_army;
    bool m_own = false;
};

} // namespace varn
