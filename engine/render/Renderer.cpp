#include "engine/render/Renderer.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/node/Node.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/render/Texture.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cstddef>

namespace engine {

namespace {

constexpr size_t kMaxQuads = 16000;          // so that 16-bit indices reach every corner

} // namespace

// What was collected: one list of corners, cut into runs of the same material, and single commands.
struct Renderer::State {
    enum class Kind { Quads, Triangles, Command, BeginClip, ClipContent, EndClip };
    struct Run {
        Kind kind;
        Material material;
        size_t first = 0, count = 0;         // vertices
        float globalZ = 0;
        std::function<void()> command;
    };

    std::vector<Vertex> vertices;
    std::vector<Run> runs;
    std::vector<uint16_t> indices;
    std::function<void(const DrawCall&)> recorder;
    unsigned program = 0, texture = 0;
    BlendFunction blend{0, 0};
    int stencilDepth = 0;
    bool stencilDrawing = false;

    void add(Kind kind, const Material& material, const Vertex* corners, size_t count)
    {
        if (runs.empty() || runs.back().kind != kind || runs.back().material != material
            || (kind == Kind::Quads && runs.back().count >= kMaxQuads * 4))
            runs.push_back({kind, material, vertices.size(), 0, 0, nullptr});
        vertices.insert(vertices.end(), corners, corners + count);
        runs.back().count += count;
    }
};

Renderer::Renderer() : m_state(std::make_unique<State>())
{
    for (size_t i = 0; i < kMaxQuads; ++i)
        for (const int corner : {0, 1, 2, 2, 1, 3}) m_state->indices.push_back(static_cast<uint16_t>(i * 4 + static_cast<size_t>(corner)));
}

Renderer::~Renderer() = default;

void Renderer::drawQuad(const Material& material, const Vertex (&corners)[4])
{
    m_state->add(State::Kind::Quads, material, corners, 4);
}

void Renderer::drawTriangles(const Material& material, const Vertex* vertices, size_t count)
{
    if (count) m_state->add(State::Kind::Triangles, material, vertices, count);
}

void Renderer::addCommand(float globalZ, std::function<void()> command)
{
    m_state->runs.push_back({State::Kind::Command, {}, 0, 0, globalZ, std::move(command)});
}

void Renderer::beginClip() { m_state->runs.push_back({State::Kind::BeginClip, {}, 0, 0, 0, nullptr}); }
void Renderer::clipContent() { m_state->runs.push_back({State::Kind::ClipContent, {}, 0, 0, 0, nullptr}); }
void Renderer::endClip() { m_state->runs.push_back({State::Kind::EndClip, {}, 0, 0, 0, nullptr}); }

void Renderer::setContext(bool available)
{
    m_context = available;
    forgetState();
}

void Renderer::setRecorder(std::function<void(const DrawCall&)> recorder) { m_state->recorder = std::move(recorder); }

void Renderer::setMatrix(const float (&matrix)[16]) { std::copy(std::begin(matrix), std::end(matrix), m_matrix); }

void Renderer::beginFrame()
{
    m_drawing = true;
    m_drawCalls = 0;
    const Window* window = Director::instance().window();
    if (!window) return;
    const Size design = window->designSize();
    const float matrix[16] = {2 / design.width, 0, 0, 0, 0, 2 / design.height, 0, 0, 0, 0, 1, 0, -1, -1, 0, 1};
    setMatrix(matrix);
    if (!m_context) return;
    const Rect& view = window->viewport();
    forgetState();
    glViewport(static_cast<int>(view.x), static_cast<int>(view.y), static_cast<int>(view.width), static_cast<int>(view.height));
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_STENCIL_TEST);
    glClearColor(0, 0, 0, 1);
    glClearStencil(0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Renderer::endFrame()
{
    flush();
    m_drawing = false;
}

void Renderer::forgetState()
{
    m_state->program = m_state->texture = 0;
    m_state->blend = {0, 0};
}

void Renderer::useProgram(unsigned handle)
{
    if (m_state->program == handle) return;
    m_state->program = handle;
    glUseProgram(handle);
}

void Renderer::bindTexture(unsigned handle)
{
    if (m_state->texture == handle) return;
    m_state->texture = handle;
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, handle);
}

void Renderer::setBlend(const BlendFunction& blend)
{
    if (m_state->blend == blend) return;
    m_state->blend = blend;
    if (blend.source == GL_ONE && blend.destination == GL_ZERO) {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    glBlendFunc(blend.source, blend.destination);
}

void Renderer::setDepthTest(bool on) { on ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST); }
void Renderer::setCullFace(bool on) { on ? glEnable(GL_CULL_FACE) : glDisable(GL_CULL_FACE); }

namespace {

void setUniforms(Renderer& renderer, Program& program, const ProgramState* state)
{
    const int matrix = program.uniformLocation("u_matrix");
    if (matrix >= 0) glUniformMatrix4fv(matrix, 1, GL_FALSE, renderer.matrix());
    const int time = program.uniformLocation("u_time");
    if (time >= 0) {
        const auto seconds = static_cast<float>(now() % 3600000) / 1000.0f;
        glUniform4f(time, seconds / 10, seconds, seconds * 2, seconds * 4);
    }
    if (!state) return;
    int unit = 1;
    for (const auto& [name, value] : state->values()) {
        const int location = program.uniformLocation(name);
        if (location < 0) continue;
        if (const auto* f = std::get_if<float>(&value)) glUniform1f(location, *f);
        else if (const auto* v2 = std::get_if<Vec2>(&value)) glUniform2f(location, v2->x, v2->y);
        else if (const auto* v4 = std::get_if<Vec4>(&value)) glUniform4f(location, v4->x, v4->y, v4->z, v4->w);
        else if (const auto& texture = std::get<RefPtr<Texture>>(value)) {
            glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
            glBindTexture(GL_TEXTURE_2D, texture->handle());
            glUniform1i(location, unit++);
            glActiveTexture(GL_TEXTURE0);
        }
    }
}

const char* usualProgram(const Material& material)
{
    if (!material.texture) return kProgramPositionColor;
    return material.texture->isEtc() ? kProgramPositionTextureEtc : kProgramPositionTextureColor;
}

// Inside a stencil drawing a new layer is marked where the enclosing one stands; content is drawn where all do.
void setStencil(int depth, bool drawing)
{
    if (depth == 0) {
        glDisable(GL_STENCIL_TEST);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        return;
    }
    glEnable(GL_STENCIL_TEST);
    glColorMask(!drawing, !drawing, !drawing, !drawing);
    glStencilFunc(GL_EQUAL, drawing ? depth - 1 : depth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, drawing ? GL_INCR : GL_KEEP);
}

} // namespace

void Renderer::flush()
{
    State& s = *m_state;
    // Commands of another global z change places with everything else; the rest keeps its order.
    if (std::any_of(s.runs.begin(), s.runs.end(), [](const State::Run& r) { return r.globalZ != 0; }))
        std::stable_sort(s.runs.begin(), s.runs.end(), [](const State::Run& a, const State::Run& b) { return a.globalZ < b.globalZ; });

    // Commands may draw by themselves and flush again.
    std::vector<State::Run> runs;
    std::vector<Vertex> vertices;
    runs.swap(s.runs);
    vertices.swap(s.vertices);

    for (const State::Run& run : runs) {
        switch (run.kind) {
        case State::Kind::Command:
            run.command();
            continue;
        case State::Kind::BeginClip:
            ++s.stencilDepth;
            s.stencilDrawing = true;
            if (m_context) setStencil(s.stencilDepth, true);
            continue;
        case State::Kind::ClipContent:
            s.stencilDrawing = false;
            if (m_context) setStencil(s.stencilDepth, false);
            continue;
        case State::Kind::EndClip:
            --s.stencilDepth;
            if (!m_context) continue;
            // Takes the layer's marks back over the whole target.
            if (s.stencilDepth == 0) {
                glStencilMask(0xff);
                glClear(GL_STENCIL_BUFFER_BIT);
            } else {
                glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
                glStencilFunc(GL_LESS, s.stencilDepth, 0xff);
                glStencilOp(GL_KEEP, GL_KEEP, GL_DECR);
                const float all[] = {-1, -1, 1, -1, -1, 1, 1, 1};
                Program* plain = ProgramCache::instance().get("ShaderClipSpace");
                useProgram(plain->handle());
                glDisableVertexAttribArray(1);
                glDisableVertexAttribArray(2);
                glEnableVertexAttribArray(0);
                glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, all);
                glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
            }
            setStencil(s.stencilDepth, false);
            continue;
        case State::Kind::Quads:
        case State::Kind::Triangles:
            break;
        }

        ++m_drawCalls;
        const bool quads = run.kind == State::Kind::Quads;
        if (s.recorder) {
            DrawCall call{run.material, {}, s.stencilDepth};
            for (size_t i = 0; quads && i < run.count / 4 * 6; ++i) call.vertices.push_back(vertices[run.first + s.indices[i]]);
            if (!quads) call.vertices.assign(vertices.begin() + static_cast<long>(run.first), vertices.begin() + static_cast<long>(run.first + run.count));
            s.recorder(call);
        }
        if (!m_context) continue;

        Program* program = run.material.program ? run.material.program->program() : ProgramCache::instance().get(usualProgram(run.material));
        if (!program || !program->isValid()) continue;
        useProgram(program->handle());
        setUniforms(*this, *program, run.material.program);
        if (run.material.texture) bindTexture(run.material.texture->handle());
        setBlend(run.material.blend);
        const Vertex* first = vertices.data() + run.first;
        for (unsigned attribute : {0u, 1u, 2u}) glEnableVertexAttribArray(attribute);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &first->x);
        glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), &first->color);
        glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &first->u);
        if (quads) glDrawElements(GL_TRIANGLES, static_cast<int>(run.count / 4 * 6), GL_UNSIGNED_SHORT, s.indices.data());
        else glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(run.count));
    }

    // Keeps the memory for the next frame.
    if (s.vertices.empty()) {
        vertices.clear();
        s.vertices.swap(vertices);
    }
}

