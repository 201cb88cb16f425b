// The screens are designed for 1136 x 640. This widens or heightens the design area to the window's shape,
// and shifts what was built for the original size.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/base/Singleton.h"

#include <string>

namespace engine {
class Node;
}

namespace varn {

class ViewSizeManager : public Singleton<ViewSizeManager> {
public:
    static constexpr float kBaseWidth = 1136;
    static constexpr float kBaseHeight = 640;

    // In design points; read directly by the screens.
    float designWidth = kBaseWidth;
    float designHeight = kBaseHeight;
    float halfDesignWidth = kBaseWidth / 2;
    float halfDesignHeight = kBaseHeight / 2;

    float getOriDesignWidth() const { return kBaseWidth; }
    float getOriDesignHeight() const { return kBaseHeight; }
    float getDesignWidth() const { return designWidth; }
    float getDesignHeight() const { return designHeight; }
    float getHalfDesignWidth() const { return halfDesignWidth; }
    float getHalfDesignHeight() const { return halfDesignHeight; }
    engine::Size getOriDesignSize() const { return {kBaseWidth, kBaseHeight}; }
    engine::Size getDesignSize() const { return {designWidth, designHeight}; }
    // Devices with a notch, on which a screen may have a layout of its own: X_special.csb in place of X.csb.
    bool isSpecialScreen() const { return m_specialScreen; }
    void setSpecialScreen(bool special) { m_specialScreen = special; }
    static std::string layoutFor(const std::string& path);

    // Adapts the design size, as it is now, to the window. The scripts decide when.
    void setView();
    // Gives the node the design size and lays its children out again.
    static void DoLayout(engine::Node* node);
    // Moves a node that was built for the original size by half of what has been added.
    static void onResizeWindow(engine::Node* node);
    // From percent of the design size.
    void conertToAbsolutePosition(engine::Vec2& percent) const { percent = getAbsoluteWorldPosition(percent.x, percent.y); }
    engine::Vec2 getAbsoluteWorldPosition(float x, float y) const { return {designWidth * x / 100, designHeight * y / 100}; }

private:
    bool m_specialScreen = false;
};

} // namespace varn
