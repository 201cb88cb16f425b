/*
 * Moves a container of children inside a clipped view, and builds a list and a set of pages on
 * that. Positions go from 0 down to view size minus inner size; y points up, so the lowest y shows
 * the top. Scrolling, by finger, glide or jump, ends in setInnerPosition(), which clamps and
 * reports. Touches on the view and on its children meet in onChildTouch(), go on to follow() and
 * dragged(), and end in released(), where PageView chooses a page instead of throwing. Glides and
 * throws share one timer key, so stopScrolling() ends either.
 */
#include "engine/widget/ScrollView.h"

#include "engine/base/Clock.h"
#include "engine/node/Actions.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float kDragStart = 8;         // points before a touch on a child becomes a drag
constexpr float kFriction = 0.85f;      // of the speed that is left after a sixtieth of a second
constexpr float kSlowest = 12;          // points a second
constexpr int kRestBeforeRelease = 100; // milliseconds: a finger that rested throws nothing
constexpr int kSample = 10;             // milliseconds over which the finger's speed is taken
constexpr float kPageTurn = 0.25f;      // seconds

TimerKey gliding(const ScrollView* view) { return {view, "glide"}; }

} // namespace

// Carries the children, so that scrolling moves one node. It reports each removal to the view,
// also when a child was not removed through the view's own functions.
class ScrollView::Container : public Node {
public:
    ENGINE_CREATE(Container)

protected:
    void onChildRemoved(Node* child) override
    {
        if (auto* view = dynamic_cast<ScrollView*>(parent())) view->itemRemoved(child);
    }
};

ScrollView::ScrollView() : m_container(Container::create())
{
    setClipping(true);
    // Must be a part: addChild() would put it into the container, that is, into itself.
    addPart(m_container);
    setTouchEnabled(true);
}

void ScrollView::setPassOpacityOn(bool on)
{
    Panel::setPassOpacityOn(on);
    // The container stands between the view and the children, so opacity has to pass both levels
    // to reach them.
    m_container->setPassOpacityOn(on);
}

// The children's parent is the container, not the view. Code that walks up from a child meets it
// first.
void ScrollView::addChild(Node* child, int localZ) { m_container->addChild(child, localZ); }
void ScrollView::removeChild(Node* child, bool cleanUp) { m_container->removeChild(child, cleanUp); }
void ScrollView::removeAllChildren(bool cleanUp) { m_container->removeAllChildren(cleanUp); }
const std::vector<Node*>& ScrollView::children() const { return m_container->children(); }

const Size& ScrollView::innerSize() const { return m_container->contentSize(); }

void ScrollView::setInnerSize(const Size& size)
{
    // How far the inner upper edge lies above that of the view, kept over the change. A view of
    // 100 on 300 at y = -200 is at the top, with 0; when the inner height becomes 400, y becomes
    // -300 and the top still shows.
    const float fromTop = m_container->position().y + innerSize().height - contentSize().height;
    m_container->setContentSize(size);
    setInnerPosition({m_container->position().x, fromTop + contentSize().height - size.height});
}

void ScrollView::setContentSize(const Size& size)
{
    // Measured before the size changes, since contentSize() is the new one afterwards.
    const float fromTop = m_container->position().y + innerSize().height - contentSize().height;
    Panel::setContentSize(size);
    setInnerPosition({m_container->position().x, fromTop + size.height - innerSize().height});
}

Vec2 ScrollView::clamped(const Vec2& position) const
{
    const Size& view = contentSize();
    const Size& inner = innerSize();
    // A view of 100 on 300 allows -200 to 0. Content that is no larger lies at 0; it must not
    // reach std::clamp, whose lower bound would then be above the upper one.
    return {inner.width > view.width ? std::clamp(position.x, view.width - inner.width, 0.0f) : 0,
            inner.height > view.height ? std::clamp(position.y, view.height - inner.height, 0.0f) : 0};
}

void ScrollView::setInnerPosition(const Vec2& position)
{
    const Vec2 to = clamped(position);
    // No callback comes when nothing moves, as at an edge. Positions that are not finite are
    // dropped here, so they do not reach the container.
    if (to == m_container->position() || !std::isfinite(to.x) || !std::isfinite(to.y)) return;
    m_container->setPosition(to);
    // Copied, so that the callback can be replaced while it runs.
    const auto scrolled = m_scrolled;
    if (scrolled) scrolled(this);
}

Vec2 ScrollView::positionAt(const Vec2& percent) const
{
    // Written as p > 0 so that NaN becomes 0, like negative numbers.
    const auto part = [](float p) { return p > 0 ? std::min(p, 100.0f) / 100 : 0; };
    const float spareX = contentSize().width - innerSize().width;
    const float spareY = contentSize().height - innerSize().height;
    // Percents count from the top while y points up, hence the 1 - part: with a spare of -200, 0
    // percent gives -200 and 100 percent gives 0.
    return clamped({spareX * part(percent.x), spareY * (1 - part(percent.y))});
}

