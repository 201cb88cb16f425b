// The window, or an off-screen target of the same size, with its drawing context and input.
#pragma once

#include "engine/base/Events.h"
#include "engine/base/Geometry.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// How the design area is brought into the window.
enum class ResolutionPolicy { ExactFit, ShowAll };

struct ContextAttributes {
    int red = 8, green = 8, blue = 8, alpha = 8, depth = 24, stencil = 8;
};

class Window {
public:
    // Null when neither a display nor the off-screen driver can be used. The frame is `size` times `zoom`.
    static std::unique_ptr<Window> create(const std::string& name, const Rect& rect, float zoom = 1.0f);
    // Before any window: what its context must have, and whether it is drawn off-screen.
    static void setContextAttributes(const ContextAttributes& attributes);
    static void setOffscreen(bool offscreen);
    virtual ~Window() = default;

    // In pixels. The game is played lying: a screen that is held upright is given as it will be when it has turned.
    Size frameSize() const { return {std::max(m_frameSize.width, m_frameSize.height), std::min(m_frameSize.width, m_frameSize.height)}; }
    const Size& designSize() const { return m_designSize; }
    ResolutionPolicy policy() const { return m_policy; }
    void setDesignResolution(const Size& size, ResolutionPolicy policy);
    // The part of the frame that shows the design area, in pixels from the lower left.
    const Rect& viewport() const { return m_viewport; }
    // From window pixels with the origin at the upper left.
    Vec2 toDesign(const Vec2& pixel) const;
    Vec2 toPixel(const Vec2& point) const;

    // Reads the system's events and feeds them into the director. False when the window was closed.
    virtual bool pollInput() = 0;
    virtual void present() = 0;
    // The system's keyboard comes, also when the player has put it away; it leaves the field, in design points, in sight.
    // True for one on the screen, which corrects what it has typed.
    virtual bool openKeyboard(const Rect& field) = 0;
    virtual void closeKeyboard() = 0;
    // RGBA rows from the top, of the frame that was drawn last.
    virtual std::vector<uint8_t> readPixels() = 0;
    bool savePicture(const std::string& path);

protected:
    Window(const Size& frame);
    void layOut();
    Size m_frameSize;
    Size m_designSize;
    Size m_shape; // of the picture
    Rect m_viewport;
    ResolutionPolicy m_policy = ResolutionPolicy::ExactFit;
};

} // namespace engine
