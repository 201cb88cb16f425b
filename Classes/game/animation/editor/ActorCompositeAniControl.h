// The editor's panel for one part of an actor over all its actions: an action is chosen, and its item is added, updated
// or removed. A touch in the preview turns the part that way.
#pragma once

#include "game/animation/editor/AEPanel.h"
#include "game/animation/editor/AEPreview.h"

#include <optional>

namespace varn {

class ActorCompositeAniControl : public AEPanel {
public:
    bool init() override;

private:
    using Item = ActorCompositeAnimationItemData;
    // Of the item's fields against the item of the chosen action.
    enum class ItemStatus { Same, Differs, NoItem, FieldEmpty };

    const std::string& recordId() const override { return m_record.id; }
    void refresh(float dt) override;
    void onEdit();
    void reshow();
    void dataToActionBtns() const;
    void onActionSelect(int action);
    void dataToActionInfo() const;
    void reshowActor();
    void onPropChange() const;
    std::string getStandardFormat() const;

    std::vector<Item>::const_iterator itemOf(int action) const;
    bool hasItem(int action) const { return itemOf(action) != m_record.items.end(); }
    std::optional<Item> typedItem() const;
    ItemStatus checkAUDData() const;
    void addItem();
    void updateItem();
    void removeItem();
    void generateActor();

    ActorCompositeAnimationData m_record;
    int m_action = -1;
    engine::WeakPtr<ACAActor> m_preview;
};

} // namespace varn
