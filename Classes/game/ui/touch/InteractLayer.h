// A view that is moved with one finger and zoomed with two: city and world map. It tells taps, long taps and
// drags apart, and offers each to its handlers before it acts on it.
#pragma once

#include "game/ui/touch/DragLayer.h"

#include <functional>
#include <map>

namespace varn {

class InteractLayer : public DragLayer {
public:
    using Handler = std::function<void(engine::Touch*, engine::Event*)>;
    // True: taken.
    using Offer = std::function<bool(engine::Touch*, engine::Event*)>;

    ENGINE_CREATE(InteractLayer)
    bool init() override;

    // Smallest and largest scale.
    void setScaleRange(const engine::Vec2& range);
    using DragLayer::setDragData;
    // The content's size and corner at scale 1. It covers the view at any scale.
    void setDragData(float width, float height, float x, float y, float scale);
    using DragLayer::setScale;
    void setScale(float scale) override;

    int getTouchCount() const { return static_cast<int>(m_touchPoints.size()); }
    void clearMultiTouches() { m_touchPoints.clear(); }
    void clearMultiTouches2Lua() { clearMultiTouches(); }
    bool isLocked() const { return m_bLocked; }

    bool onDragBegan(engine::Touch* touch, engine::Event* event) override;
    void onDragMove(engine::Touch* touch, engine::Event* event) override;
    void onDragEnd(engine::Touch* touch, engine::Event* event) override;
    void onDragCancel(engine::Touch* touch, engine::Event* event) override;
    virtual void onTouched(engine::Touch* touch, engine::Event* event);
    virtual void onLongTap(float dt);
    // Of the two fingers that pinch.
    virtual void onMultiTouchesBegan();
    virtual void onMultiTouchesMoved();
    virtual void onMultiTouchesEnded();
    virtual void onMultiTouchesCancelled() { onMultiTouchesEnded(); }
    using GameLayer::onMultiTouchesBegan;
    using GameLayer::onMultiTouchesCancelled;
    using GameLayer::onMultiTouchesEnded;
    using GameLayer::onMultiTouchesMoved;

    // A drag that the handlers took is theirs until it ends.
    Offer m_dragBeganFunc, m_dragMovedFunc;
    Handler m_dragEndedFunc, m_dragCancelledFunc;
    Offer m_touchedFunc, m_longTapFunc;
    Handler m_touchedFallbackFunc, m_longTapFallbackFunc;

protected:
    void doMultiTouchesBegan(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesMoved(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesEnded(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesCancelled(const Touches& touches, engine::Event* event) override;
    void forgetTouches() override;
    void addTouch(const Touches& touches);
    // False when none of them was followed.
    bool removeTouch(const Touches& touches);

    // Touches do nothing while the view moves by itself. A finger that is still down begins anew afterwards.
    void setLocked(bool locked);

    std::map<int, engine::Vec2> m_touchPoints; // screen positions by finger

private:
    struct Pinch {
        int first = -1, second = -1; // fingers
        float distance = 1;
        float scale = 1;
        engine::Vec2 center, centerInLayer, position;
    };
    void armLongTap(engine::Touch* touch, engine::Event* event);
    void disarmLongTap(const engine::Touch* touch = nullptr);
    // False when a lifted finger changes nothing for the others.
    bool letGo(const Touches& touches);

    bool m_bLocked = false;
    engine::Vec2 m_scaleRange{0.3f, 1};
    engine::Rect m_content;
    Pinch m_pinch;
    engine::RefPtr<engine::Touch> m_longTapTouch;
    engine::RefPtr<engine::Event> m_longTapEvent;
    bool m_tapCandidate = false;
    bool m_dragByHandlers = false;
};

} // namespace varn
