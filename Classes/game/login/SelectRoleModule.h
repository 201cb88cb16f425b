// The account's roles, highest level first; one of them enters the game.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

struct SeletRoleData {
    int32_t level = 0;
    std::string name;
    int64_t id = 0;
};

class SelectRoleItem : public IGridItem<DataGridSuper<SelectRoleItem, SeletRoleData>, SeletRoleData>, public IResponder {
public:
    using Grid = DataGridSuper<SelectRoleItem, SeletRoleData>;
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const SeletRoleData& role) override;
    void onBtn();
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;
};

class SelectRoleModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();
    bool goBack() override { return false; } // one of them must be chosen
    int64_t pickedRole() const { return m_roleId; }

private:
    void onBtnLogin();
    void onRolePicked(int64_t id) { m_roleId = id; }

    engine::WeakPtr<SelectRoleItem::Grid> m_grid;
    int64_t m_roleId = 0;
};

} // namespace varn
