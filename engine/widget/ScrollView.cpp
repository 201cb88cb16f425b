#include "engine/widget/ScrollView.h"

#include "engine/base/Clock.h"
#include "engine/node/Actions.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float kDragStart = 8;              // points before a touch on a child becomes a drag
constexpr float kFriction = 0.85f;           // of the speed that is left after a sixtieth of a second
constexpr float kSlowest = 12;               // points a second
constexpr int kRestBeforeRelease = 100;      // milliseconds: a finger that rested throws nothing
constexpr const char* kScrollKey = "scroll";

} // namespace

ScrollView::ScrollView() : m_container(Node::create())
{
    setClipping(true);
    m_container->setPassOpacityOn(true);
    addPart(m_container);
    setTouchEnabled(true);
}

void ScrollView::addChild(Node* child, int localZ) { m_container->addChild(child, localZ); }
void ScrollView::removeChild(Node* child, bool cleanUp) { m_container->removeChild(child, cleanUp); }
void ScrollView::removeAllChildren(bool cleanUp) { m_container->removeAllChildren(cleanUp); }
Node* ScrollView::childByName(const std::string& name) const { return m_container->childByName(name); }
Node* ScrollView::childByTag(int tag) const { return m_container->childByTag(tag); }

const Size& ScrollView::innerSize() const { return m_container->contentSize(); }

void ScrollView::setInnerSize(const Size& size)
{
    const float fromTop = m_container->position().y + innerSize().height - contentSize().height;
    m_container->setContentSize(size);
    setInnerPosition({m_container->position().x, fromTop + contentSize().height - size.height});
}

void ScrollView::setContentSize(const Size& size)
{
    const float fromTop = m_container->position().y + innerSize().height - contentSize().height;
    Panel::setContentSize(size);
    setInnerPosition({m_container->position().x, fromTop + size.height - innerSize().height});
}

Vec2 ScrollView::clamped(const Vec2& position) const
{
    const Size& view = contentSize();
    const Size& inner = innerSize();
    return {inner.width > view.width ? std::clamp(position.x, view.width - inner.width, 0.0f) : 0,
            inner.height > view.height ? std::clamp(position.y, view.height - inner.height, 0.0f) : 0};
}

void ScrollView::setInnerPosition(const Vec2& position)
{
    const Vec2 to = clamped(position);
    if (to == m_container->position()) return;
    m_container->setPosition(to);
    const auto scrolled = m_scrolled;
    if (scrolled) scrolled(this);
}

Vec2 ScrollView::positionAt(const Vec2& percent) const
{
    const auto part = [](float p) { return p > 0 ? std::min(p, 100.0f) / 100 : 0; };
    const float spareX = contentSize().width - innerSize().width;
    const float spareY = contentSize().height - innerSize().height;
    return clamped({spareX * part(percent.x), spareY * (1 - part(percent.y))});
}

float ScrollView::percentVertical() const
{
    const float spare = contentSize().height - innerSize().height;
    return spare < 0 ? (1 - m_container->position().y / spare) * 100 : 0;
}

float ScrollView::percentHorizontal() const
{
    const float spare = contentSize().width - innerSize().width;
    return spare < 0 ? m_container->position().x / spare * 100 : 0;
}

void ScrollView::jumpToPercentBoth(const Vec2& percent)
{
    stopScrolling();
    setInnerPosition(positionAt(percent));
}

void ScrollView::jumpToPercentVertical(float percent) { stopScrolling(); setInnerPosition({m_container->position().x, positionAt({0, percent}).y}); }
void ScrollView::jumpToPercentHorizontal(float percent) { stopScrolling(); setInnerPosition({positionAt({percent, 0}).x, m_container->position().y}); }
void ScrollView::scrollToPercentVertical(float percent, float seconds, bool attenuated) { scrollToPercentBoth({percentHorizontal(), percent}, seconds, attenuated); }
void ScrollView::scrollToPercentHorizontal(float percent, float seconds, bool attenuated) { scrollToPercentBoth({percent, percentVertical()}, seconds, attenuated); }

