// Draws the lines that triggers ask for between a unit and its targets. A source draws one line to each target,
// in the colour of the oldest set that names it; its lines go with its death.
#pragma once

#include "engine/node/Shapes.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace varn::msg {
class SCTriggerLineInfo;
} // namespace varn::msg

namespace varn {

class BattleTriggerLine {
public:
    explicit BattleTriggerLine(engine::DrawNode* canvas) : m_canvas(canvas) {}
    void playTriggerLineInfo(const msg::SCTriggerLineInfo& message);
    void process(float dt);

private:
    struct CliLineData {
        double timeLeft;
        engine::Color4F color;
        bool linkedAfterDeath;
        std::map<std::string, engine::Vec2> targets; // with the centre of the cell in which each was last seen
    };
    void draw(const engine::Vec2& from, CliLineData& lines, std::set<std::string>& drawn);

    engine::RefPtr<engine::DrawNode> m_canvas;
    std::map<std::string, std::vector<CliLineData>> m_lines; // by source
};

} // namespace varn
