// Emitters of particles by the names of their definition files, which are read once.
#pragma once

#include "engine/node/Particles.h"
#include "game/core/base/Singleton.h"

#include <string>
#include <unordered_map>

namespace varn {

class ParticleEmitter : public engine::ParticleSystem {
public:
    // Null without a frame.
    static ParticleEmitter* Create(const engine::PlistDict& properties, engine::SpriteFrame* frame);
    bool initWithFrame(const engine::PlistDict& properties, engine::SpriteFrame* frame);

protected:
    ~ParticleEmitter() override;
    engine::Node* newInstance() const override { return new ParticleEmitter(); }
};

class ParticleManager : public Singleton<ParticleManager> {
public:
    // A new one each time; null for a name without a file or a picture.
    ParticleEmitter* getParticleEmitter(const std::string& name);

private:
    std::unordered_map<std::string, engine::PlistDict> m_definitions;
};

} // namespace varn