void ScrollView::scrollToPercentBoth(const Vec2& percent, float seconds, bool attenuated)
{
    stopScrolling();
    const Vec2 from = m_container->position();
    const Vec2 to = positionAt(percent);
    if (seconds <= 0) {
        setInnerPosition(to);
        return;
    }
    auto elapsed = std::make_shared<float>(0.0f);
    schedule([=, this](float dt) {
        *elapsed += dt;
        const float t = std::min(*elapsed / seconds, 1.0f);
        if (t >= 1) unschedule(kScrollKey);
        setInnerPosition(from + (to - from) * (attenuated ? ease(Ease::CubicOut, t) : t));
    }, kScrollKey);
}

void ScrollView::stopScrolling()
{
    unschedule(kScrollKey);
    m_velocity = {};
    unscheduleUpdate();
}

void ScrollView::dragged(const Vec2& delta)
{
    const bool x = m_direction == Direction::Horizontal || m_direction == Direction::Both;
    const bool y = m_direction == Direction::Vertical || m_direction == Direction::Both;
    setInnerPosition(m_container->position() + Vec2(x ? delta.x : 0, y ? delta.y : 0));
}

void ScrollView::released(const Vec2& velocity)
{
    if (!m_inertia || velocity.length() < kSlowest) return;
    m_velocity = velocity;
    scheduleUpdate();
}

void ScrollView::update(float dt)
{
    const Vec2 before = m_container->position();
    dragged(m_velocity * dt);
    m_velocity *= std::pow(kFriction, dt * 60);
    if (m_velocity.length() >= kSlowest && !(m_container->position() == before)) return;
    m_velocity = {};
    unscheduleUpdate();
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
    const RefPtr<Object> held = this;
    onChildTouch(TouchPhase::Ended, nullptr, touch);
    Panel::onTouchEnded(touch, event);
}

void ScrollView::onTouchCancelled(Touch* touch, Event* event)
{
    onChildTouch(TouchPhase::Cancelled, nullptr, touch);
    Panel::onTouchCancelled(touch, event);
}

// The same for a touch on the view itself and for one that a child took.
void ScrollView::onChildTouch(TouchPhase phase, Widget* child, Touch* touch)
{
    if (!touch || !m_scrollEnabled || m_direction == Direction::None) return;
    switch (phase) {
    case TouchPhase::Began:
        stopScrolling();
        m_dragging = false;
        m_lastMove = now();
        break;
    case TouchPhase::Moved: {
        if (!m_dragging && touch->location().distance(touch->startLocation()) < kDragStart) return;
        m_dragging = true;
        if (child) child->setHighlighted(false);
        const Vec2 delta = toNode(touch->location()) - toNode(touch->previousLocation());
        const int64_t at = now();
        const float seconds = static_cast<float>(std::max<int64_t>(at - m_lastMove, 1)) / 1000;
        m_velocity = delta / seconds;
        m_lastMove = at;
        dragged(delta);
        break;
    }
    case TouchPhase::Ended:
    case TouchPhase::Cancelled:
        if (m_dragging) released(now() - m_lastMove > kRestBeforeRelease ? Vec2() : m_velocity);
        m_dragging = false;
        break;
    }
}

void ScrollView::copyFrom(const Node& other)
{
    const auto& from = static_cast<const ScrollView&>(other);
    m_direction = from.m_direction;
    m_inertia = from.m_inertia;
    m_scrollEnabled = from.m_scrollEnabled;
    Panel::copyFrom(other);
    m_container->setContentSize(from.innerSize());
    m_container->setPosition(from.innerPosition());
    for (const Node* child : from.m_container->children()) m_container->addChild(child->clone(), child->localZ());
}

// ---- ListView

void ListView::pushBackDefaultItem()
{
    if (m_model) pushBackItem(static_cast<Widget*>(m_model->clone()));
}

void ListView::pushBackItem(Widget* item) { insertItem(item, m_items.size()); }

void ListView::insertItem(Widget* item, size_t index)
{
    if (!item) return;
    addChild(item, 0);
    m_items.insert(m_items.begin() + static_cast<long>(std::min(index, m_items.size())), item);
    layOutItems();
}

