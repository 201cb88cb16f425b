/*
 * Builds shader programs when they are first needed and keeps them by name, along with the uniform
 * values that nodes set. Creating a program stores its texts; handle() compiles and links them
 * once there is a context. When the context is lost the GL names are dropped and the next handle()
 * builds again from the same texts. A ProgramState holds a program and its values, which the
 * renderer hands to GL when it draws.
 */
#include "engine/render/Program.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

#include <GLES2/gl2.h>

namespace engine {

namespace {

constexpr const char* kVertexText = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
uniform mat4 u_matrix;
varying vec4 v_color;
varying vec2 v_texCoord;
void main()
{
    gl_Position = u_matrix * a_position;
    v_color = a_color;
    v_texCoord = a_texCoord;
}
)";
// Medium precision cannot tell the pixels of a large sheet apart.
constexpr const char* kTextureText = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
varying vec4 v_color;
varying vec2 v_texCoord;
uniform sampler2D u_texture;
void main() { gl_FragColor = v_color * texture2D(u_texture, v_texCoord); }
)";
constexpr const char* kColorText = R"(
precision mediump float;
varying vec4 v_color;
void main() { gl_FragColor = v_color; }
)";

// Gives 0 on failure, with the shader already deleted; otherwise the caller has to delete it.
unsigned compile(unsigned kind, const std::string& text, const std::string& name)
{
    const unsigned shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    int good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good) return shader;
    char reason[512] = "";
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    log("shader %s does not compile: %s", name, reason);
    glDeleteShader(shader);
    return 0;
}

} // namespace

// Makes no GL call, so a program can be created before there is a context.
Program* Program::create(const std::string& vertexText, const std::string& fragmentText, const std::string& name)
{
    auto* program = new Program();
    program->m_vertexText = vertexText;
    program->m_fragmentText = fragmentText;
    program->m_name = name;
    program->autorelease();
    return program;
}

Program* Program::createFromFiles(const std::string& vertexPath, const std::string& fragmentPath)
{
    // The fragment path serves as the name, so that the log of a failed build points to that file.
    return create(files::read(vertexPath), files::read(fragmentPath), fragmentPath);
}

Program::~Program()
{
    if (m_handle) glDeleteProgram(m_handle);
}

void Program::onContextLost()
{
    // The old names went with their context, so they are forgotten without being deleted.
    // Locations belong to one linked program and have to be asked for again.
    m_handle = 0;
    m_built = false;
    m_locations.clear();
}

void Program::build()
{
    // Leaves m_built false, so a call without a context is followed by another try later.
    if (!Director::instance().renderer().hasContext()) return;
    // Set before compiling, so that a broken program is logged once and not compiled again at each
    // draw.
    m_built = true;
    const unsigned vertex = compile(GL_VERTEX_SHADER, m_vertexText, m_name);
    const unsigned fragment = compile(GL_FRAGMENT_SHADER, m_fragmentText, m_name);
    if (vertex && fragment) {
        const unsigned program = glCreateProgram();
        glAttachShader(program, vertex);
        glAttachShader(program, fragment);
        // Bindings take effect at linking and must come before it. The numbers are those that the
        // renderer uses for its vertex pointers.
        glBindAttribLocation(program, 0, "a_position");
        glBindAttribLocation(program, 1, "a_color");
        glBindAttribLocation(program, 2, "a_texCoord");
        glLinkProgram(program);
        int good = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &good);
        if (good) {
            m_handle = program;
            // A uniform that the program does not use gets -1, and the renderer then leaves it
            // out.
            m_builtIn = {glGetUniformLocation(program, "u_matrix"), glGetUniformLocation(program, "u_time")};
        } else {
            char reason[512] = "";
            glGetProgramInfoLog(program, sizeof reason, nullptr, reason);
            log("shader %s does not link: %s", m_name, reason);
            glDeleteProgram(program);
        }
    }
    // GL keeps an attached shader until its program is deleted. When one of the two failed to
    // compile, this frees the other.
    if (vertex) glDeleteShader(vertex);
    if (fragment) glDeleteShader(fragment);
}

unsigned Program::handle()
{
    if (!m_built) build();
    return m_handle;
}

int Program::uniformLocation(const std::string& name)
{
    const auto known = m_locations.find(name);
    if (known != m_locations.end()) return known->second;
    const int location = handle() ? glGetUniformLocation(m_handle, name.c_str()) : -1;
    m_locations.emplace(name, location);
    return location;
}

ProgramCache& ProgramCache::instance()
{
    static auto* cache = new ProgramCache();
    return *cache;
}

// Replaces a program of the same name. Since get looks here first, one of the layer's own can be
// replaced as well.
void ProgramCache::add(Program* program, const std::string& name) { m_programs[name] = program; }

// The layer's own programs are created when first asked for, and again after clear(); those that
// were added have to be added again.
Program* ProgramCache::get(std::string_view name)
{
    const auto it = m_programs.find(name);
    if (it != m_programs.end()) return it->second;
    struct Own {
        const char* name;
        const char* vertex;
        const char* fragment;
    };
    static constexpr Own own[] = {
        {kProgramPositionTextureColor, kVertexText, kTextureText},
        {kProgramPositionTextureEtc, kVertexText, kTextureText},
        {kProgramPositionTexture, kVertexText, kTextureText},
        {kProgramPositionColor, kVertexText, kColorText},
    };
    for (const Own& program : own) {
        if (name != program.name) continue;
        add(Program::create(program.vertex, program.fragment, program.name), program.name);
        return m_programs.find(name)->second;
    }
    return nullptr;
}

void ProgramCache::clear() { m_programs.clear(); }

ProgramState* ProgramState::create(Program* program)
{
    // A null from ProgramCache::get can be passed straight in and comes out as null.
    if (!program) return nullptr;
    auto* state = new ProgramState();
    state->m_program = program;
    state->autorelease();
    return state;
}

// A later value for the same uniform replaces the earlier one, even if it was of another type.
void ProgramState::setVec2(const std::string& uniform, const Vec2& value) { m_values[uniform] = value; }
void ProgramState::setVec4(const std::string& uniform, const Vec4& value) { m_values[uniform] = value; }
// The value holds a reference, so the texture lives as long as it is set. A null is stored too,
// and the renderer skips it.
void ProgramState::setTexture(const std::string& uniform, Texture* texture) { m_values[uniform] = RefPtr<Texture>(texture); }

} // namespace engine