float ScrollView::percentVertical() const
{
    const float spare = contentSize().height - innerSize().height;
    // The inverse of positionAt(): y = -50 with a spare of -200 is 75 percent. When there is
    // nothing to scroll the answer is 0, and there is no division.
    return spare < 0 ? (1 - m_container->position().y / spare) * 100 : 0;
}

float ScrollView::percentHorizontal() const
{
    const float spare = contentSize().width - innerSize().width;
    return spare < 0 ? m_container->position().x / spare * 100 : 0;
}

void ScrollView::jumpToPercentBoth(const Vec2& percent)
{
    // A glide that went on would overwrite the jump at its next step.
    stopScrolling();
    setInnerPosition(positionAt(percent));
}

void ScrollView::jumpToPercentVertical(float percent)
{
    stopScrolling();
    setInnerPosition({m_container->position().x, positionAt({0, percent}).y});
}
void ScrollView::jumpToPercentHorizontal(float percent)
{
    stopScrolling();
    setInnerPosition({positionAt({percent, 0}).x, m_container->position().y});
}
void ScrollView::scrollToPercentVertical(float percent, float seconds, bool attenuated)
{
    // The other direction is given its present percent, so it stays where it is.
    scrollToPercentBoth({percentHorizontal(), percent}, seconds, attenuated);
}
void ScrollView::scrollToPercentHorizontal(float percent, float seconds, bool attenuated)
{
    scrollToPercentBoth({percent, percentVertical()}, seconds, attenuated);
}

void ScrollView::scrollToPercentBoth(const Vec2& percent, float seconds, bool attenuated)
{
    glide(positionAt(percent), seconds, attenuated, {});
}

void ScrollView::glide(const Vec2& to, float seconds, bool attenuated, std::function<void()> arrived)
{
    stopScrolling();
    schedule(
        [=, this, from = m_container->position(), passed = 0.0f](float dt) mutable {
            passed += dt;
            // A duration of 0 gives 1 at the first step, without dividing by it.
            const float t = passed < seconds ? passed / seconds : 1;
            // Stopped before the callbacks run, so that a scroll which one of them starts is not
            // stopped by this one.
            if (t == 1) stopScrolling();
            setInnerPosition(from + (to - from) * (attenuated ? ease(Ease::CubicOut, t) : t));
            if (t == 1 && arrived) arrived();
        },
        gliding(this));
}

void ScrollView::stopScrolling() { unschedule(gliding(this)); }

void ScrollView::dragged(const Vec2& delta)
{
    const bool x = m_direction == Direction::Horizontal || m_direction == Direction::Both;
    const bool y = m_direction == Direction::Vertical || m_direction == Direction::Both;
    setInnerPosition(m_container->position() + Vec2(x ? delta.x : 0, y ? delta.y : 0));
}

void ScrollView::released(const Vec2& velocity)
{
    if (!m_inertia || velocity.length() < kSlowest) return;
    schedule(
        [this, speed = velocity](float dt) mutable {
            const Vec2 before = m_container->position();
            dragged(speed * dt);
            // The exponent makes the slowing independent of the frame rate: one step of a
            // thirtieth of a second leaves 0.85 * 0.85 = 0.7225, the same as two of a sixtieth.
            speed *= std::pow(kFriction, dt * 60);
            // A position that did not change means that the edge is reached or the direction is
            // not allowed, so the rest of the speed is given up.
            if (speed.length() < kSlowest || m_container->position() == before) stopScrolling();
        },
        gliding(this));
}

bool ScrollView::onTouchBegan(Touch* touch, Event* event)
{
    if (!Panel::onTouchBegan(touch, event)) return false;
    onChildTouch(TouchPhase::Began, nullptr, touch);
    return true;
}

void ScrollView::onTouchMoved(Touch* touch, Event* event)
{
    Panel::onTouchMoved(touch, event);
    onChildTouch(TouchPhase::Moved, nullptr, touch);
}

void ScrollView::onTouchEnded(Touch* touch, Event* event)
{
    // Keeps the view alive for the call to Panel, in case what runs in between lets go of it.
    const RefPtr<Object> held = this;
    onChildTouch(TouchPhase::Ended, nullptr, touch);
    Panel::onTouchEnded(touch, event);
}

void ScrollView::onTouchCancelled(Touch* touch, Event* event)
{
    onChildTouch(TouchPhase::Cancelled, nullptr, touch);
    Panel::onTouchCancelled(touch, event);
}

