// What every heads-up display of a battle has: its layout, and the banners on which heroes announce their skills,
// the attacker's on the left and the defender's on the right.
#pragma once

#include "engine/node/Layer.h"
#include "game/core/event/EventListeners.h"
#include "game/ui/PanelPart.h"

#include <map>
#include <vector>

namespace varn {

class BattleFaceBase : public Listening<engine::Layer> {
public:
    void enableHeroSkill(int64_t heroId, int32_t skillSn, bool attacker);

protected:
    // The path without ".csb": special screens have a file of their own. False without the file or its banners.
    bool initCsb(const std::string& layout);
    PanelPart root() { return {*this, m_root}; }
    void processHeroSkill(float dt);

private:
    struct Banner {
        struct Entry {
            int64_t heroId;
            int32_t skillSn;
        };
        const char* node;
        std::vector<Entry> entries;      // newest first
        std::map<int64_t, float> timers; // seconds left, by hero
    };

    void addDebugBoard();
    bool initBanner(const Banner& banner, float x);
    void setHeroInfo(const Banner& banner);
    void processBanner(Banner& banner, float dt);

    engine::WeakPtr<engine::Node> m_root;
    Banner m_attackers{"hero_left", {}, {}}, m_defenders{"hero_right", {}, {}};
};

} // namespace varn