void ListView::removeItem(size_t index)
{
    if (index >= m_items.size()) return;
    Widget* item = m_items[index];
    m_items.erase(m_items.begin() + static_cast<long>(index));
    removeChild(item);
    layOutItems();
}

void ListView::removeAllItems()
{
    m_items.clear();
    removeAllChildren();
    layOutItems();
}

Widget* ListView::item(size_t index) const { return index < m_items.size() ? m_items[index] : nullptr; }
size_t ListView::indexOf(const Widget* item) const { return static_cast<size_t>(std::find(m_items.begin(), m_items.end(), item) - m_items.begin()); }
void ListView::setItemMargin(float margin) { m_margin = margin; layOutItems(); }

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
    if (!m_items.empty()) length -= m_margin;
    const Size& view = contentSize();
    setInnerSize(across ? Size(std::max(length, view.width), view.height) : Size(view.width, std::max(length, view.height)));
    float at = 0;
    for (Widget* item : m_items) {
        const Size& size = item->contentSize();
        const Vec2 corner = across ? Vec2(at, (view.height - size.height) / 2) : Vec2((view.width - size.width) / 2, innerSize().height - at - size.height);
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
    for (Node* child : container()->children())
        if (auto* widget = dynamic_cast<Widget*>(child)) m_items.push_back(widget);
}

// ---- PageView

PageView::PageView()
{
    setDirection(Direction::Horizontal);
    setInertia(false);
}

void PageView::addPage(Widget* page) { insertPage(page, pageCount()); }

void PageView::insertPage(Widget* page, int index)
{
    if (!page) return;
    addChild(page, 0);
    m_pages.insert(m_pages.begin() + std::clamp(index, 0, pageCount()), page);
    layOutPages();
}

void PageView::removePage(int index)
{
    if (index < 0 || index >= pageCount()) return;
    Widget* page = m_pages[static_cast<size_t>(index)];
    m_pages.erase(m_pages.begin() + index);
    removeChild(page);
    m_current = std::clamp(m_current, 0, std::max(0, pageCount() - 1));
    layOutPages();
}

void PageView::removeAllPages()
{
    m_pages.clear();
    m_current = 0;
    removeAllChildren();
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
    setInnerSize({view.width * static_cast<float>(std::max<size_t>(m_pages.size(), 1)), view.height});
    float x = 0;
    for (Widget* page : m_pages) {
        page->setPosition(x + view.width * page->anchor().x, view.height * page->anchor().y);
        x += view.width;
    }
    setInnerPosition({-view.width * static_cast<float>(m_current), 0});
}

void PageView::setCurrentPage(int index)
{
    stopScrolling();
    m_current = std::clamp(index, 0, std::max(0, pageCount() - 1));
    setInnerPosition({-contentSize().width * static_cast<float>(m_current), 0});
}

void PageView::scrollToPage(int index)
{
    const int target = std::clamp(index, 0, std::max(0, pageCount() - 1));
    const float from = innerPosition().x;
    const float to = -contentSize().width * static_cast<float>(target);
    auto elapsed = std::make_shared<float>(0.0f);
    schedule([=, this](float dt) {
        constexpr float kTurn = 0.25f;
        *elapsed += dt;
        const float t = std::min(*elapsed / kTurn, 1.0f);
        setInnerPosition({from + (to - from) * ease(Ease::CubicOut, t), 0});
        if (t < 1) return;
        unschedule(kScrollKey);
        arrive(target);
    }, kScrollKey);
}

void PageView::arrive(int index)
{
    if (index == m_current) return;
    m_current = index;
    const auto turned = m_turned;
    if (turned) turned(this);
}

void PageView::dragged(const Vec2& delta)
{
    m_dragged += delta.x;
    ScrollView::dragged(delta);
}

void PageView::released(const Vec2&)
{
    const float moved = std::exchange(m_dragged, 0.0f);
    scrollToPage(m_current + (moved <= -m_threshold ? 1 : moved >= m_threshold ? -1 : 0));
}

} // namespace engine
