/*
 * Builds particle emitters by name, each from a definition that is read once and a picture that is
 * looked up among the sprite frames. The manager keeps the parsed definitions, while the emitters
 * it hands out belong to their callers.
 */
#include "game/core/node/ParticleManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/app/ResManager.h"
#include "game/core/node/DisplayUtil.h"

template <>
struct engine::ScriptType<engine::PlistValue> {
    static bool check(lua_State*, int) { return true; }
    static PlistValue get(lua_State* L, int i)
    {
        if (lua_isboolean(L, i)) return PlistValue::boolean(lua_toboolean(L, i) != 0);
        // Booleans must be sorted out first; whatever else comes is kept as text.
        return PlistValue::text(ScriptType<std::string>::get(L, i)); // numbers too: a text reads as either
    }
};

namespace varn {

MANAGER(ParticleManager)

ParticleEmitter* ParticleEmitter::Create(const engine::PlistDict& properties, engine::SpriteFrame* frame)
{
    if (!frame) return nullptr;
    const auto emitter = engine::RefPtr<ParticleEmitter>::adopt(new ParticleEmitter());
    if (!emitter->initWithFrame(properties, frame)) return nullptr;
    // The local reference ends with this function, so a caller that wants the emitter for longer
    // must hold it or add it to a parent.
    emitter->keepForFrame();
    return emitter;
}

ParticleEmitter::~ParticleEmitter() { engine::log("~ParticleEmitter********************"); }

bool ParticleEmitter::initWithFrame(const engine::PlistDict& properties, engine::SpriteFrame* frame)
{
    if (!frame || !ParticleSystem::init() || !ParticleSystem::init(properties)) return false;
    setTexture(frame->texture(), frame->rect());
    return true;
}

ParticleEmitter* ParticleManager::getParticleEmitter(const std::string& name)
{
    auto it = m_definitions.find(name);
    // The result is stored whatever it holds, so a name without a usable definition isn't read
    // again either.
    if (it == m_definitions.end()) it = m_definitions.emplace(name, engine::readPlist(ResManager::ResPath(EResPath::Particle, name))).first;
    const auto picture = it->second.find("textureFileName");
    if (picture == it->second.end()) return nullptr;
    return ParticleEmitter::Create(it->second, DisplayUtil::GetSpriteFrameByName(picture->second.asText()));
}

static const auto emitterBinding =
    engine::ScriptClass<ParticleEmitter>("varn", "varn.ParticleEmitter")
        .base<engine::ParticleSystem>()
        .constructor<>()
        .fn<&ParticleEmitter::Create>("Create")
        .fn<&ParticleEmitter::initWithFrame>("initWithFrame");

} // namespace varn