RenderTarget::RenderTarget(int width, int height, const Vec2& origin) : m_width(width), m_height(height), m_origin(origin)
{
    if (!Director::instance().renderer().hasContext()) return;
    glGenTextures(1, &m_texture);
    Director::instance().renderer().bindTexture(m_texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glGenFramebuffers(1, &m_frameBuffer);
}

RenderTarget::~RenderTarget()
{
    if (!m_texture || !Director::instance().renderer().hasContext()) return;
    glDeleteFramebuffers(1, &m_frameBuffer);
    glDeleteTextures(1, &m_texture);
    Director::instance().renderer().forgetState();
}

std::vector<uint8_t> RenderTarget::draw(Node& node)
{
    std::vector<uint8_t> pixels(static_cast<size_t>(m_width) * static_cast<size_t>(m_height) * 4, 0);
    const Window* window = Director::instance().window();
    if (!m_texture || !window) return pixels;
    Renderer& renderer = Director::instance().renderer();
    GLint previous = 0;
    GLint viewport[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &previous);
    glGetIntegerv(GL_VIEWPORT, viewport);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture, 0);
    const Rect& view = window->viewport();
    glViewport(static_cast<int>(view.x - m_origin.x), static_cast<int>(view.y - m_origin.y), static_cast<int>(view.width), static_cast<int>(view.height));
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    const Size design = window->designSize();
    const float matrix[16] = {2 / design.width, 0, 0, 0, 0, 2 / design.height, 0, 0, 0, 0, 1, 0, -1, -1, 0, 1};
    renderer.setMatrix(matrix);
    const AffineTransform parent = node.parent() ? node.parent()->worldTransform() : AffineTransform();
    node.visit(renderer, parent, Node::kTransformChanged);
    renderer.flush();
    glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(previous));
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    return pixels;
}

} // namespace engine
