// What part of the battle map is seen, and how large: dragged and pinched by the player, moved and zoomed by skills and
// the tutorial, shaken by heavy hits. The map always covers the window.
//
// Every zoom keeps one point of the map, the map focus, under one point of the screen, the screen focus.
#pragma once

#include "game/battleview/actor/ScreenShakeAction.h"
#include "game/ui/touch/DragLayer.h"

#include <optional>

namespace varn {

class BattleCamera : public DragLayer {
public:
    static constexpr float kMaxZoom = 1.25f;

    ENGINE_CREATE(BattleCamera)
    // For the map of the battle's grid; it looks at its middle.
    bool init() override;
    engine::Node* mapRoot() const { return m_mapRoot; }
    static engine::Vec2 screenCentre();

    float zoom() const { return m_zoom; }
    float minZoom() const { return m_minZoom; }
    void setZoom(float zoom);
    // The map point that lies there now is to stay there.
    void focusOn(const engine::Vec2& screenPoint);
    void lookAt(const engine::Vec2& mapPoint, float zoom);

    void beginPinch(const engine::Vec2& first, const engine::Vec2& second);
    void pinch(const engine::Vec2& first, const engine::Vec2& second);
    bool onDragBegan(engine::Touch* touch, engine::Event* event) override;
    void onDragMove(engine::Touch* touch, engine::Event* event) override;

    // Brings the centre of a cell to a point of the screen.
    void doAutoMove(int cellX, int cellY, const engine::Vec2& screenPoint, float duration);
    void stopAutoMove() { m_autoMove.reset(); }
    // About the centre of the screen; zoom a second, and zoom a second squared.
    void doAutoScale(float target, float velocity, float acceleration) { m_autoScale = {target, velocity, acceleration}; }
    void addScreenShake(const ScreenShakeInfo& info);
    // In battle time; the gliding after a drag runs in frame time by itself.
    void advance(float dt);

private:
    struct AutoMove {
        engine::Vec2 start, end;
        float duration, elapsed;
    };
    struct AutoScale {
        float target, velocity, acceleration;
    };

    void valideScaleAndDrag();
    void processAutoMove(float dt);
    void processAutoScale(float dt);
    void processScreenShake(float dt);

    engine::RefPtr<engine::Node> m_mapRoot;
    engine::Size m_mapSize;
    float m_zoom = 1, m_minZoom = 1;
    engine::Vec2 m_screenFocus, m_mapFocus;
    float m_pinchZoom = 1, m_pinchDistance = 1;
    engine::Vec2 m_lastTouch;
    bool m_hasMovedByItself = false; // fingers that are down go on from there
    std::optional<AutoMove> m_autoMove;
    std::optional<AutoScale> m_autoScale;
    ScreenShakeAction m_shake;
    engine::Vec2 m_shakeBase;
};

} // namespace varn
