// A row of the server list.
#pragma once

#include "game/config/ServerConfig.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

class ServerItem : public IGridItem<DataGridSuper<ServerItem, ServerData>, ServerData> {
public:
    using Grid = DataGridSuper<ServerItem, ServerData>;
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ServerData& server) override;
    static void showState(const PanelPart& badges, const std::string& state);
    // A tap that picks a server; a drag over the button is none.
    static void pick(engine::Widget* button, const std::string& serverId);

private:
    void onBtn1(engine::Widget* button) { pick(button, m_data.id); }
};

} // namespace varn
