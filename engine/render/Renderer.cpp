/*
 * Collects vertices, commands and clip marks as a list of runs, and draws them in submit.
 * Neighbouring draws of like material share a run, and so a draw call; a command or clip mark ends
 * it. What GL was last told is remembered in m_state to spare repeated calls, so after foreign GL
 * code forgetState must be called. Render targets are switched by commands in the same list.
 * Without a context the runs are still counted and recorded and the commands still run.
 */
#include "engine/render/Renderer.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/node/Node.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/render/Texture.h"
#include "engine/text/Font.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <unordered_set>

namespace engine {

namespace {

// 16000 quads have 64000 corners, the last numbered 63999, which is below 65536.
constexpr size_t kMaxQuads = 16000; // so that 16-bit indices reach every corner
// Two triangles that share the edge from corner 1 to corner 2, for corners given row by row.
constexpr int kCorners[] = {0, 1, 2, 2, 1, 3};

// Made on first call, so that it exists before the first object enters itself, in whatever order
// statics are initialised.
std::unordered_set<ContextObject*>& contextObjects()
{
    static auto* objects = new std::unordered_set<ContextObject*>();
    return *objects;
}

// Brings the points of `area` to the whole of clip space.
void setProjection(float (&matrix)[16], const Rect& area)
{
    // Column by column, as GL wants it. With x 0 and width 960, the point 480 becomes 2 / 960 *
    // 480 - 1 = 0, the middle.
    const float projection[16] = {
        2 / area.width, 0, 0, 0, 0, 2 / area.height, 0, 0, 0, 0, 1, 0, -1 - 2 * area.x / area.width, -1 - 2 * area.y / area.height, 0, 1};
    std::copy(std::begin(projection), std::end(projection), matrix);
}

const char* usualProgram(const Texture* texture)
{
    if (!texture) return kProgramPositionColor;
    return texture->isEtc() ? kProgramPositionTextureEtc : kProgramPositionTextureColor;
}

// Without values of their own, states of one program look the same.
bool sameProgram(const ProgramState* a, const ProgramState* b, const Texture* texture)
{
    if (a == b) return true;
    const auto plain = [&](const ProgramState* state) -> const Program* {
        if (!state) return ProgramCache::instance().get(usualProgram(texture));
        return state->values().empty() ? state->program() : nullptr;
    };
    const Program* program = plain(a);
    // Two different states with values both give null here, and must not pass as equal.
    return program && program == plain(b);
}

void setCapability(int& known, unsigned capability, bool on)
{
    if (known == static_cast<int>(on)) return;
    known = on;
    on ? glEnable(capability) : glDisable(capability);
}

} // namespace

ContextObject::ContextObject() { contextObjects().insert(this); }
ContextObject::~ContextObject() { contextObjects().erase(this); }

void ContextObject::loseAll()
{
    // An onContextLost must not create or destroy a ContextObject, since that changes the set
    // while it is being walked.
    for (ContextObject* object : contextObjects()) object->onContextLost();
}

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

// ---- Collecting

void Renderer::closeRun()
{
    // The length of a vertex run is known only now. With the kind set to None, the next draw
    // cannot join a run across a command or a clip mark.
    if (m_kind == Kind::Quads || m_kind == Kind::Triangles) m_runs.back().count = m_next - m_runs.back().first;
    m_kind = Kind::None;
}

void Renderer::openRun(Kind kind, const Material& material, size_t vertices)
{
    // Goes on with the open run when nothing that GL has to be told differs. A run of quads that
    // has reached 64000 vertices is full, and another is opened.
    const bool goesOn = m_kind == kind && m_material.texture == material.texture && m_material.blend == material.blend &&
                        sameProgram(m_material.program, material.program, material.texture) &&
                        (kind != Kind::Quads || m_next - m_runs.back().first < kMaxQuads * 4);
    if (!goesOn) {
        closeRun();
        // m_stamps has one place for four vertices, so quads begin at a multiple of four: after 6
        // triangle vertices m_next goes from 6 to 8.
        if (kind == Kind::Quads) m_next = (m_next + 3) / 4 * 4;
        m_kind = kind;
        m_runs.push_back({kind, material, m_next, 0, 0});
    }
    m_material = material;
    // Growing may move the vertices, so a pointer handed out earlier must not be used after the
    // next addition.
    if (m_next + vertices > m_vertices.size()) {
        m_vertices.resize(std::max({m_next + vertices, m_vertices.size() * 2, size_t{4096}}));
        m_stamps.resize(m_vertices.size() / 4 + 2);
    }
    // How far the open run may reach: to the end of the storage and, for quads, at most 64000
    // vertices from its start.
    m_runEnd = kind == Kind::Quads ? std::min(m_vertices.size(), m_runs.back().first + kMaxQuads * 4) : m_vertices.size();
}

void Renderer::drawQuad(const Material& material, const Vertex (&corners)[4])
{
    std::copy(std::begin(corners), std::end(corners), addQuad(material));
}

Vertex* Renderer::addTriangles(const Material& material, size_t vertices)
{
    openRun(Kind::Triangles, material, vertices);
    // Clears the groups of four that are covered in part as well. Vertices 6 to 11 lie in groups 1
    // and 2, and 6 / 4 + 2 = 3 places from group 1 on are cleared. The two spare places in
    // m_stamps leave room for this at the very end.
    std::fill_n(m_stamps.begin() + static_cast<long>(m_next / 4), vertices / 4 + 2, 0);
    m_next += vertices;
    return m_vertices.data() + m_next - vertices;
}

void Renderer::drawTriangles(const Material& material, const Vertex* vertices, size_t count)
{
    // With a count of 0 no run is opened, so there is no empty draw call.
    if (count > 0) std::copy(vertices, vertices + count, addTriangles(material, count));
}

// In a command's run, `first` is its place in m_commands. Clip marks have a global z of 0, so a
// command with another value is sorted out of the clip it was added in. Vertices that a command
// adds while it runs miss the upload of that submit.
void Renderer::addCommand(float globalZ, std::function<void()> command)
{
    closeRun();
    m_runs.push_back({Kind::Command, {}, m_commands.size(), 0, globalZ});
    m_commands.push_back(std::move(command));
}

// The order is beginClip, the shapes of the stencil, clipContent, the content, endClip. endClip
// goes through the shapes again up to the ClipContent mark and relies on its being there.
void Renderer::beginClip()
{
    closeRun();
    m_runs.push_back({Kind::BeginClip, {}, 0, 0, 0});
}

void Renderer::clipContent()
{
    closeRun();
    m_runs.push_back({Kind::ClipContent, {}, 0, 0, 0});
}

void Renderer::endClip()
{
    closeRun();
    m_runs.push_back({Kind::EndClip, {}, 0, 0, 0});
}

// ---- State of OpenGL

void Renderer::forgetState() { m_state = State(); }

void Renderer::bindTexture(unsigned handle)
{
    // The handle remembered is that of unit 0; textures on other units are not tracked.
    if (m_state.texture == handle) return;
    m_state.texture = handle;
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, handle);
}

