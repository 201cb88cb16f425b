/*
 * Simulates and draws a cloud of short-lived quads in the node's own space. A definition fills the
 * ranges, emit() picks random values from them for one particle, update() ages and moves the
 * living particles and then emits what is due, and draw() turns each into a quad. The init()
 * overloads lead from path to properties to the plain one, which schedules update(). That schedule
 * ends once emission has stopped and the last particle is gone, and restart() renews it.
 */
#include "engine/node/Particles.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace engine {

namespace {

constexpr double kLargest = 1e6; // of a number in a definition

// The game seeds this generator; it is shared on purpose.
float aroundZero() { return static_cast<float>(lrand48()) / 1073741824.0f - 1; }

} // namespace

// Spreads evenly to both sides of the value: 90 with a variance of 10 gives 80 to 100. The result
// may be negative, so emit() puts a floor under life and sizes.
float ParticleSystem::Range::pick() const { return value + variance * aroundZero(); }

Color4F ParticleSystem::ColorRange::pick() const
{
    // Each channel gets its own random number, so a variance shifts the hue as well as the
    // brightness. With value 1 and spread 0.2, about half of the picks are cut back to 1.
    const auto part = [](float v, float spread) { return std::clamp(v + spread * aroundZero(), 0.0f, 1.0f); };
    return {part(value.r, variance.r), part(value.g, variance.g), part(value.b, variance.b), part(value.a, variance.a)};
}

ParticleSystem::ParticleSystem() { setAnchor({0.5f, 0.5f}); }

bool ParticleSystem::init()
{
    scheduleUpdate();
    return true;
}

bool ParticleSystem::init(const std::string& path)
{
    // An empty dictionary fails before anything is changed or scheduled.
    const PlistDict properties = readPlist(path);
    return !properties.empty() && init(properties);
}

bool ParticleSystem::init(const PlistDict& properties)
{
    const PlistValue dict = PlistValue::dict(properties);
    const auto number = [&](const char* key, float otherwise) {
        // NaN fails this comparison too, so it falls back like a number that is too large. The
        // limit also keeps the casts to int and unsigned below within range.
        const double value = dict[key].asNumber(otherwise);
        return std::fabs(value) < kLargest ? static_cast<float>(value) : otherwise;
    };
    const auto range = [&](const char* key, const char* spread, Range otherwise) {
        return Range{number(key, otherwise.value), number(spread, otherwise.variance)};
    };
    const auto color = [&](const std::string& prefix, const Color4F& otherwise) {
        return Color4F(number((prefix + "Red").c_str(), otherwise.r), number((prefix + "Green").c_str(), otherwise.g),
                       number((prefix + "Blue").c_str(), otherwise.b), number((prefix + "Alpha").c_str(), otherwise.a));
    };
    m_maximum = std::clamp(static_cast<int>(number("maxParticles", 250)), 0, 10000);
    m_duration = number("duration", -1);
    // A key that is absent leaves the range as it was, which on a new object means the defaults in
    // the header.
    m_life = range("particleLifespan", "particleLifespanVariance", m_life);
    m_angle = range("angle", "angleVariance", m_angle);
    m_speed = range("speed", "speedVariance", m_speed);
    m_radial = range("radialAcceleration", "radialAccelVariance", m_radial);
    m_tangential = range("tangentialAcceleration", "tangentialAccelVariance", m_tangential);
    m_startSize = range("startParticleSize", "startParticleSizeVariance", m_startSize);
    m_endSize = range("finishParticleSize", "finishParticleSizeVariance", m_endSize);
    m_startSpin = range("rotationStart", "rotationStartVariance", m_startSpin);
    m_endSpin = range("rotationEnd", "rotationEndVariance", m_endSpin);
    m_sourceVariance = {number("sourcePositionVariancex", 0), number("sourcePositionVariancey", 0)};
    m_gravity = {number("gravityx", m_gravity.x), number("gravityy", m_gravity.y)};
    m_startColor = {color("startColor", m_startColor.value), color("startColorVariance", {0, 0, 0, 0})};
    m_endColor = {color("finishColor", m_endColor.value), color("finishColorVariance", {0, 0, 0, 0})};
    const auto factor = [&](const char* key, unsigned otherwise) {
        // The sign is dropped because a negative float has no defined conversion to unsigned.
        return static_cast<unsigned>(std::fabs(number(key, static_cast<float>(otherwise))));
    };
    m_blend = {factor("blendFuncSource", m_blend.source), factor("blendFuncDestination", m_blend.destination)};
    const std::string texture = dict["textureFileName"].asText();
    // A definition without a texture name keeps the texture set earlier.
    if (!texture.empty()) setTexture(TextureCache::instance().add(texture));
    return init();
}

void ParticleSystem::setTexture(Texture* texture) { setTexture(texture, texture ? Rect({}, texture->contentSize()) : Rect()); }

void ParticleSystem::setTexture(Texture* texture, const Rect& rect)
{
    m_texture = texture;
    m_rect = rect;
}

void ParticleSystem::restart()
{
    m_particles.clear();
    m_elapsed = m_owed = 0;
    m_emitting = true;
    // update() may have unscheduled itself when the last particle died, so clearing the state
    // alone would not start it again.
    scheduleUpdate();
}

