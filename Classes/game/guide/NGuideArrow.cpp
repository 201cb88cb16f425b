// The hand or arrow that points at a step's target, and the hint that goes with it.
#include "engine/layout/Layout.h"
#include "game/config/ConfPlot.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/guide/NGuideModule.h"
#include "game/model/GuideModel.h"

namespace varn {

using engine::Vec2;

namespace {

enum ArrowType { NoArrow = 0, Hand = 1, Arrow = 2, SecondArrow = 3 };
constexpr int32_t kOnOverlay = 2; // else it hangs beside its target
constexpr float kArrowDelay = 0.1f;

// Numbers 7 to 13 choose a hand: 7 gives "hand1", 8 gives "hand", 13 gives "hand6". A Hand step
// with a number outside that range gets the plain arrow's layout.
std::string layoutOf(const ConfGuide& step)
{
    constexpr int32_t kFirstHand = 7;
    constexpr const char* kHands[] = {"hand1", "hand", "hand2", "hand3", "hand4", "hand5", "hand6"};
    if (step.arrowType == Hand && step.arrow >= kFirstHand && step.arrow - kFirstHand < std::ssize(kHands))
        return engine::format("csd/tutorial/tutorail_%s.csb", kHands[step.arrow - kFirstHand]);
    return step.arrowType == SecondArrow ? "csd/tutorial/tutorial_arrow1.csb" : "csd/tutorial/tutorial_arrow.csb";
}

// In degrees: 14 gives 135, and a number that is not in the table, such as 2, gives 0. Hands are
// not turned, whatever their number.
float rotationOf(const ConfGuide& step)
{
    constexpr std::pair<int32_t, float> kDegrees[] = {{1, 180}, {3, 90}, {4, 270}, {5, 45}, {6, 315}, {14, 135}, {15, 225}};
    if (step.arrowType != Arrow && step.arrowType != SecondArrow) return 0;
    const auto* found = std::ranges::find(kDegrees, step.arrow, &std::pair<int32_t, float>::first);
    return found == std::end(kDegrees) ? 0 : found->second;
}

} // namespace

void NGuideModule::showArrow()
{
    if (m_step->arrowType == NoArrow) return;
    m_arrow = DisplayUtil::CsbnodeByName(layoutOf(*m_step));
    if (!m_arrow) return;
    // The arrow has no parent yet. updateArrowPos() adds it once the place is known, and until
    // then m_arrow alone keeps it alive.
    m_arrowWanted = true;
    m_arrow->setRotation(rotationOf(*m_step));
    m_arrow->setTag(kArrowTag);
    DisplayUtil::PlayNodeAnimation(m_arrow, true);
    // Every frame: panels slide in and cameras move under it.
    schedule([this](float) { updateArrowPos(); }, "delayUpdateArrowPos", 0, kForever, kArrowDelay);
}

void NGuideModule::hideArrow(bool visible)
{
    // Remembered as well as applied, because updateArrowPos() sets the visibility anew in every
    // frame and would undo a mere setVisible().
    m_arrowWanted = visible;
    if (m_arrow) m_arrow->setVisible(visible);
}

void NGuideModule::updateArrowPos()
{
    const bool onRectangle = kind() == StepKind::Rectangle;
    // A rectangle comes from the step's own row and needs no target. For the other kinds the
    // target may have gone since the last frame, and the arrow then stays as it was.
    if (!m_arrow || (!onRectangle && (!m_target || !m_target->parent()))) return;
    const Vec2 offset(static_cast<float>(m_step->arrowX), static_cast<float>(m_step->arrowY));
    engine::Node* holder = this;
    if (onRectangle) {
        const engine::Rect area = getTargetRect(*m_step);
        m_arrow->setPosition(area.midX(), area.midY());
    } else if (m_step->arrowTarget == kOnOverlay) {
        const engine::Size size = m_target->contentSize();
        // For a target of 100 by 60 this is its inner point (50, 30) in world coordinates, moved
        // by the offset.
        m_arrow->setPosition(m_target->toWorld({size.width / 2, size.height / 2}) + offset);
    } else {
        holder = m_target->parent();
        // In the parent's coordinates, so the arrow follows when the parent moves. It starts from
        // the target's position, not from its middle.
        m_arrow->setPosition(m_target->position() + offset);
    }
    if (!m_arrow->parent()) holder->addChild(m_arrow);
    // The rectangle is asked about first, since such a step may have no target to call isShown()
    // on.
    m_arrow->setVisible(m_arrowWanted && !isBelowDialog() && (onRectangle || m_target->isShown()));
    showHint();
}

// It stands upright in the middle of the screen, wherever the arrow is.
void NGuideModule::showHint()
{
    engine::Node* hint = DisplayUtil::GetChildByName(m_arrow, "Node_1.txt");
    if (!hint) return;
    const std::vector<const ConfPlot*> lines = GuideModel::Instance()->getPlotGuides(m_step->front);
    if (kind() != StepKind::Rectangle) hint->setVisible(!lines.empty());
    if (lines.empty()) return;
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    // Cancels the arrow's turn: at 90 degrees the hint gets -90 and reads level.
    hint->setRotation(-m_arrow->rotation());
    // offsetPerY is a share of the design height: 0.25 puts the hint a quarter of the way up. The
    // point is converted because the hint hangs inside the moving arrow.
    hint->setPosition(hint->parent()->toNode({view.halfDesignWidth, view.designHeight * lines.front()->offsetPerY}));
    DisplayUtil::SetTextString(hint, lines.front()->name);
}

} // namespace varn
