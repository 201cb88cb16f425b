// Names and describes one reward. A panel with reward icons makes one, keeps it as its child, and shows it again and again.
// It stands where the panel does.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

struct ItemStruct {
    static constexpr int32_t kCurrency = 1; // any other kind is an item
    int32_t kind = 0;
    int32_t id = 0; // of the item; of a currency as rewards number it, see ItemUtil::currencyOf()
    int64_t count = 0;
};

class ItemTipsModule : public PanelModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(ItemTipsModule)
    void show() override { setVisible(true); }
    bool goBack() override { return setVisible(false), true; }
    void setData(const ItemStruct& entry);

protected:
    Frame frame() const override { return Frame::None; }
};

} // namespace varn
