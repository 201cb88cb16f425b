// Collects what the nodes of a frame draw and hands it to OpenGL in as few calls as possible: neighbours
// with the same texture, blending and program become one. OpenGL is called only after the whole scene was
// visited. A recorder sees every call in tests.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"
#include "engine/render/ContextObject.h"
#include "engine/render/Texture.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace engine {

class ProgramState;

// OpenGL factors.
struct BlendFunction {
    unsigned source = 0x0302;      // GL_SRC_ALPHA
    unsigned destination = 0x0303; // GL_ONE_MINUS_SRC_ALPHA
    constexpr bool operator==(const BlendFunction&) const = default;
};
inline constexpr unsigned kSourceAlpha = 0x0302;
inline constexpr BlendFunction kBlendAlpha{kSourceAlpha, 0x0303};
inline constexpr BlendFunction kBlendPremultiplied{1, 0x0303}; // for colours that were multiplied with their alpha
inline constexpr BlendFunction kBlendAdditive{kSourceAlpha, 1};

struct Vertex {
    float x, y;
    Color4B color;
    float u, v;
};

struct Material {
    Texture* texture = nullptr; // null = colour only
    BlendFunction blend;
    ProgramState* program = nullptr; // null = the usual one for the texture
    bool operator==(const Material&) const = default;

    // Blending that is meant for plain colours does the same with a premultiplied texture.
    static Material of(Texture* texture, BlendFunction blend, ProgramState* program = nullptr)
    {
        if (blend.source == kSourceAlpha && texture && texture->isPremultiplied()) blend.source = 1;
        return {texture, blend, program};
    }
    // The vertex colour that tints and fades a picture under this blending.
    Color4B tint(const Color3B& color, uint8_t opacity) const
    {
        if (blend.source == kSourceAlpha || opacity == 255) return {color.r, color.g, color.b, opacity};
        const auto faded = [&](uint8_t part) { return static_cast<uint8_t>((part * opacity + 127) / 255); };
        return {faded(color.r), faded(color.g), faded(color.b), opacity};
    }
};

// What was handed to OpenGL in one call.
struct DrawCall {
    Material material;
    std::vector<Vertex> vertices; // triangles
    int stencilDepth;
};

class Renderer {
public:
    Renderer();
    ~Renderer();

    // ---- For nodes, while they are visited
    // Room for a quad, to be filled at once: lower left, lower right, upper left, upper right.
    Vertex* addQuad(const Material& material)
    {
        uint64_t fresh = 0;
        return addQuad(material, fresh);
    }
    // The same for who draws one quad in every frame. Last frame's corners are still there, and a quad that stands
    // where it stood needs none: the answer is null. `stamp` is the renderer's mark of what it was given; setting it
    // to 0 says that the corners have changed.
    Vertex* addQuad(const Material& material, uint64_t& stamp)
    {
        if (m_kind != Kind::Quads || m_next + 4 > m_runEnd || m_material != material) openRun(Kind::Quads, material, 4);
        uint64_t& held = m_stamps[m_next / 4];
        Vertex* corners = m_vertices.data() + m_next;
        m_next += 4;
        if (stamp == 0) stamp = ++m_lastStamp;
        else if (held == stamp) return nullptr;
        held = stamp;
        return corners;
    }
    void drawQuad(const Material& material, const Vertex (&corners)[4]);
    // Room for three vertices a triangle.
    Vertex* addTriangles(const Material& material, size_t vertices);
    void drawTriangles(const Material& material, const Vertex* vertices, size_t count);

    // Draws by itself when its turn comes: after everything of a lower global z. It may use client arrays and
    // change any state of OpenGL.
    void addCommand(float globalZ, std::function<void()> command);

    // What is drawn between the first two calls limits everything up to endClip. Clips nest.
    void beginClip();
    void clipContent();
    void endClip();

