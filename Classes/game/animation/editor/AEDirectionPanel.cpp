/*
 * Runs what the panels for direction records share. initPanel wires buttons and keys once; after
 * that refresh polls, comparing the fields with the record, switching the buttons when the status
 * changes and repeating a held key. Stepping and generating take the id apart at "_" and leave the
 * work on the record itself to the virtual methods.
 */
#include "game/animation/editor/AEDirectionPanel.h"

#include "game/animation/FrameAnimation.h"
#include "game/core/base/StringUtil.h"

namespace varn {

using engine::Key;

bool AEDirectionPanel::initPanel(const std::string& file)
{
    if (!AEPanel::initPanel(file)) return false;
    click("btn_save", [this] { onSaveData(); });
    click("btn_ok", [this] { onEditOk(); });
    click("btn_cancle", [this] { dataToEdit(); });
    click("btn_next", [this] { stepDirection(&AEDataManager::getNextDirection); });
    click("btn_pre", [this] { stepDirection(&AEDataManager::getPreDirection); });
    click("btn_gen_auto", [this] { onGenerate(); });
    listenToKeys(
        [this](Key key) {
            m_heldKey = hasSelection() ? key : Key::None;
            m_held = 0;
        },
        [this](Key key) {
            // The release itself nudges, so a short tap moves by one step. There is one held key,
            // so releasing another ends its repeat as well.
            m_heldKey = Key::None;
            onKeyCode(key);
        });
    setUnsaved(false);
    // refresh acts on a change of status, so the starting state of the buttons has to be set here.
    resetBtns(m_status);
    dataToEdit();
    return true;
}

void AEDirectionPanel::refresh(float dt)
{
    constexpr float kRepeatAfter = 0.5f, kRepeatEvery = 0.01f;
    if (const EditStatus status = checkEditData(); status != m_status) resetBtns(m_status = status);
    // In another status the mark keeps its last value.
    if (m_status == EditStatus::Same) setUnsaved(differsFromStore());
    if (m_heldKey == Key::None || (m_held += dt) <= kRepeatAfter) return;
    // Back to 0.49, so that a refresh of 0.016 seconds reaches 0.506 and repeats again; there is
    // at most one repeat a refresh.
    m_held = kRepeatAfter - kRepeatEvery;
    onKeyCode(m_heldKey);
}

void AEDirectionPanel::resetBtns(EditStatus status)
{
    enable("btn_save", status == EditStatus::Same);
    for (const char* button : {"btn_ok", "btn_cancle"}) enable(button, status == EditStatus::Differs);
}

void AEDirectionPanel::onKeyCode(Key key)
{
    if (hasSelection() && stepOf(key) != engine::Vec2()) nudge(stepOf(key));
}

void AEDirectionPanel::showPreview(const FrameAnimationData& record)
{
    if (m_preview) m_preview->removeFromParent();
    m_preview = FrameAnimation::create(record);
    area().addChild(m_preview);
    m_preview->play(0);
}

void AEDirectionPanel::stepDirection(int (*step)(int, int))
{
    const int mode = StringUtil::ParseInt(field("txt_next_inv"));
    const std::vector<std::string> pieces = StringUtil::Split(recordId(), "_");
    if (!AEDataManager::hasDirectionType(mode) || pieces.empty()) return;
    std::string id;
    // Of "a_b_c_18" this keeps "a_b_c_"; the last piece is then replaced by the neighbouring
    // direction.
    for (size_t i = 0; i + 1 < pieces.size(); ++i) id += pieces[i] + "_";
    id += std::to_string(step(mode, StringUtil::ParseInt(pieces.back())));
    write("txt_id", id);
    write("txt_aniId", id);
    onEditOk();
}

// Needs at least three pieces; onGenerate makes sure of four before it calls this.
std::string AEDirectionPanel::stemOf(const std::vector<std::string>& pieces) { return pieces[0] + "_" + pieces[1] + "_" + pieces[2]; }

void AEDirectionPanel::onGenerate()
{
    constexpr size_t kPiecesOfId = 4;
    const std::string mode = field("txt_next_inv");
    if (mode.empty()) return;
    if (isUnsaved() || m_status != EditStatus::Same) return refuseGeneration("Save current file first!");
    const std::vector<std::string> pieces = StringUtil::Split(recordId(), "_");
    const std::optional<int> failed =
        pieces.size() == kPiecesOfId ? generate(stemOf(pieces) + "_%d", StringUtil::ParseInt(mode)) : std::nullopt;
    // Tests for a value, not for zero: full success reports "0 files failed!", while a wrong
    // number of pieces and a refusal by generate both end in the other message.
    if (failed) setErrorString(engine::format("%d files failed!", *failed));
    else refuseGeneration("ID format wrong!");
}

} // namespace varn
