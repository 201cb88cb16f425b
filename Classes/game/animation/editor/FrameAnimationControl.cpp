/*
 * Edits the record of a picture sequence through text fields and through its anchor on the
 * preview. onEditOk turns the fields into a candidate, checks it, makes it the record and calls
 * dataToShow, which shows it and listens for touches. Dragging and the arrow keys both end in
 * setPreviewAnchor, which changes preview, record and fields together.
 */
#include "game/animation/editor/FrameAnimationControl.h"

#include "game/animation/FrameAnimation.h"
#include "game/core/base/StringUtil.h"

#include <cmath>

namespace varn {

using engine::Touch;
using engine::Vec2;

namespace {

using FA = FrameAnimationData;

// These two tables drive reading, comparing and writing alike, so a numeric field added here is
// covered by all three.
constexpr std::pair<const char*, int32_t FA::*> kWholeFields[] = {
    {"txt_frames", &FA::frames}, {"txt_reverse", &FA::reverse}, {"txt_preblank", &FA::preblank}};
constexpr std::pair<const char*, float FA::*> kRealFields[] = {
    {"txt_delay", &FA::delay}, {"txt_anchorX", &FA::anchorX}, {"txt_anchorY", &FA::anchorY}, {"txt_scale", &FA::scale}};
// The fields show three decimals, so a finer difference must not count as an edit: 0.1234 is shown
// as 0.123, and the gap of 0.0004 still gives Same.
constexpr float kFinestTyped = 0.001f;
// Anchors are fractions of the picture's size, so a step of 1 shifts it by a hundredth of its
// width or height.
constexpr float kAnchorStep = 0.01f;
constexpr uint8_t kDragged = 160, kOpaque = 255;

} // namespace

bool FrameAnimationControl::init()
{
    if (!initPanel("csd/ani/FrameAniControl.csb")) return false;
    drawCross();
    return true;
}

FrameAnimationData FrameAnimationControl::typedRecord() const
{
    FA typed;
    typed.id = field("txt_id");
    typed.image = field("txt_image");
    for (const auto& [path, member] : kWholeFields) typed.*member = StringUtil::ParseInt(field(path));
    for (const auto& [path, member] : kRealFields) typed.*member = StringUtil::ParseFloat(field(path));
    return typed;
}

AEPanel::EditStatus FrameAnimationControl::checkEditData() const
{
    if (const EditStatus status = statusOfId(); status != EditStatus::Same) return status;
    const FA typed = typedRecord();
    bool same = typed.image == m_record.image;
    for (const auto& [path, member] : kWholeFields) same &= typed.*member == m_record.*member;
    for (const auto& [path, member] : kRealFields) same &= std::fabs(typed.*member - m_record.*member) < kFinestTyped;
    return same ? EditStatus::Same : EditStatus::Differs;
}

void FrameAnimationControl::dataToEdit()
{
    write("txt_id", m_record.id);
    write("txt_image", m_record.image);
    for (const auto& [path, member] : kWholeFields) write(path, std::to_string(m_record.*member));
    for (const auto& [path, member] : kRealFields) write(path, engine::format("%.3f", m_record.*member));
}

// Another id loads its record, if it has one.
void FrameAnimationControl::onEditOk()
{
    FA candidate = typedRecord();
    const std::string id = candidate.id;
    if (id.empty()) return setErrorString(kNoId, kShortMessage);
    // Replaces the typed values with the stored ones; for an id without a record the typed values
    // go on as a new one.
    if (id != m_record.id) store().getFAData(id, candidate);
    // The %d takes the number of the picture: the id "tank" gives "tank_%d", whose first file is
    // "tank_0.png".
    if (candidate.image.empty()) candidate.image = id + "_%d";
    if (!AEDataManager::wouldLoad(candidate)) return setErrorString(kWrongCondition, kShortMessage);
    // A missing picture is reported but does not stop the record from being taken, unlike the
    // checks above.
    setErrorString(DisplayUtil::IsImageExist(engine::format(candidate.image, 0) + ".png") ? "" : "Image not exist!", kShortMessage);
    m_record = candidate;
    dataToEdit();
    dataToShow();
}

void FrameAnimationControl::dataToShow()
{
    showPreview(m_record);
    write("txt_looptime", engine::format("%.3f", m_preview->duration()));
    const auto letGo = [this](Touch*) { m_preview->setOpacity(kOpaque); };
    // A release over the picture selects it for the arrow keys, and one elsewhere deselects it. A
    // cancelled touch restores the opacity and leaves the selection.
    listenToTouches(
        *m_preview, [this](Touch* touch) { return onEditTouchBegan(touch); }, [this](Touch* touch) { onEditTouchMoved(touch); },
        [this, letGo](Touch* touch) {
            letGo(touch);
            m_selected = DisplayUtil::CheckTouchOnNode(touch, m_preview);
        },
        letGo);
}

bool FrameAnimationControl::onEditTouchBegan(Touch* touch)
{
    // onEditTouchMoved divides by the size, so a picture without width cannot be dragged.
    if (m_preview->contentSize().width <= 0 || !DisplayUtil::CheckTouchOnNode(touch, m_preview)) return false;
    m_dragStart = touch->location();
    m_anchorAtStart = m_preview->anchor();
    m_preview->setOpacity(kDragged);
    return true;
}

// Measured from the start of the drag, so rounding does not add up over many moves. With a picture
// 200 wide, dragging 20 to the right gives -20 / 200, and an anchor of 0.5 becomes 0.4.
void FrameAnimationControl::onEditTouchMoved(Touch* touch)
{
    const Vec2 way = m_dragStart - touch->location();
    const engine::Size size = m_preview->contentSize();
    setPreviewAnchor(m_anchorAtStart + Vec2(way.x / size.width, way.y / size.height));
}

bool FrameAnimationControl::hasSelection() const { return m_selected && m_preview; }

// The picture goes where the arrow points, so its anchor goes the other way.
void FrameAnimationControl::nudge(const Vec2& step) { setPreviewAnchor(m_preview->anchor() - step * kAnchorStep); }

void FrameAnimationControl::setPreviewAnchor(const Vec2& anchor)
{
    m_preview->setAnchor(anchor);
    m_record.anchorX = anchor.x;
    m_record.anchorY = anchor.y;
    dataToEdit();
}

std::optional<int> FrameAnimationControl::generate(const std::string& idFormat, int mode)
{
    const std::vector<std::string> image = StringUtil::Split(m_record.image, "_");
    // The name needs at least three parts between underscores: "tank_%d" has two and yields no
    // result.
    if (image.size() < 3) return std::nullopt;
    return store().autoGenActorFAData(idFormat, stemOf(image) + "_dir_%d", mode, m_record);
}

} // namespace varn
