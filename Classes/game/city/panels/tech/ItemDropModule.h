// Where an item can be won: the first fortresses that drop it, each with the way there or the reason why it is not open yet.
#pragma once

#include "game/ui/PanelModule.h"

#include <vector>

namespace varn {

class ConfFortress;

class ItemDropModule : public PanelModule {
    PANEL_CLASS
    Frame frame() const override { return Frame::Centred; }

public:
    void show() override;
    void setData(int32_t itemSn);

private:
    void updateView();
    void onBtnGoFortress(size_t index);

    std::vector<const ConfFortress*> m_fortresses;
};

} // namespace varn