void Renderer::setBlend(const BlendFunction& blend)
{
    if (m_state.blendSource == blend.source && m_state.blendDestination == blend.destination) return;
    m_state.blendSource = blend.source;
    m_state.blendDestination = blend.destination;
    // Enabled along with the function, as nothing else here turns blending on.
    glEnable(GL_BLEND);
    glBlendFunc(blend.source, blend.destination);
}

void Renderer::setDepthTest(bool on) { setCapability(m_state.depthTest, GL_DEPTH_TEST, on); }
void Renderer::setCullFace(bool on) { setCapability(m_state.cullFace, GL_CULL_FACE, on); }

void Renderer::setDepthWrite(bool on)
{
    if (m_state.depthWrite == static_cast<int>(on)) return;
    m_state.depthWrite = on;
    glDepthMask(on);
}

void Renderer::setAttributes(unsigned attributes)
{
    if (m_state.attributes == attributes) return;
    m_state.attributes = attributes;
    // Bit i of the mask stands for attribute i.
    for (unsigned i = 0; i < 3; ++i) (attributes >> i & 1) ? glEnableVertexAttribArray(i) : glDisableVertexAttribArray(i);
}

bool Renderer::useProgram(ProgramState& state, const AffineTransform& t)
{
    const float* m = m_matrix;
    // The projection times t. The projection only scales and shifts, so m[0], m[5], m[12] and
    // m[13] are enough.
    const float matrix[16] = {
        m[0] * t.a, m[5] * t.b, 0, 0, m[0] * t.c, m[5] * t.d, 0, 0, 0, 0, 1, 0, m[0] * t.tx + m[12], m[5] * t.ty + m[13], 0, 1};
    return useProgram(&state, nullptr, matrix);
}

