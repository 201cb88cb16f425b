// What all that is drawn on the battle map shares: its depth, its headings, and the ways to show a short effect.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>

namespace engine {
class Node;
}

namespace varn {

class FAnimation;

// Asks the screen for a row of ConfBattleEffect, once, at a point of the map. The height only decides its depth.
struct SEffectPlayInfo {
    std::string name;
    engine::Vec2 position;
    float height = 0;
};

namespace BattleEffects {

// The local z of something at that y of the map: what is lower on the screen, or higher in the air, is in front.
int depthAt(float y, float height);
// In degrees clockwise from up.
float heading(const engine::Vec2& direction);
// Records come from other players: their numbers are brought into a range in which all arithmetic holds.
float bounded(float value);
engine::Vec2 bounded(const engine::Vec2& point);
engine::Vec2 mapPointOf(const engine::Vec2& gridPoint);

// Far more than any battle shows at once; what a forged record asks for beyond is left out.
bool hasRoom(const engine::Node* layer);
// Nothing for an empty name.
void ask(const std::string& name, const engine::Vec2& position, float height);
void playSound(const std::string& name);
// Frames that play once and go, and frames that play for ever.
FAnimation* playOnce(const std::string& frames, engine::Node* parent, const engine::Vec2& position = {}, int z = 0);
FAnimation* playLoop(const std::string& frames, engine::Node* parent, const engine::Vec2& position = {}, int z = 0);

} // namespace BattleEffects

} // namespace varn
