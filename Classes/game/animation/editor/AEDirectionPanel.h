// The panels for records of which there is one for each direction, FA and ASA; such an id ends in "_" and its direction.
// Their fields are applied with a button, they step from one direction to the next and generate all of them, and the
// arrow keys, which repeat, nudge what is selected.
#pragma once

#include "game/animation/editor/AEPanel.h"

#include <optional>

namespace varn {

class FrameAnimation;

class AEDirectionPanel : public AEPanel {
protected:
    bool initPanel(const std::string& layout);
    void refresh(float dt) final;

    virtual bool differsFromStore() const = 0;
    virtual EditStatus checkEditData() const = 0;
    virtual void resetBtns(EditStatus status);
    virtual void dataToEdit() = 0;
    virtual void onEditOk() = 0;
    virtual void onSaveData() = 0;
    // How many files failed; nothing when the record's names are not of the form for it.
    virtual std::optional<int> generate(const std::string& idFormat, int mode) = 0;
    virtual void refuseGeneration(const char* why) { setErrorString(why); }
    virtual bool hasSelection() const = 0;
    virtual void nudge(const engine::Vec2& step) = 0;

    // In place of the earlier one.
    void showPreview(const FrameAnimationData& record);
    // "a_b_c" of "a_b_c_18_%d".
    static std::string stemOf(const std::vector<std::string>& pieces);

    engine::WeakPtr<FrameAnimation> m_preview;

private:
    void stepDirection(int (*step)(int mode, int direction));
    void onGenerate();
    void onKeyCode(engine::Key key);

    EditStatus m_status = EditStatus::Empty;
    engine::Key m_heldKey = engine::Key::None;
    float m_held = 0; // seconds
};

} // namespace varn