bool Renderer::useProgram(ProgramState* state, const Texture* texture, const float (&matrix)[16])
{
    // Without a state, the texture decides which program is used.
    Program* program = state ? state->program() : ProgramCache::instance().get(usualProgram(texture));
    // isValid builds the program if need be, so builtIn() must be read after it. On false the
    // caller must not draw.
    if (!m_context || !program || !program->isValid()) return false;
    if (m_state.program != program->handle()) {
        m_state.program = program->handle();
        glUseProgram(program->handle());
    }
    const Program::BuiltIn& builtIn = program->builtIn();
    // Sent even when the program stays the same, since the matrix may have changed in between.
    if (builtIn.matrix >= 0) glUniformMatrix4fv(builtIn.matrix, 1, GL_FALSE, matrix);
    if (builtIn.time >= 0) {
        // An hour's worth keeps its fractions in a float.
        const auto seconds = static_cast<float>(now() % 3600000) / 1000.0f;
        glUniform4f(builtIn.time, seconds / 10, seconds, seconds * 2, seconds * 4);
    }
    if (!state) return true;
    // Unit 0 belongs to the run's own texture. "u_texture" needs no setting for that, as a sampler
    // starts out at 0.
    int unit = 1;
    // Values are read when drawing, not when collecting: one changed in between counts for the
    // earlier draws of this state too.
    for (const auto& [name, value] : state->values()) {
        const int location = program->uniformLocation(name);
        if (location < 0) continue;
        if (const auto* v2 = std::get_if<Vec2>(&value)) glUniform2f(location, v2->x, v2->y);
        else if (const auto* v4 = std::get_if<Vec4>(&value)) glUniform4f(location, v4->x, v4->y, v4->z, v4->w);
        else if (const auto& picture = std::get<RefPtr<Texture>>(value)) {
            const unsigned handle = picture->handle(); // binds unit 0 when it is new
            glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
            glBindTexture(GL_TEXTURE_2D, handle);
            glUniform1i(location, unit++);
            glActiveTexture(GL_TEXTURE0);
        }
    }
    return true;
}

// While a stencil is drawn, it marks where the clips around it let it; content is drawn where all marks stand.
void Renderer::applyStencil(bool drawing) const
{
    if (!m_context) return;
    m_stencilDepth > 0 ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
    glColorMask(!drawing, !drawing, !drawing, !drawing);
    // In a first clip the stencil raises pixels from 0 to 1 and content is drawn where 1 stands;
    // in a clip within it, from 1 to 2 and where 2 stands. A shape that overlaps another finds the
    // mark already raised, so a pixel is raised once per clip.
    glStencilFunc(GL_EQUAL, drawing ? m_stencilDepth - 1 : m_stencilDepth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, drawing ? GL_INCR : GL_KEEP);
}

// ---- Frames

void Renderer::setContext(bool available)
{
    // Any call while there is a context counts as its loss, even with `available` true. The names
    // are forgotten, not deleted.
    if (m_context) ContextObject::loseAll();
    m_context = available;
    Font::clearCache(); // its pictures are nowhere else
    m_vertexBuffer = m_indexBuffer = 0;
    forgetState();
}

uint32_t Renderer::beginFrame()
{
    m_drawCalls = 0;
    // flush sets m_visitedOutside, and just the next frame gets the flag.
    const uint32_t flags = m_visitedOutside ? Node::kTransformChanged : 0;
    m_visitedOutside = false;
    return flags;
}

// When drawing is off, m_context is false until submit is done. Runs are still counted and
// recorded and commands are called, but the renderer itself leaves GL alone.
void Renderer::endFrame()
{
    // What is not drawn finds no context.
    const bool context = std::exchange(m_context, m_context && m_drawing);
    if (const Window* window = Director::instance().window()) setView(Rect({}, window->designSize()), window->viewport());
    if (m_context) {
        forgetState();
        // glClear obeys the depth, stencil and colour masks and the scissor, so these are opened
        // first. forgetState comes before, or setDepthWrite might skip its call.
        setDepthWrite(true);
        glDisable(GL_SCISSOR_TEST);
        glStencilMask(0xff);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    }
    submit();
    m_context = context;
}

// Draws what has been collected so far with the present matrix and viewport, and clears nothing.
void Renderer::flush()
{
    // Nodes keep where they were drawn last; the next frame places them anew.
    m_visitedOutside = true;
    submit();
}

