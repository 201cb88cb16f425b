// Small pictures that fly from a point: smoke, sparks, snow.
#pragma once

#include "engine/files/Plist.h"
#include "engine/node/Node.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

namespace engine {

// Particle positions are relative to the node and pass through its transform when drawn, so moving
// the node carries along those already in flight.
class ParticleSystem : public Node {
public:
    ENGINE_CREATE(ParticleSystem)
    ParticleSystem();
    // A fountain of up to 250 particles that never ends.
    bool init() override;
    bool init(const PlistDict& properties);
    bool init(const std::string& path);

    void setTexture(Texture* texture);
    void setTexture(Texture* texture, const Rect& rect);
    Texture* texture() const { return m_texture; }
    // Drops the living particles at once and begins the duration anew, with the settings kept.
    void restart();
    // Particles in flight live out their time; isActive() stays true until the last is gone.
    void stop() { m_emitting = false; }
    bool isActive() const { return m_emitting || !m_particles.empty(); }
    size_t particleCount() const { return m_particles.size(); }
    void update(float dt) override;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new ParticleSystem(); }
    void copyFrom(const Node& other) override;

private:
    struct Range {
        float value = 0, variance = 0;
        float pick() const;
    };
    // The variance applies to each channel separately, alpha included.
    struct ColorRange {
        Color4F value{1, 1, 1, 1}, variance{0, 0, 0, 0};
        Color4F pick() const;
    };
    // The steps and both accelerations are fixed at birth, so later changes to the ranges leave
    // living particles alone. life is the time left, in seconds.
    struct Particle {
        Vec2 position, velocity;
        Color4F color, colorStep;
        float size, sizeStep, rotation, rotationStep, radial, tangential, life;
    };
    void emit();

    std::vector<Particle> m_particles;
    RefPtr<Texture> m_texture;
    Rect m_rect;
    BlendFunction m_blend = kBlendAlpha;
    // Sets the emission rate as well as the limit; see update().
    int m_maximum = 250;
    float m_duration = -1; // seconds; below 0 = for ever
    float m_elapsed = 0;
    float m_owed = 0; // particles that are due but not emitted yet
    Range m_life{3, 0.25f}, m_angle{90, 10}, m_speed{60, 20}, m_radial, m_tangential;
    Range m_startSize{16, 4}, m_endSize{8, 2}, m_startSpin, m_endSpin;
    Vec2 m_sourceVariance, m_gravity{0, -60};
    // The end colour has alpha 0, so by default particles fade out as they die.
    ColorRange m_startColor, m_endColor{{1, 1, 1, 0}, {0, 0, 0, 0}};
    bool m_emitting = true;
};

} // namespace engine
