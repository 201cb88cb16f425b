// What actors on the water share: the swell that lifts them, the wake behind them, and the crossing of the shore.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

class ActorAnimation;
class FightActor;

// Up and down by two points in two seconds, each actor in its own beat.
class Swell {
public:
    Swell();
    float heightAfter(float dt);

private:
    float m_time;
};

// Does nothing for a unit that has none.
class Wake {
public:
    // From a row with the fields "spray...".
    template <class Row>
    void add(FightActor& actor, const Row& row)
    {
        add(actor, row.sprayImage, {row.sprayPosX, row.sprayPosY}, {row.sprayScaleX, row.sprayScaleY});
    }
    void turn(float direction);
    void setVisible(bool visible);
    void setDirectionEnabled(bool enabled);

private:
    void add(FightActor& actor, const std::string& image, const engine::Vec2& position, const engine::Vec2& scale);

    ActorAnimation* m_spray = nullptr; // the actor's child
};

// Two forms of an actor, and the rows of ConfResCsb that play when it changes into each.
class TwoForms {
public:
    enum Form { Unknown, Water, Land };

    explicit TwoForms(Form form) : m_form(form) {}
    void prepare(FightActor& actor, std::vector<int32_t> intoWater, std::vector<int32_t> ontoLand);
    // Each list from a game constant.
    void prepare(FightActor& actor, const char* intoWater, const char* waterDefault, const char* ontoLand, const char* landDefault);
    Form form() const { return m_form; }
    // False when nothing changes. Out of the unknown form it changes without a splash.
    bool change(FightActor& actor, Form form);
    // By the cell that it is on; unknown for one that is neither.
    static Form formUnder(const FightActor& actor);

private:
    Form m_form;
    std::vector<int32_t> m_intoWater, m_ontoLand;
};

} // namespace varn
