/*
 * Opens an SDL window with an OpenGL ES 2 context, turns system events into touches, keys and
 * text, and converts between window pixels and design points. The attributes and the off-screen
 * switch are read when a window is created, so they have to be set first. Layout derives a
 * viewport from the frame, the design size and the policy; touches and the keyboard's field are
 * converted through it. Polling then hands touches and keys to the director's dispatcher, typed
 * text to the edit box, and changes between background and foreground to the application.
 */
#include "engine/platform/Window.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/platform/Application.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/widget/EditBox.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <algorithm>
#include <string_view>

namespace engine {

namespace {

ContextAttributes contextAttributes;
bool offscreen = false;

// The mouse is finger 0; with Ctrl or Alt held a second finger mirrors it about the window's centre, to pinch. Many
// desktops keep Alt for themselves, to move the window.
constexpr int kMouseFinger = 1000;
constexpr int kMirrorFinger = 1001;

struct KeyName {
    SDL_Keycode code;
    Key key;
};
constexpr KeyName kKeys[] = {
    {SDLK_AC_BACK, Key::Back},   {SDLK_ESCAPE, Key::Escape},   {SDLK_MENU, Key::Menu},           {SDLK_RETURN, Key::Enter},
    {SDLK_SPACE, Key::Space},    {SDLK_TAB, Key::Tab},         {SDLK_BACKSPACE, Key::Backspace}, {SDLK_DELETE, Key::Delete},
    {SDLK_HOME, Key::Home},      {SDLK_END, Key::End},         {SDLK_LEFT, Key::Left},           {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},          {SDLK_DOWN, Key::Down},       {SDLK_LSHIFT, Key::LeftShift},    {SDLK_RSHIFT, Key::RightShift},
    {SDLK_LCTRL, Key::LeftCtrl}, {SDLK_RCTRL, Key::RightCtrl}, {SDLK_LALT, Key::LeftAlt},        {SDLK_MINUS, Key::Minus},
    {SDLK_PLUS, Key::Plus},      {SDLK_EQUALS, Key::Plus},     {SDLK_KP_ENTER, Key::Enter},
};

// Letters and digits are found by their distance from the first one, so Key must list them without
// gaps, in SDL's order: SDLK_c is two past SDLK_a and gives Key::A + 2. Everything else is looked
// up in the table.
Key keyOf(SDL_Keycode code)
{
    if (code >= SDLK_a && code <= SDLK_z) return static_cast<Key>(static_cast<int>(Key::A) + (code - SDLK_a));
    if (code >= SDLK_0 && code <= SDLK_9) return static_cast<Key>(static_cast<int>(Key::Digit0) + (code - SDLK_0));
    for (const KeyName& known : kKeys)
        if (known.code == code) return known.key;
    return Key::None;
}

// As large as it goes into the frame without changing its shape, in the middle.
Rect fitted(const Size& shape, const Size& frame)
{
    // The smaller ratio wins, so both sides fit. A shape of 960x640 in a frame of 1920x1080 has
    // the ratios 2 and 1.6875; it is shown as 1620x1080, with 150 pixels free on the left and
    // right.
    const Size shown = shape * std::min(frame.width / shape.width, frame.height / shape.height);
    return {(frame.width - shown.width) / 2, (frame.height - shown.height) / 2, shown.width, shown.height};
}

class SdlWindow : public Window {
public:
    SdlWindow(SDL_Window* window, SDL_GLContext context, const Size& frame) : Window(frame), m_window(window), m_context(context) {}