void ParticleSystem::emit()
{
    Particle p{};
    // The floor keeps the divisions by life below from dividing by zero.
    p.life = std::max(m_life.pick(), 0.01f);
    p.position = {m_sourceVariance.x * aroundZero(), m_sourceVariance.y * aroundZero()};
    p.velocity = Vec2(m_speed.pick(), 0).rotated(toRadians(m_angle.pick()));
    p.color = m_startColor.pick();
    const Color4F end = m_endColor.pick();
    // Steps are per second and sized so that the end value is reached just as life runs out: a
    // size going from 16 to 8 over 2 seconds steps by -4.
    p.colorStep = {(end.r - p.color.r) / p.life, (end.g - p.color.g) / p.life, (end.b - p.color.b) / p.life, (end.a - p.color.a) / p.life};
    p.size = std::max(m_startSize.pick(), 0.0f);
    p.sizeStep = (std::max(m_endSize.pick(), 0.0f) - p.size) / p.life;
    p.rotation = m_startSpin.pick();
    p.rotationStep = (m_endSpin.pick() - p.rotation) / p.life;
    p.radial = m_radial.pick();
    p.tangential = m_tangential.pick();
    m_particles.push_back(p);
}

void ParticleSystem::update(float dt)
{
    for (Particle& p : m_particles) {
        p.life -= dt;
        // Direction from the node's origin. At (3, 4) it is (0.6, 0.8), and the tangential pull
        // acts along (-0.8, 0.6), a quarter turn from it.
        const Vec2 out = p.position.normalized();
        p.velocity += (out * p.radial + Vec2(-out.y, out.x) * p.tangential + m_gravity) * dt;
        // Uses the velocity just updated, so this frame's acceleration already counts in the move.
        p.position += p.velocity * dt;
        p.color = {p.color.r + p.colorStep.r * dt, p.color.g + p.colorStep.g * dt, p.color.b + p.colorStep.b * dt,
                   p.color.a + p.colorStep.a * dt};
        p.size += p.sizeStep * dt;
        p.rotation += p.rotationStep * dt;
    }
    // The dead go before emission, so their places under the maximum can be filled in the same
    // frame. New particles are first aged in the next one.
    std::erase_if(m_particles, [](const Particle& p) { return p.life <= 0; });
    if (m_emitting) {
        // The rate fills the maximum within one average life. With 250 particles and 3 seconds, a
        // frame of 1/60 second owes about 1.39: one is emitted and 0.39 carried over.
        m_owed += dt * static_cast<float>(m_maximum) / std::max(m_life.value, 0.01f);
        while (m_owed >= 1 && m_particles.size() < static_cast<size_t>(m_maximum)) {
            emit();
            m_owed -= 1;
        }
        // While the system is full the debt would grow without end and come out as a burst once
        // places fall free; at most one particle is carried over.
        m_owed = std::min(m_owed, 1.0f);
        m_elapsed += dt;
        if (m_duration >= 0 && m_elapsed > m_duration) m_emitting = false;
    }
    if (!isActive()) unscheduleUpdate();
}

void ParticleSystem::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    const float width = m_texture ? static_cast<float>(m_texture->pixelWidth()) : 1;
    const float height = m_texture ? static_cast<float>(m_texture->pixelHeight()) : 1;
    const float u0 = m_rect.x / width, v0 = m_rect.y / height, u1 = m_rect.maxX() / width, v1 = m_rect.maxY() / height;
    const auto byte = [](float v) { return static_cast<uint8_t>(std::clamp(v, 0.0f, 1.0f) * 255); };
    const Material material = Material::of(m_texture, m_blend, programState());
    for (const Particle& p : m_particles) {
        // Only the node's displayed opacity enters here; its own colour is not applied to
        // particles.
        const Color4B tint = material.tint(
            {byte(p.color.r), byte(p.color.g), byte(p.color.b)}, byte(p.color.a * static_cast<float>(displayedOpacity()) / 255));
        const Vec2 right = Vec2(p.size / 2, 0).rotated(-toRadians(p.rotation));
        // A quarter turn of the half width, so the quad stays square: for size 16 without spin,
        // right is (8, 0) and up is (0, 8).
        const Vec2 up(-right.y, right.x);
        const Vec2 c[4] = {transform.apply(p.position - right - up), transform.apply(p.position + right - up),
                           transform.apply(p.position - right + up), transform.apply(p.position + right + up)};
        // The corners at -up take v1, the far edge of the rectangle, as v grows against the up
        // direction.
        renderer.drawQuad(material, {{c[0].x, c[0].y, tint, u0, v1},
                                     {c[1].x, c[1].y, tint, u1, v1},
                                     {c[2].x, c[2].y, tint, u0, v0},
                                     {c[3].x, c[3].y, tint, u1, v0}});
    }
}

void ParticleSystem::copyFrom(const Node& other)
{
    // The cast requires the other node to be a particle system too. Only the settings are copied;
    // living particles, elapsed time and emission state are not, so a clone starts out empty.
    const auto& from = static_cast<const ParticleSystem&>(other);
    m_texture = from.m_texture;
    m_rect = from.m_rect;
    m_blend = from.m_blend;
    m_maximum = from.m_maximum;
    m_duration = from.m_duration;
    m_life = from.m_life;
    m_angle = from.m_angle;
    m_speed = from.m_speed;
    m_radial = from.m_radial;
    m_tangential = from.m_tangential;
    m_startSize = from.m_startSize;
    m_endSize = from.m_endSize;
    m_startSpin = from.m_startSpin;
    m_endSpin = from.m_endSpin;
    m_sourceVariance = from.m_sourceVariance;
    m_gravity = from.m_gravity;
    m_startColor = from.m_startColor;
    m_endColor = from.m_endColor;
    Node::copyFrom(other);
}

} // namespace engine