void Renderer::setView(const Rect& points, const Rect& pixels)
{
    setProjection(m_matrix, points);
    if (!m_context) return;
    // A view that is fitted to its window may miss the last pixel by a hair.
    const auto whole = [](float pixel) { return static_cast<int>(std::lround(pixel)); };
    // Rounded, because 1079.9998 would be cut to 1079 by a plain cast.
    glViewport(whole(pixels.x), whole(pixels.y), whole(pixels.width), whole(pixels.height));
}

void Renderer::prepareBuffers()
{
    if (!m_vertexBuffer) {
        glGenBuffers(1, &m_vertexBuffer);
        glGenBuffers(1, &m_indexBuffer);
        std::vector<uint16_t> indices;
        // The same indices serve all runs of quads, as a run's start is put into the vertex
        // pointers. They are therefore uploaded once per context.
        for (size_t i = 0; i < kMaxQuads; ++i)
            for (const int corner : kCorners) indices.push_back(static_cast<uint16_t>(i * 4 + static_cast<size_t>(corner)));
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indexBuffer);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof indices[0]), indices.data(), GL_STATIC_DRAW);
    }
    // Bound again with each call, because submit unbinds both buffers before a command.
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indexBuffer);
}

void Renderer::submit()
{
    closeRun();
    // Commands of another global z change places with everything else; the rest keeps its order.
    if (std::any_of(m_runs.begin(), m_runs.end(), [](const Run& run) { return run.globalZ != 0; }))
        std::stable_sort(m_runs.begin(), m_runs.end(), [](const Run& a, const Run& b) { return a.globalZ < b.globalZ; });
    if (m_context) {
        prepareBuffers();
        // All runs share this one upload, and each finds its part by its `first`.
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_next * sizeof(Vertex)), m_vertices.data(), GL_STREAM_DRAW);
    }

    std::vector<size_t> clips; // where each open clip began
    bool marking = false;
    for (size_t i = 0; i < m_runs.size(); ++i) {
        const Run& run = m_runs[i];
        switch (run.kind) {
        case Kind::None: break;
        case Kind::Quads:
        case Kind::Triangles:
            ++m_drawCalls;
            if (m_recorder) record(run);
            if (m_context) drawRun(run);
            break;
        case Kind::Command:
            if (m_context) {
                // With no buffer bound, a command can pass pointers to its own memory; otherwise
                // GL would take them for offsets into the buffer.
                glBindBuffer(GL_ARRAY_BUFFER, 0);
                glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
            }
            m_commands[run.first]();
            // The command may have changed any state, so what was known is dropped, and stencil
            // and buffers are set up again.
            forgetState();
            applyStencil(marking);
            if (m_context) prepareBuffers();
            break;
        case Kind::BeginClip:
            clips.push_back(i);
            ++m_stencilDepth;
            applyStencil(marking = true);
            break;
        case Kind::ClipContent: applyStencil(marking = false); break;
        case Kind::EndClip:
            // The stencil is drawn again and takes its own marks back.
            if (m_context) {
                // The test still asks for the depth of this clip, so marks of 1 go back to 0.
                // Where shapes overlap, the second finds 0 and changes nothing.
                glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
                glStencilOp(GL_KEEP, GL_KEEP, GL_DECR);
                // These repeats are neither counted as draw calls nor recorded.
                for (size_t k = clips.back() + 1; m_runs[k].kind != Kind::ClipContent; ++k)
                    if (m_runs[k].kind == Kind::Quads || m_runs[k].kind == Kind::Triangles) drawRun(m_runs[k]);
            }
            clips.pop_back();
            --m_stencilDepth;
            applyStencil(false);
            break;
        }
    }
    // Clearing the commands lets go of what they hold, such as render targets. The vertex storage
    // keeps its size for the next frame.
    m_runs.clear();
    m_commands.clear();
    m_next = m_runEnd = 0;
}

void Renderer::drawRun(const Run& run)
{
    if (!useProgram(run.material.program, run.material.texture, m_matrix)) return;
    // Bound after useProgram, which may have put another texture on unit 0 while making it.
    if (run.material.texture) bindTexture(run.material.texture->handle());
    setBlend(run.material.blend);
    setDepthTest(false);
    setCullFace(false);
    setAttributes(Position | Color | TexCoord);
    // The run's start goes into the pointers, so index 0 means vertex 8 for a run that begins at
    // 8. That keeps the indices within 16 bits however many vertices there are.
    const auto offset = [&](size_t member) { return reinterpret_cast<const void*>(run.first * sizeof(Vertex) + member); };
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, x)));
    // GL_TRUE scales the bytes, so that 255 arrives in the shader as 1.0.
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, u)));
    // 12 vertices are 3 quads and take 18 indices.
    if (run.kind == Kind::Quads) glDrawElements(GL_TRIANGLES, static_cast<int>(run.count / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    else glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(run.count));
}