    // ---- For commands: state of OpenGL, set unless it is so already
    void bindTexture(unsigned handle);
    void setBlend(const BlendFunction& blend);
    void setDepthTest(bool on);
    void setDepthWrite(bool on);
    void setCullFace(bool on);
    enum Attribute : unsigned { Position = 1, Color = 2, TexCoord = 4 };
    // Which vertex attributes are read from arrays.
    void setAttributes(unsigned attributes);
    // With all its uniforms, for points in the space of `transform`. False when the program draws nothing.
    bool useProgram(ProgramState& state, const AffineTransform& transform);
    // Somebody else has changed the state of OpenGL.
    void forgetState();

    // ---- For the frame loop
    // Returns the flags for visiting the scene.
    uint32_t beginFrame();
    void endFrame();
    // Draws at once what was visited outside a frame.
    void flush();

    bool hasContext() const { return m_context; }
    // Also when a lost one is new: programs and textures are built again.
    void setContext(bool available);
    // Without drawing a frame is worked out all the same, but nothing of it goes to OpenGL. flush() always draws.
    bool isDrawing() const { return m_drawing; }
    void setDrawing(bool on) { m_drawing = on; }
    void setRecorder(std::function<void(const DrawCall&)> recorder) { m_recorder = std::move(recorder); }
    // Of the last frame.
    size_t drawCalls() const { return m_drawCalls; }

private:
    friend class RenderTarget;
    enum class Kind : uint8_t { None, Quads, Triangles, Command, BeginClip, ClipContent, EndClip };
    struct Run {
        Kind kind;
        Material material;
        size_t first, count; // vertices; of a command, its place in the list
        float globalZ;
    };
    // Of OpenGL; -1 = unknown
    struct State {
        int64_t program = -1, texture = -1, attributes = -1;
        int64_t blendSource = -1, blendDestination = -1;
        int depthTest = -1, depthWrite = -1, cullFace = -1;
    };

    void openRun(Kind kind, const Material& material, size_t vertices);
    void closeRun();
    void submit();
    void drawRun(const Run& run);
    void record(const Run& run) const;
    bool useProgram(ProgramState* state, const Texture* texture, const float (&matrix)[16]);
    void prepareBuffers();
    void applyStencil(bool drawing) const;
    void setView(const Rect& points, const Rect& pixels);

    // All vertices of the frame, cut into runs of the same material. The last run is still open.
    std::vector<Vertex> m_vertices;
    std::vector<uint64_t> m_stamps; // of what every four of them hold
    uint64_t m_lastStamp = 0;
    size_t m_next = 0, m_runEnd = 0;
    Material m_material;
    Kind m_kind = Kind::None;
    std::vector<Run> m_runs;
    std::vector<std::function<void()>> m_commands;

    State m_state;
    float m_matrix[16] = {}; // design points to clip space, column by column
    unsigned m_vertexBuffer = 0, m_indexBuffer = 0;
    int m_stencilDepth = 0;
    size_t m_drawCalls = 0;
    bool m_context = false;
    bool m_drawing = true;
    bool m_visitedOutside = false;
    std::function<void(const DrawCall&)> m_recorder;
};

// A small picture that stands for a part of the window, drawn outside the frame:
//
//     target->begin();
//     node->visit(renderer, AffineTransform(), Node::kTransformChanged);
//     target->end();
//     renderer.flush();
class RenderTarget : public Object, private ContextObject {
public:
    ENGINE_CREATE(RenderTarget)
    bool init(int width, int height);

    // The target's lower left corner in the window, and which design points fill which pixels of the window.
    // Without this it is the window's own lower left corner.
    void setVirtualViewport(const Vec2& origin, const Rect& points, const Rect& pixels);
    void begin(const Color4F& clear = {0, 0, 0, 0});
    void end();

private:
    ~RenderTarget() override;
    void onContextLost() override { m_frameBuffer = m_texture = m_stencil = 0; }
    void bind(const Color4F& clear);

    int m_width = 0, m_height = 0;
    Vec2 m_origin;
    Rect m_points, m_pixels;
    unsigned m_frameBuffer = 0, m_texture = 0, m_stencil = 0;
    int m_previousBuffer = 0;
    int m_previousView[4] = {};
    float m_previousMatrix[16] = {};
};

} // namespace engine