// The same for a touch on the view itself and for one that a child keeps from it.
void ScrollView::onChildTouch(TouchPhase phase, Widget* child, Touch* touch)
{
    if (phase == TouchPhase::Began) {
        // While one finger is down a second one is ignored. A remembered finger that is no longer
        // down does not block a new one.
        if (m_direction == Direction::None || !isTouchEnabled() || (m_finger && m_finger->isDown())) return;
        stopScrolling();
        m_finger = touch;
        m_dragging = false;
        m_velocity = m_sinceSample = {};
        m_lastSample = now();
        return;
    }
    if (!touch || touch != m_finger) return;
    if (phase == TouchPhase::Moved) {
        follow(touch, child);
        return;
    }
    m_finger = nullptr;
    // Called even without a drag, with no speed: Began has stopped any glide, and PageView needs
    // this call to bring a half turned page to rest.
    released(m_dragging && now() - m_lastSample <= kRestBeforeRelease ? m_velocity : Vec2());
}

void ScrollView::follow(Touch* touch, Widget* child)
{
    // The negated comparison also turns away a distance that is NaN, so such a touch starts no
    // drag.
    if (!m_dragging && !(touch->location().distance(touch->startLocation()) >= kDragStart)) return;
    m_dragging = true;
    if (child) child->setHighlighted(false);
    // Both places are converted before they are subtracted, so the content keeps up with the
    // finger in a scaled view too.
    const Vec2 delta = toNode(touch->location()) - toNode(touch->previousLocation());
    if (!std::isfinite(delta.x) || !std::isfinite(delta.y)) return;
    m_sinceSample += delta;
    if (const int64_t passed = now() - m_lastSample; passed >= kSample) {
        const Vec2 speed = m_sinceSample / (static_cast<float>(passed) / 1000);
        // Moves closer together than kSample add up first. 12 points in 20 milliseconds are 600 a
        // second; after a speed of 100 the blend is 100 * 0.4 + 600 * 0.6 = 400. The first sample
        // is taken as it is.
        m_velocity = m_velocity == Vec2() ? speed : m_velocity * 0.4f + speed * 0.6f;
        m_sinceSample = {};
        m_lastSample = now();
    }
    dragged(delta);
}

void ScrollView::copyFrom(const Node& other)
{
    const auto& from = static_cast<const ScrollView&>(other);
    m_direction = from.m_direction;
    m_inertia = from.m_inertia;
    Panel::copyFrom(other);
    // Set after Panel::copyFrom(), as a change of the view's size moves the container. Written
    // directly, so no scroll callback runs.
    m_container->setContentSize(from.innerSize());
    m_container->setPosition(from.innerPosition());
}

// ---- ListView

void ListView::pushBackDefaultItem()
{
    if (m_model) pushBackItem(static_cast<Widget*>(m_model->clone()));
}

void ListView::pushBackItem(Widget* item) { addChild(item, 0); }

void ListView::addChild(Node* child, int localZ)
{
    ScrollView::addChild(child, localZ);
    auto* item = dynamic_cast<Widget*>(child);
    // Children that are no widgets, or did not end up in the container, scroll along but get no
    // place in the list. The order is that of adding, whatever localZ is.
    if (!item || item->parent() != container()) return;
    m_items.push_back(item);
    layOutItems();
}

void ListView::itemRemoved(Node* child)
{
    if (std::erase(m_items, child) > 0) layOutItems();
}

void ListView::removeAllItems()
{
    const std::vector<RefPtr<Node>> leaving(m_items.begin(), m_items.end());
    // Emptied before the removals, so itemRemoved() finds nothing to erase and the list is laid
    // out once at the end instead of after each item. The copy above keeps the items alive
    // meanwhile.
    m_items.clear();
    for (const auto& item : leaving) removeChild(item);
    layOutItems();
}

void ListView::setItemMargin(float margin)
{
    m_margin = margin;
    layOutItems();
}

void ListView::setContentSize(const Size& size)
{
    ScrollView::setContentSize(size);
    layOutItems();
}

void ListView::layOutItems()
{
    const bool across = direction() == Direction::Horizontal;
    float length = 0;
    for (const Widget* item : m_items) length += (across ? item->contentSize().width : item->contentSize().height) + m_margin;
    // There is no margin behind the last item: three of 40 with a margin of 10 are 3 * 50 - 10 =
    // 140 long.
    if (!m_items.empty()) length -= m_margin;
    const Size& view = contentSize();
    // At least as large as the view, so that a short vertical list begins at the top and not at
    // the bottom.
    setInnerSize(across ? Size(std::max(length, view.width), view.height) : Size(view.width, std::max(length, view.height)));
    float at = 0;
    for (Widget* item : m_items) {
        const Size& size = item->contentSize();
        const Vec2 corner =
            across ? Vec2(at, (view.height - size.height) / 2) : Vec2((view.width - size.width) / 2, innerSize().height - at - size.height);
        // A position is that of the anchor: an item 100 wide with its anchor at 0.5 goes 50 to the
        // right of its corner.
        item->setPosition(corner + Vec2(size.width * item->anchor().x, size.height * item->anchor().y));
        at += (across ? size.width : size.height) + m_margin;
    }
}

