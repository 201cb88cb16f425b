/*
 * Gives the editor's panels their layout, their sliding and their input. initPanel has to succeed
 * before fields, clicks and drawings are used, because it sets the layout and the area they work
 * on and registers the panel with the ProcessManager. From then on process calls the panel's
 * refresh and counts down the error message. The other helpers wrap widgets, touches and keys, so
 * that panels deal in plain strings and callbacks.
 */
#include "game/animation/editor/AEPanel.h"

#include "engine/node/Actions.h"
#include "engine/node/Shapes.h"
#include "game/animation/ActorAction.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/core/base/StringUtil.h"

namespace varn {

using namespace engine;

namespace {

constexpr float kSlide = 0.25f; // seconds
constexpr float kAreaScale = 0.7f;
constexpr int kDrawingZ = 100;
constexpr Color4F kWhite{1, 1, 1, 1};

} // namespace

void AEPanel::moveTo(Node& node, const Vec2& position)
{
    // An earlier slide would otherwise go on and pull the node towards its old goal. Other actions
    // of the node end here too.
    node.stopAllActions();
    node.runAction(actions::moveTo(kSlide, position));
}

bool AEPanel::initPanel(const std::string& file)
{
    m_layout = DisplayUtil::CsbnodeByName(file);
    m_area = DisplayUtil::GetChildByName(m_layout, "node_editor");
    // Gives up before the panel is registered, so one without its area is not processed.
    if (!Layer::init() || !m_area) return false;
    addChild(m_layout);
    m_area->setScale(kAreaScale);
    click("btn_back", [this] { runAction(actions::sequence({actions::moveTo(kSlide, kOutside), actions::removeSelf()})); });
    ProcessManager::add(this);
    return true;
}

void AEPanel::process(float dt)
{
    refresh(dt);
    m_messageLeft -= dt;
    // Stays true once the time is up, so text put into "txt_error" without setErrorString is gone
    // after the next process.
    if (m_messageLeft < 0) write("txt_error", {});
}

void AEPanel::setErrorString(const std::string& text, float seconds)
{
    write("txt_error", text);
    m_messageLeft = seconds;
}

void AEPanel::click(Path path, std::function<void()> handler) const
{
    DisplayUtil::AddClickEventListener(m_layout, path, [handler = std::move(handler)](Widget*) { handler(); });
}

void AEPanel::clickWithRecord(Path path, std::function<void()> handler) const
{
    // The record is asked for at the click, not at the wiring, since it can change in between.
    click(path, [this, handler = std::move(handler)] {
        if (!recordId().empty()) handler();
    });
}

std::string AEPanel::rawField(Path path) const
{
    std::string text;
    DisplayUtil::getTextFieldText(m_layout, path, text);
    return text;
}

std::string AEPanel::field(Path path) const { return StringUtil::trimmed(rawField(path)); }

AEPanel::EditStatus AEPanel::statusOfId() const
{
    // Compared first, so Empty means that field and record are both empty; an emptied field over
    // the record "a_18" is Differs.
    if (field("txt_id") != recordId()) return EditStatus::Differs;
    return recordId().empty() ? EditStatus::Empty : EditStatus::Same;
}

std::string AEPanel::actionButton(int action) { return "btn_action" + std::to_string(action); }

void AEPanel::markAction(int action) const
{
    // One pass marks and unmarks, so an id that is not in the table clears the marks.
    for (const ActorActionInfo& each : kActorActions) mark(actionButton(each.id), each.id == action);
}

void AEPanel::drawCross() const
{
    DrawNode* cross = DrawNode::create();
    cross->drawSegment({450, 0}, {-450, 0}, 0.75f, kWhite);
    cross->drawSegment({0, 320}, {0, -320}, 0.75f, kWhite);
    m_area->addChild(cross);
}

DrawNode* AEPanel::addDrawing() const
{
    DrawNode* drawing = DrawNode::create();
    drawing->setVisible(false);
    m_area->addChild(drawing, kDrawingZ);
    return drawing;
}

void AEPanel::drawPolygon(DrawNode& drawing, const std::vector<Vec2>& points)
{
    // Cleared before the check, so that too few points leave an empty drawing and not the old
    // outline.
    drawing.clear();
    if (points.size() < 2) return;
    // The remainder closes the outline: with 4 points the last line runs from point 3 to point 0.
    for (size_t i = 0; i < points.size(); ++i) drawing.drawLine(points[i], points[(i + 1) % points.size()], kWhite);
}

float AEPanel::angleOf(const Touch* touch) const { return AnimationDataUtil::getAngleOfVector(m_area->toNode(touch->location())); }

void AEPanel::listenToTouches(Node& node, std::function<bool(Touch*)> began, TouchHandler moved, TouchHandler ended, TouchHandler cancelled)
{
    const auto heard = [](TouchHandler handler) {
        return [handler = std::move(handler)](Touch* touch, Event*) {
            // The moved, ended and cancelled handlers may be empty. began is called unchecked and
            // must be set, as an empty std::function throws.
            if (handler) handler(touch);
        };
    };
    TouchListener* listener = TouchListener::create();
    listener->swallow = true;
    listener->began = [began = std::move(began)](Touch* touch, Event*) { return began(touch); };
    listener->moved = heard(std::move(moved));
    listener->ended = heard(std::move(ended));
    listener->cancelled = heard(std::move(cancelled));
    node.addListener(listener);
}

void AEPanel::listenToKeys(std::function<void(Key)> pressed, std::function<void(Key)> released)
{
    KeyListener* listener = KeyListener::create();
    listener->pressed = [pressed = std::move(pressed)](Key key, Event*) { pressed(key); };
    listener->released = [released = std::move(released)](Key key, Event*) { released(key); };
    addListener(listener);
}

Vec2 AEPanel::stepOf(Key key)
{
    switch (key) {
    case Key::Left: return {-1, 0};
    case Key::Right: return {1, 0};
    case Key::Up: return {0, 1};
    case Key::Down: return {0, -1};
    // The zero vector means that the key is no arrow; AEDirectionPanel::onKeyCode relies on it.
    default: return {};
    }
}

void AEPanel::setUnsaved(bool unsaved)
{
    // Flag and mark are set together, so that the button agrees with the flag.
    m_unsaved = unsaved;
    mark("btn_save", unsaved);
}

} // namespace varn
