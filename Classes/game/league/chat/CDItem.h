// A call for help in the chat window's list. The cell counts its time down; the model ends the call.
#pragma once

#include "game/model/ModelUtil.h"
#include "game/ui/list/DataGridSuper.h"

#include <memory>

namespace varn::msg {
class DLeagueEvent;
} // namespace varn::msg

namespace varn {

// The list's own copy: the model may drop its record before the list is filled again.
using HelpCall = std::shared_ptr<const msg::DLeagueEvent>;

class CDItem : public IGridItem<DataGridSuper<CDItem, HelpCall>, HelpCall>, public IProcess {
public:
    using Grid = DataGridSuper<CDItem, HelpCall>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const HelpCall& call) override;
    void process(float dt) override;

private:
    void showTime();
    void onBtnClick();

    int64_t m_workLeft = 0; // milliseconds
    PassedTime m_passed;
};

} // namespace varn
