// Shader programs and what a node sets on them.
//
// Attributes: 0 "a_position" (vec4), 1 "a_color", 2 "a_texCoord". Built-in uniforms: "u_matrix" (mat4, design points
// to clip space), "u_time" (vec4: seconds / 10, seconds, x 2, x 4), "u_texture" (sampler, unit 0).
#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Object.h"
#include "engine/render/ContextObject.h"

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

namespace engine {

class Texture;

class Program : public Object, private ContextObject {
public:
    // One that does not compile is logged, kept all the same, and draws nothing.
    static Program* create(const std::string& vertexText, const std::string& fragmentText, const std::string& name = {});
    static Program* createFromFiles(const std::string& vertexPath, const std::string& fragmentPath);

    const std::string& name() const { return m_name; }
    // Built on first use.
    bool isValid() { return handle() != 0; }
    unsigned handle();
    int uniformLocation(const std::string& name);
    struct BuiltIn {
        int matrix = -1, time = -1;
    };
    const BuiltIn& builtIn() const { return m_builtIn; }

private:
    ~Program() override;
    void onContextLost() override;
    void build();
    std::string m_vertexText, m_fragmentText, m_name;
    std::unordered_map<std::string, int> m_locations;
    BuiltIn m_builtIn;
    unsigned m_handle = 0;
    bool m_built = false;
};

// The names under which the layer's own programs stand in the cache.
inline constexpr const char* kProgramPositionTextureColor = "ShaderPositionTextureColor_noMVP";
inline constexpr const char* kProgramPositionTextureEtc = "ShaderPositionTextureEtc";
inline constexpr const char* kProgramPositionTexture = "ShaderPositionTexture";
inline constexpr const char* kProgramPositionColor = "ShaderPositionColor";

class ProgramCache {
public:
    static ProgramCache& instance();
    void add(Program* program, const std::string& name);
    // Null for a name that is neither the layer's own nor was added.
    Program* get(std::string_view name);
    void clear();

private:
    std::map<std::string, RefPtr<Program>, std::less<>> m_programs;
};

// A program with the values of its uniforms, for one node or shared by many.
class ProgramState : public Object {
public:
    static ProgramState* create(Program* program);

    Program* program() const { return m_program; }
    void setVec2(const std::string& uniform, const Vec2& value);
    void setVec4(const std::string& uniform, const Vec4& value);
    void setTexture(const std::string& uniform, Texture* texture);
    using Value = std::variant<Vec2, Vec4, RefPtr<Texture>>;
    const std::map<std::string, Value>& values() const { return m_values; }

private:
    RefPtr<Program> m_program;
    std::map<std::string, Value> m_values;
};

} // namespace engine
