// Views that show a part of something larger. Children are added to the inner container, and looked up there.
#pragma once

#include "engine/widget/Controls.h"

namespace engine {

class ScrollView : public Panel {
public:
    enum class Direction { None, Vertical, Horizontal, Both };

    ENGINE_CREATE(ScrollView)
    ScrollView();
    bool init() override { return true; }

    using Node::addChild;
    void addChild(Node* child, int localZ) override;
    void removeChild(Node* child, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;
    const std::vector<Node*>& children() const override;
    void setPassOpacityOn(bool on) override;

    Node* container() const { return m_container; }
    // Kept as it is set, also when smaller than the view. The visible top edge stays where it was.
    const Size& innerSize() const;
    void setInnerSize(const Size& size);
    // Of the container: from view - inner (top) to 0 (bottom).
    Vec2 innerPosition() const { return m_container->position(); }
    void setInnerPosition(const Vec2& position);
    void setContentSize(const Size& size) override;

    Direction direction() const { return m_direction; }
    void setDirection(Direction direction) { m_direction = direction; }
    void setInertia(bool inertia) { m_inertia = inertia; }

    // 0 = top or left, 100 = bottom or right; clamped; an axis on which all fits does not move.
    void jumpToPercentVertical(float percent);
    void jumpToPercentHorizontal(float percent);
    void jumpToPercentBoth(const Vec2& percent);
    void scrollToPercentVertical(float percent, float seconds, bool attenuated);
    void scrollToPercentHorizontal(float percent, float seconds, bool attenuated);
    void scrollToPercentBoth(const Vec2& percent, float seconds, bool attenuated);
    void jumpToTop() { jumpToPercentVertical(0); }
    void jumpToBottom() { jumpToPercentVertical(100); }
    float percentVertical() const;
    float percentHorizontal() const;
    void stopScrolling();
    // Called after the container has moved, for lists that reuse their rows.
    void onScroll(std::function<void(ScrollView*)> callback) { m_scrolled = std::move(callback); }

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    class Container;
    Node* newInstance() const override { return new ScrollView(); }
    void copyFrom(const Node& other) override;
    void onChildTouch(TouchPhase phase, Widget* child, Touch* touch) override;
    Vec2 clamped(const Vec2& position) const;
    virtual void dragged(const Vec2& delta);
    virtual void released(const Vec2& velocity);
    // Moves the container there; `arrived` may be empty.
    void glide(const Vec2& to, float seconds, bool attenuated, std::function<void()> arrived);
    // A child left the container, by whomever it was taken away.
    virtual void itemRemoved(Node*) {}

private:
    Vec2 positionAt(const Vec2& percent) const;
    void follow(Touch* touch, Widget* child);

    RefPtr<Node> m_container;
    Direction m_direction = Direction::Vertical;
    std::function<void(ScrollView*)> m_scrolled;
    RefPtr<Touch> m_finger; // the one that scrolls; others are ignored meanwhile
    Vec2 m_velocity;        // points a second
    Vec2 m_sinceSample;
    int64_t m_lastSample = 0;
    bool m_inertia = true;
    bool m_dragging = false;
};

// Widgets below one another, or side by side when it scrolls horizontally; new ones may be copies of a model.
class ListView : public ScrollView {
public:
    ENGINE_CREATE(ListView)
    using Node::addChild;
    // Widgets become items.
    void addChild(Node* child, int localZ) override;
    void setItemModel(Widget* model) { m_model = model; }
    void pushBackDefaultItem();
    void pushBackItem(Widget* item);
    void removeAllItems();
    const std::vector<Widget*>& items() const { return m_items; }
    void setItemMargin(float margin);
    void setContentSize(const Size& size) override;
    void layOutItems();

protected:
    Node* newInstance() const override { return new ListView(); }
    void copyFrom(const Node& other) override;
    void itemRemoved(Node* child) override;

private:
    RefPtr<Widget> m_model;
    std::vector<Widget*> m_items;
    float m_margin = 0;
};

// One page at a time, turned sideways.
class PageView : public ScrollView {
public:
    using TurnCallback = std::function<void(PageView*)>;
    ENGINE_CREATE(PageView)
    PageView();
    using Node::addChild;
    // Widgets become pages.
    void addChild(Node* child, int localZ) override;
    void addPage(Widget* page);
    void removeAllPages();
    int pageCount() const { return static_cast<int>(m_pages.size()); }
    Widget* page(int index) const;
    int currentPage() const { return m_current; }
    void setCurrentPage(int index);
    void scrollToPage(int index);
    // A drag of this many points turns the page.
    void setTurnThreshold(float points) { m_threshold = points; }
    // After a page has turned.
    void onTurn(TurnCallback callback) { m_turned = std::move(callback); }
    void setContentSize(const Size& size) override;

protected:
    Node* newInstance() const override { return new PageView(); }
    void copyFrom(const Node& other) override;
    void itemRemoved(Node* child) override;
    void dragged(const Vec2& delta) override;
    void released(const Vec2& velocity) override;

private:
    void layOutPages();
    void arrive(int index);
    std::vector<Widget*> m_pages;
    TurnCallback m_turned;
    float m_threshold = 200;
    float m_dragged = 0;
    int m_current = 0;
    int m_turning = 0; // so many pages on from there
};

} // namespace engine
