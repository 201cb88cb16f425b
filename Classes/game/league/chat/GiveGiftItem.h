// A gift in the chat window's list. It is free for a while and costs diamonds afterwards.
#pragma once

#include "game/model/ChatModel.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

// Empty for what cannot be given.
std::string giftIcon(int32_t resourceType);

class GiveGiftItem : public IGridItem<DataGridSuper<GiveGiftItem, GiveGiftData>, GiveGiftData> {
public:
    using Grid = DataGridSuper<GiveGiftItem, GiveGiftData>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const GiveGiftData& gift) override;

private:
    void updateView();
    // Tells the player when there is none.
    bool hasRoom() const;
    void onBtnClick();
    void onBtnOutClick();
};

} // namespace varn