// Quads are written out as triangles, 6 vertices for 4, so the recorder gets plain triangle lists
// from both kinds.
void Renderer::record(const Run& run) const
{
    DrawCall call{run.material, {}, m_stencilDepth};
    const Vertex* first = m_vertices.data() + run.first;
    if (run.kind == Kind::Triangles) call.vertices.assign(first, first + run.count);
    else
        for (size_t quad = 0; quad < run.count; quad += 4)
            for (const int corner : kCorners) call.vertices.push_back(first[quad + static_cast<size_t>(corner)]);
    m_recorder(call);
}

// ---- RenderTarget

bool RenderTarget::init(int width, int height)
{
    if (width <= 0 || height <= 0) return false;
    m_width = width;
    m_height = height;
    const Window* window = Director::instance().window();
    // Until setVirtualViewport is called, the target is drawn to with the window's view. GL
    // objects are made later, in bind.
    if (window) setVirtualViewport({}, Rect({}, window->designSize()), window->viewport());
    return true;
}

RenderTarget::~RenderTarget()
{
    if (!m_frameBuffer) return;
    glDeleteFramebuffers(1, &m_frameBuffer);
    glDeleteRenderbuffers(1, &m_stencil);
    glDeleteTextures(1, &m_texture);
    // GL may give a deleted name out again, and a remembered binding would then be mistaken for
    // the new texture's.
    Director::instance().renderer().forgetState();
}

void RenderTarget::setVirtualViewport(const Vec2& origin, const Rect& points, const Rect& pixels)
{
    m_origin = origin;
    m_points = points;
    m_pixels = pixels;
}

void RenderTarget::begin(const Color4F& clear)
{
    // Runs in submit, in order with the draws around it. The reference keeps the target alive
    // until then.
    Director::instance().renderer().addCommand(0, [self = RefPtr<RenderTarget>(this), clear] { self->bind(clear); });
}

void RenderTarget::bind(const Color4F& clear)
{
    Renderer& renderer = Director::instance().renderer();
    // Kept in the target itself, so each begin needs its end, and a target cannot be begun again
    // within itself.
    std::copy(std::begin(renderer.m_matrix), std::end(renderer.m_matrix), m_previousMatrix);
    if (renderer.hasContext()) {
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &m_previousBuffer);
        glGetIntegerv(GL_VIEWPORT, m_previousView);
        if (!m_frameBuffer) {
            glGenTextures(1, &m_texture);
            // Through the renderer, so that its record of the bound texture stays right.
            renderer.bindTexture(m_texture);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
            // The default filter wants mipmaps, which this texture lacks. In OpenGL ES 2 sizes
            // that are no powers of two also need clamping.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
            glGenRenderbuffers(1, &m_stencil);
            glBindRenderbuffer(GL_RENDERBUFFER, m_stencil);
            glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, m_width, m_height);
            glGenFramebuffers(1, &m_frameBuffer);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture, 0);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_stencil);
        glClearColor(clear.r, clear.g, clear.b, clear.a);
        glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    }
    // The target shows the part of the view that starts at m_origin: with origin (100,50) and
    // pixels from (0,0), the viewport starts at (-100,-50), and pixel (100,50) lands on the
    // target's first.
    renderer.setView(m_points, {m_pixels.x - m_origin.x, m_pixels.y - m_origin.y, m_pixels.width, m_pixels.height});
}

void RenderTarget::end()
{
    Director::instance().renderer().addCommand(0, [self = RefPtr<RenderTarget>(this)] {
        Renderer& renderer = Director::instance().renderer();
        // Put back before the check for a context, as bind changes the matrix without one too.
        std::copy(std::begin(self->m_previousMatrix), std::end(self->m_previousMatrix), renderer.m_matrix);
        if (!renderer.hasContext()) return;
        // The buffer that was bound before, not 0: it may be another target's, and on some
        // platforms the window's own is not 0.
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(self->m_previousBuffer));
        const int* view = self->m_previousView;
        glViewport(view[0], view[1], view[2], view[3]);
    });
}

} // namespace engine