void ListView::copyFrom(const Node& other)
{
    ScrollView::copyFrom(other);
    const auto& from = static_cast<const ListView&>(other);
    m_model = from.m_model;
    m_margin = from.m_margin;
}

// ---- PageView

PageView::PageView()
{
    setDirection(Direction::Horizontal);
    setInertia(false);
}

void PageView::addPage(Widget* page) { addChild(page, 0); }

void PageView::addChild(Node* child, int localZ)
{
    ScrollView::addChild(child, localZ);
    auto* page = dynamic_cast<Widget*>(child);
    if (!page || page->parent() != container()) return;
    m_pages.push_back(page);
    layOutPages();
}

void PageView::itemRemoved(Node* child)
{
    if (std::erase(m_pages, child) == 0) return;
    // With the last of three pages shown and one removed, 2 becomes 1. With no page left it is 0,
    // not -1.
    m_current = std::clamp(m_current, 0, std::max(0, pageCount() - 1));
    layOutPages();
}

void PageView::removeAllPages()
{
    const std::vector<RefPtr<Node>> leaving(m_pages.begin(), m_pages.end());
    m_pages.clear();
    m_current = 0;
    for (const auto& page : leaving) removeChild(page);
    layOutPages();
}

Widget* PageView::page(int index) const { return index >= 0 && index < pageCount() ? m_pages[static_cast<size_t>(index)] : nullptr; }

void PageView::setContentSize(const Size& size)
{
    ScrollView::setContentSize(size);
    layOutPages();
}

void PageView::layOutPages()
{
    const Size& view = contentSize();
    // Each page is as wide as the view: three at 320 make 960, and the page with index 2 shows at
    // x = -640. Without pages there is still room for one.
    setInnerSize({view.width * static_cast<float>(std::max<size_t>(m_pages.size(), 1)), view.height});
    float x = 0;
    for (Widget* page : m_pages) {
        page->setPosition(x + view.width * page->anchor().x, view.height * page->anchor().y);
        x += view.width;
    }
    setInnerPosition({-view.width * static_cast<float>(m_current), 0});
}

// Goes there at once and does not call the page callback; that comes only from arrive().
void PageView::setCurrentPage(int index)
{
    stopScrolling();
    m_turning = 0;
    m_current = std::clamp(index, 0, std::max(0, pageCount() - 1));
    setInnerPosition({-contentSize().width * static_cast<float>(m_current), 0});
}

void PageView::scrollToPage(int index)
{
    const int target = std::clamp(index, 0, std::max(0, pageCount() - 1));
    // The pages still to go. m_current stays the old page until arrive(), so their sum is the page
    // being turned to.
    m_turning = target - m_current;
    glide({-contentSize().width * static_cast<float>(target), 0}, kPageTurn, true, [this, target] { arrive(target); });
}

void PageView::arrive(int index)
{
    m_turning = 0;
    // Coming back to the same page is no turn and is not reported.
    if (index == m_current) return;
    m_current = index;
    const auto turned = m_turned;
    if (turned) turned(this);
}

void PageView::dragged(const Vec2& delta)
{
    // Adds up the finger's way, also where the edge keeps the container from following.
    m_dragged += delta.x;
    ScrollView::dragged(delta);
}

void PageView::copyFrom(const Node& other)
{
    ScrollView::copyFrom(other);
    const auto& from = static_cast<const PageView&>(other);
    m_threshold = from.m_threshold;
    m_turned = from.m_turned;
}

// Back to the page that was shown, or about to be, when the finger moved too little.
void PageView::released(const Vec2&)
{
    // Read and cleared in one step, so the next touch starts from 0.
    const float moved = std::exchange(m_dragged, 0.0f);
    // A tap on a turning page lets it go on to the nearer side.
    const float at = contentSize().width > 0 ? -innerPosition().x / contentSize().width : 0;
    const int turn = moved <= -m_threshold ? 1 : moved >= m_threshold ? -1 : 0;
    // Suppose the threshold is 50 and a turn from page 1 to 2 was caught. Moved by -60 it goes on
    // to 1 + 1 + 1 = 3, moved by 10 it goes to 2. With no movement the position decides: 1.6 pages
    // round to 2. scrollToPage() clamps the result.
    scrollToPage(moved == 0 ? static_cast<int>(std::lround(at)) : m_current + m_turning + turn);
}

} // namespace engine