    ~SdlWindow() override
    {
        // The renderer is told while the context still exists; then the context goes before the
        // window that it belongs to.
        Director::instance().renderer().setContext(false);
        SDL_GL_DeleteContext(m_context);
        SDL_DestroyWindow(m_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void present() override { SDL_GL_SwapWindow(m_window); }

    bool openKeyboard(const Rect& field) override
    {
        // Design points count upwards and SDL's rectangle downwards, so the field's upper left and
        // lower right corners are converted. That keeps the width and height positive.
        const Vec2 from = toPixel({field.x, field.maxY()}), to = toPixel({field.maxX(), field.y});
        const SDL_Rect pixels{static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(to.x - from.x),
                              static_cast<int>(to.y - from.y)};
        SDL_SetTextInputRect(&pixels);
        SDL_StartTextInput();
        return SDL_HasScreenKeyboardSupport() == SDL_TRUE;
    }

    void closeKeyboard() override { SDL_StopTextInput(); }

    std::vector<uint8_t> readPixels() override
    {
        // The raw frame size is used here, not frameSize(), which would swap the sides of an
        // upright screen.
        const auto width = static_cast<size_t>(m_frameSize.width);
        const auto height = static_cast<size_t>(m_frameSize.height);
        std::vector<uint8_t> pixels(width * height * 4);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, static_cast<int>(width), static_cast<int>(height), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        // OpenGL delivers the lowest row first, so rows are swapped from the outside in. With five
        // rows, 0 and 4 change places, then 1 and 3, and row 2 stays.
        for (size_t y = 0; y < height / 2; ++y)
            std::swap_ranges(pixels.begin() + static_cast<long>(y * width * 4), pixels.begin() + static_cast<long>((y + 1) * width * 4),
                             pixels.begin() + static_cast<long>((height - 1 - y) * width * 4));
        // What blending has left in the alpha channel would otherwise make parts of a saved
        // picture transparent.
        for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
        return pixels;
    }

    bool pollInput() override
    {
        using Phase = EventDispatcher::Phase;
        SDL_Event event;
        while (SDL_PollEvent(&event)) {
            // Nobody presses what lies behind a frozen picture.
            const bool isInput = event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE;
            // SDL numbers its events in groups: keyboard, mouse and touch lie within this range,
            // while quitting, window changes and the device reset lie outside it and are still
            // handled.
            if (isInput && !Director::instance().isAnimating()) continue;
            switch (event.type) {
            case SDL_QUIT: return false;
            case SDL_WINDOWEVENT: changed(event.window); break;
            case SDL_RENDER_DEVICE_RESET: Director::instance().renderer().setContext(true); break;
            case SDL_MOUSEBUTTONDOWN:
                // SDL also reports a touch as a mouse press; the finger events below already
                // deliver it, so it would count twice.
                if (event.button.button != SDL_BUTTON_LEFT || event.button.which == SDL_TOUCH_MOUSEID) break;
                // Decided at the press and kept until the next one: letting go of Ctrl during a
                // drag must not leave the second finger without its end.
                m_pinching = (SDL_GetModState() & (KMOD_CTRL | KMOD_ALT)) != 0;
                mouse(Phase::Began, event.button.x, event.button.y);
                break;
            case SDL_MOUSEMOTION:
                if (m_pressed && !movesOn()) mouse(Phase::Moved, event.motion.x, event.motion.y);
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT && m_pressed) mouse(Phase::Ended, event.button.x, event.button.y);
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP: {
                if (event.tfinger.touchId == SDL_MOUSE_TOUCHID) break; // heard as the mouse
                const Phase phase = event.type == SDL_FINGERDOWN     ? Phase::Began
                                    : event.type == SDL_FINGERMOTION ? Phase::Moved
                                                                     : Phase::Ended;
                // SDL gives finger positions as fractions of the window: 0.5 across a frame 1920
                // pixels wide is pixel 960.
                touch(phase, {{static_cast<int>(event.tfinger.fingerId),
                               toDesign({event.tfinger.x * m_frameSize.width, event.tfinger.y * m_frameSize.height})}});
                break;
            }
            case SDL_TEXTINPUT: EditBox::type(event.text.text); break;
            case SDL_KEYDOWN:
            case SDL_KEYUP: key(event.key); break;
            default: break;
            }
        }
        return true;
    }

private:
    // The game chose its policy for the frame that it found: what the user makes of the window does not distort it.
    void resized(const Size& pixels)
    {
        // An empty frame would give an empty viewport, by whose sides toDesign divides.
        if (pixels == m_frameSize || pixels.width <= 0 || pixels.height <= 0) return;
        m_frameSize = pixels;
        // The shape stays that of the last layout. A picture of 1920x1080 in a window dragged to
        // 1000x1000 is shown as 1000x562.5, with 218.75 pixels free above and below.
        m_viewport = fitted(m_shape, pixels);
    }

    // A window that is put away is the desktop's way into the background.
    void changed(const SDL_WindowEvent& event)
    {
        if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) resized({static_cast<float>(event.data1), static_cast<float>(event.data2)});
        const bool away = event.event == SDL_WINDOWEVENT_MINIMIZED;
        const bool back = event.event == SDL_WINDOWEVENT_RESTORED || event.event == SDL_WINDOWEVENT_MAXIMIZED;
        Application* application = Application::instance();
        // The exchange comes last, so other window events leave m_away alone. It also filters
        // repeats: maximizing a window that was never put away does not report a return to the
        // foreground.
        if (!application || !(away || back) || std::exchange(m_away, away) == away) return;
        away ? application->onBackground() : application->onForeground();
    }

