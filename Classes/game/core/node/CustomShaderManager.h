// The game's own shader programs: what greys out buttons and pictures.
#pragma once

#include "engine/render/Program.h"
#include "game/core/base/Singleton.h"

#include <map>

namespace varn {

enum class ECustomShader { Gray = 1, GrayEtc = 2 };

class CustomShaderManager : public Singleton<CustomShaderManager> {
public:
    void init();
    engine::Program* getShader(ECustomShader id) const;
    // One for all nodes that wear this shader, so that neighbours are drawn together.
    engine::ProgramState* sharedState(ECustomShader id) const;

private:
    std::map<ECustomShader, engine::RefPtr<engine::ProgramState>> m_shaders;
};

} // namespace varn
