// The editor's panel for a whole actor: its parts, its two heights and its hot spot.
//
// A touch in the preview sets a height or adds a corner of the hot spot while that entry is on; else it drags the part
// whose origin it meets; else it turns the actor. Keys: the arrows nudge the selected part and Delete removes it; with
// Ctrl, up and down reorder it, and S saves.
#pragma once

#include "engine/node/Shapes.h"
#include "game/animation/editor/AEPanel.h"
#include "game/animation/editor/AEPreview.h"

namespace varn {

class ActorAnimationControl : public AEPanel {
public:
    bool init() override;

private:
    // Something that is entered by touches: its buttons are "btn_NAME_set", "_show" and "_hide".
    struct Entry {
        const char* name;
        bool on = false;
        engine::RefPtr<engine::DrawNode> drawing = {};
    };

    const std::string& recordId() const override { return m_record.id; }
    void refresh(float dt) override;
    void onEdit();
    void onSaveData();
    void reshow();
    void attachPart(size_t index);
    std::string partTree() const;
    void addPart(int32_t kind);
    void onAction(int action);

    void initEntry(Entry& entry);
    void setEntry(Entry& entry, bool on);
    void setHeight(const Entry& entry, float& height, float value);
    // False while neither height is being entered.
    bool enterHeight(engine::Touch* touch);

    void onEditTouchBegan(engine::Touch* touch);
    void onEditTouchMoved(engine::Touch* touch);
    void onEditTouchEnded(engine::Touch* touch);
    void turnTo(engine::Touch* touch);
    void onKeyCode(engine::Key key);

    bool hasSelection() const { return m_selected < m_previews.size(); }
    void selectActor(size_t index);
    void moveSelected(const engine::Vec2& position);
    void swapItem(size_t other);
    void onItemDelete();
    void renumber();
    void updateActorInfo() const;

    static constexpr size_t kNone = static_cast<size_t>(-1);

    ActorAnimationData m_record;
    std::vector<engine::RefPtr<AAActor>> m_previews; // one for each part
    size_t m_selected = kNone;
    int m_action = -1;
    Entry m_hotSpot{"hs"}, m_weaponHeight{"wh"}, m_barHeight{"hp"};
    bool m_ctrlHeld = false;
    engine::Vec2 m_touchStart, m_partStart;
};

} // namespace varn