    // A mouse reports many times a frame, a touch screen once; what glides takes the last move for a frame's.
    static bool movesOn()
    {
        SDL_Event next;
        // Looks at the next key or mouse event without removing it. For move, move, release the
        // first move is dropped and the second is delivered, because a release follows it; so the
        // last position before a release or key is not lost.
        return SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_KEYDOWN, SDL_MOUSEBUTTONUP) == 1 && next.type == SDL_MOUSEMOTION;
    }

    // What begins beside the picture touches nothing. A point is left for what rounding adds at its edge.
    void touch(EventDispatcher::Phase phase, std::vector<EventDispatcher::Finger> fingers) const
    {
        const Rect picture(-1, -1, designSize().width + 2, designSize().height + 2);
        // Later phases are not filtered, so a finger that slides off the picture still gets its
        // moves and its end.
        if (phase == EventDispatcher::Phase::Began)
            std::erase_if(fingers, [&](const auto& one) { return !picture.contains(one.location); });
        Director::instance().events().touch(phase, fingers);
    }

    void mouse(EventDispatcher::Phase phase, int x, int y)
    {
        m_pressed = phase != EventDispatcher::Phase::Ended;
        const Vec2 at(static_cast<float>(x), static_cast<float>(y));
        std::vector<EventDispatcher::Finger> fingers{{kMouseFinger, toDesign(at)}};
        // The point opposite the centre is the frame size minus the position: in a frame of
        // 800x600, (100, 50) is mirrored to (700, 550). Both fingers share each phase.
        if (m_pinching) fingers.push_back({kMirrorFinger, toDesign(Vec2(m_frameSize.width, m_frameSize.height) - at)});
        touch(phase, std::move(fingers));
    }

    void key(const SDL_KeyboardEvent& event)
    {
        // Without an edit box that owns the input, Ctrl+V goes on as an ordinary key.
        if (event.type == SDL_KEYDOWN && event.keysym.sym == SDLK_v && (event.keysym.mod & KMOD_CTRL) && EditBox::inputOwner()) {
            char* pasted = SDL_GetClipboardText();
            EditBox::type(pasted ? pasted : "");
            SDL_free(pasted);
            return;
        }
        if (const Key known = keyOf(event.keysym.sym); known != Key::None)
            Director::instance().events().key(known, event.type == SDL_KEYDOWN);
    }

    SDL_Window* m_window;
    SDL_GLContext m_context;
    bool m_pressed = false;
    bool m_pinching = false;
    bool m_away = false;
};

} // namespace

void Window::setContextAttributes(const ContextAttributes& attributes) { contextAttributes = attributes; }
void Window::setOffscreen(bool on) { offscreen = on; }

