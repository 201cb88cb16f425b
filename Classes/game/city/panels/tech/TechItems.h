// The cells of the research screen.
#pragma once

#include "game/city/panels/tech/ExperienceBar.h"
#include "game/config/ConfTech.h"
#include "game/config/ConfTechnologyType.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class ConfActor;
class ConfBuilding;
class ConfSkill;
class ConfTechnology;

// A technology at the player's level, with its stars or how far its activation is.
class TechItem : public IGridItem<DataGrid<TechItem, ConfTech>, ConfTech> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ConfTech& tech) override;

private:
    void showSoldier(const ConfActor& unit);
    void showBuilding(const ConfBuilding& building);
    void showSkill(const ConfSkill& skill);
    void showMaterial(int32_t item, int32_t needed, bool usable);
    void onBtnInfo();
};

// A military technology, which the player feeds with zhanji. The bar of the cell that asked climbs to the answer, or to its
// end when a level was gained.
class TachnologyItem : public IGridItem<DataGrid<TachnologyItem, ConfTechnologyType>, ConfTechnologyType> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ConfTechnologyType& type) override;
    void updateView(bool upgraded);

private:
    void readLevel();
    void showOffer();
    float percent() const;
    void rest();

    const ConfTechnology* m_pLevelConf = nullptr;
    int32_t m_nExp = 0;
    std::optional<ExperienceBar> m_bar;
};

} // namespace varn
