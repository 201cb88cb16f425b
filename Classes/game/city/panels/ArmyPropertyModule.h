// Where the number in a property line comes from: the base value, and what each source adds.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"
#include "game/ui/touch/ClosedByTouch.h"

namespace varn {

struct PropertyQuestion;

class ArmyPropertyItem : public IGridItem<DataGrid<ArmyPropertyItem, std::string>, std::string> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const std::string& line) override { root().plain("txt_desc", line); }
};

class ArmyPropertyModule : public ClosedByTouch<PanelModule> {
    PANEL_CLASS
public:
    void show() override;
    bool goBack() override { return remove(), true; }
    void updateView(const PropertyQuestion& question);

protected:
    Frame frame() const override { return Frame::None; }

private:
    engine::WeakPtr<DataGrid<ArmyPropertyItem, std::string>> m_lines;
};

} // namespace varn
