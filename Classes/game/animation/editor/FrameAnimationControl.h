// The editor's panel for a sequence of pictures. Dragging the picture, or the arrow keys after a click on it, move its
// anchor, which lies on the cross.
#pragma once

#include "game/animation/editor/AEDirectionPanel.h"

namespace varn {

class FrameAnimationControl : public AEDirectionPanel {
public:
    bool init() override;

private:
    const std::string& recordId() const override { return m_record.id; }
    bool differsFromStore() const override { return store().isUnsaved(m_record); }
    EditStatus checkEditData() const override;
    void dataToEdit() override;
    void onEditOk() override;
    void onSaveData() override { save(m_record); }
    std::optional<int> generate(const std::string& idFormat, int mode) override;
    void refuseGeneration(const char* why) override { setErrorString(why, kShortMessage); }
    bool hasSelection() const override;
    void nudge(const engine::Vec2& step) override;

    FrameAnimationData typedRecord() const;
    void dataToShow();
    bool onEditTouchBegan(engine::Touch* touch);
    void onEditTouchMoved(engine::Touch* touch);
    void setPreviewAnchor(const engine::Vec2& anchor);

    FrameAnimationData m_record;
    bool m_selected = false;
    engine::Vec2 m_dragStart, m_anchorAtStart;
};

} // namespace varn
