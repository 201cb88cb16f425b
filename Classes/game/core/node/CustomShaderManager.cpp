/*
 * Builds the grey shader programs once in init and lends them to nodes, as
 * DisplayUtil::SetNodeShaderGray does. Until init has run, sharedState and getShader return null.
 */
#include "game/core/node/CustomShaderManager.h"

#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

namespace varn {

MANAGER(CustomShaderManager)

namespace {

struct ShaderFiles {
    ECustomShader id;
    const char* vertex;
    const char* fragment;
};
// A new shader needs an entry here as well as its ECustomShader value; init goes through this
// table alone.
constexpr ShaderFiles kShaders[] = {
    {ECustomShader::Gray, "shader/gray.vsh", "shader/gray.fsh"},
    {ECustomShader::GrayEtc, "shader/gray_etc.vsh", "shader/gray_etc.fsh"},
};

} // namespace

void CustomShaderManager::init()
{
    // Calling init again keeps the states that nodes already share, since an id that is present is
    // skipped before its files are read.
    for (const ShaderFiles& files : kShaders)
        if (!m_shaders.contains(files.id))
            m_shaders.emplace(files.id, engine::ProgramState::create(engine::Program::createFromFiles(files.vertex, files.fragment)));
}

engine::ProgramState* CustomShaderManager::sharedState(ECustomShader id) const
{
    const auto it = m_shaders.find(id);
    return it == m_shaders.end() ? nullptr : it->second.get();
}

engine::Program* CustomShaderManager::getShader(ECustomShader id) const
{
    engine::ProgramState* state = sharedState(id);
    return state ? state->program() : nullptr;
}

static const auto binding =
    engine::ScriptClass<CustomShaderManager>("varn", "varn.CustomShaderManager")
        .fn<&CustomShaderManager::Instance>("Instance")
        // A second one would take the game's place, and leave none behind when the scripts let go of it.
        .fn<&CustomShaderManager::Instance>("new")
        .fn<&CustomShaderManager::init>("init")
        .fn<&CustomShaderManager::getShader>("getShader");

} // namespace varn
