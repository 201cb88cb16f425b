// Collects what the nodes of a frame draw and hands it to OpenGL in as few calls as possible: neighbours
// with the same texture, blending and program become one. A recorder sees every call in tests.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Geometry.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

class Node;
class ProgramState;
class Texture;

// OpenGL factors, for colours that are not multiplied with their alpha unless the texture says so.
struct BlendFunction {
    unsigned source = 0x0302;        // GL_SRC_ALPHA
    unsigned destination = 0x0303;   // GL_ONE_MINUS_SRC_ALPHA
    constexpr bool operator==(const BlendFunction&) const = default;
};
inline constexpr BlendFunction kBlendAlpha{0x0302, 0x0303};
inline constexpr BlendFunction kBlendPremultiplied{1, 0x0303};
inline constexpr BlendFunction kBlendAdditive{0x0302, 1};

struct Vertex {
    float x, y;
    Color4B color;
    float u, v;
};

struct Material {
    Texture* texture = nullptr;             // null = colour only
    BlendFunction blend;
    ProgramState* program = nullptr;        // null = the usual one for the texture
    bool operator==(const Material&) const = default;
};

// What was handed to OpenGL in one call.
struct DrawCall {
    Material material;
    std::vector<Vertex> vertices;           // triangles
    int stencilDepth;
};

class Renderer {
public:
    Renderer();
    ~Renderer();

    // Corners: lower left, lower right, upper left, upper right.
    void drawQuad(const Material& material, const Vertex (&corners)[4]);
    void drawTriangles(const Material& material, const Vertex* vertices, size_t count);

    // Draws by itself when its turn comes: after everything of a lower global z.
    void addCommand(float globalZ, std::function<void()> command);

    // What `stencil` draws between the two calls limits everything drawn until endClip. Clips nest.
    void beginClip();
    void clipContent();
    void endClip();

    void beginFrame();
    void endFrame();
    // Hands over what was collected so far, now.
    void flush();

    // The state that custom commands change behind our back is told through these.
    void useProgram(unsigned handle);
    void bindTexture(unsigned handle);
    void setBlend(const BlendFunction& blend);
    void setDepthTest(bool on);
    void setCullFace(bool on);
    void forgetState();

    // Design points to clip space, column by column, as "u_matrix" takes it.
    const float* matrix() const { return m_matrix; }
    void setMatrix(const float (&matrix)[16]);

    bool hasContext() const { return m_context; }
    void setContext(bool available);
    void setRecorder(std::function<void(const DrawCall&)> recorder);
    size_t drawCalls() const { return m_drawCalls; }
    // The scene is being drawn right now.
    bool isDrawing() const { return m_drawing; }

private:
    struct State;
    std::unique_ptr<State> m_state;
    float m_matrix[16] = {};
    size_t m_drawCalls = 0;
    bool m_context = false;
    bool m_drawing = false;
};

// Draws one node, outside the frame, into a small target that stands for a part of the window.
class RenderTarget {
public:
    // `origin` and `size` in window pixels.
    RenderTarget(int width, int height, const Vec2& origin);
    ~RenderTarget();
    // Clears to zero, draws, and returns RGBA rows from the bottom; zeros without a context.
    std::vector<uint8_t> draw(Node& node);

private:
    int m_width, m_height;
    Vec2 m_origin;
    unsigned m_frameBuffer = 0;
    unsigned m_texture = 0;
};

} // namespace engine