std::unique_ptr<Window> Window::create(const std::string& name, const Rect& rect, float zoom)
{
    // Left to itself, the library draws where nobody sees it when no desktop answers.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, offscreen ? "offscreen" : "x11,wayland,android");
    // The other way to a drawing context knows OpenGL ES on some X servers only.
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    // On a phone the screen turns to lie, and the back key is the game's.
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    // What Ctrl+C does is for the host to say.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // The video driver is chosen here, so the hints have to be set before.
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        log("no window: %s", SDL_GetError());
        return nullptr;
    }
    // SDL reads these attributes when it creates the window and the context; set later, they would
    // not affect either.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_RED_SIZE, contextAttributes.red);
    SDL_GL_SetAttribute(SDL_GL_GREEN_SIZE, contextAttributes.green);
    SDL_GL_SetAttribute(SDL_GL_BLUE_SIZE, contextAttributes.blue);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, contextAttributes.alpha);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, contextAttributes.depth);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, contextAttributes.stencil);
    const Size frame = rect.size() * zoom;
    // Else a phone's own bars stay beside the picture.
    const uint32_t place = std::string_view(SDL_GetPlatform()) == "Android" ? SDL_WINDOW_FULLSCREEN_DESKTOP : SDL_WINDOW_RESIZABLE;
    SDL_Window* window = SDL_CreateWindow(name.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, static_cast<int>(frame.width),
                                          static_cast<int>(frame.height), SDL_WINDOW_OPENGL | place);
    SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
    // Covers a failed window as well as a failed context. The error is logged before the clean-up,
    // whose own calls could replace it.
    if (!context) {
        log("no window: %s", SDL_GetError());
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    SDL_GL_SetSwapInterval(offscreen ? 0 : 1);
    // A phone's window is as large as its screen, whatever was asked for.
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    auto result = std::make_unique<SdlWindow>(window, context, Size(static_cast<float>(width), static_cast<float>(height)));
    // The design area keeps the size asked for without the zoom: 960x640 at zoom 1.5 asks for a
    // window of 1440x960, but is still laid out in 960x640 points.
    result->setDesignResolution(rect.size(), ResolutionPolicy::ExactFit);
    return result;
}

Window::Window(const Size& frame) : m_frameSize(frame), m_designSize(frame) { layOut(); }

void Window::setDesignResolution(const Size& size, ResolutionPolicy policy)
{
    // An unusable size leaves the old policy in place too. Both sides are divisors in toPixel.
    if (size.width <= 0 || size.height <= 0) return;
    m_designSize = size;
    m_policy = policy;
    layOut();
}

void Window::layOut()
{
    // ExactFit takes the frame's own shape, so the two axes may scale differently; otherwise the
    // design's shape is kept and margins remain. On a screen held upright at 1080x1920,
    // frameSize() gives 1920x1080, and the picture is 1080x607.5 until the screen turns.
    m_shape = m_policy == ResolutionPolicy::ExactFit ? frameSize() : m_designSize;
    m_viewport = fitted(m_shape, m_frameSize);
}

Vec2 Window::toDesign(const Vec2& pixel) const
{
    // Pixels count from the top and the viewport from the bottom, so y is turned over first. With
    // a design of 960x640 and a viewport of 1620x1080 at x 150 in a frame of 1920x1080, pixel
    // (960, 270) becomes (480, 480).
    return {(pixel.x - m_viewport.x) * m_designSize.width / m_viewport.width,
            (m_frameSize.height - pixel.y - m_viewport.y) * m_designSize.height / m_viewport.height};
}

Vec2 Window::toPixel(const Vec2& point) const
{
    // The inverse of toDesign: the same (480, 480) leads back to pixel (960, 270).
    return {m_viewport.x + point.x * m_viewport.width / m_designSize.width,
            m_frameSize.height - m_viewport.y - point.y * m_viewport.height / m_designSize.height};
}

bool Window::savePicture(const std::string& path)
{
    return Image::fromPixels(static_cast<int>(m_frameSize.width), static_cast<int>(m_frameSize.height), readPixels())->savePng(path);
}

} // namespace engine
