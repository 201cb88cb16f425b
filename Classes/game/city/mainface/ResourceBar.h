// The player's stocks, as every overlay shows them: a row for each resource, with a number that rolls and a bar for how
// full its stores are. `rows` is the node that has "node_1" to "node_4"; the rows of diamonds and of power are optional.
#pragma once

#include "game/city/mainface/RunNumber.h"
#include "game/ui/PanelPart.h"

namespace varn {

class ResourceBar {
public:
    // Says whether a touch counts now.
    using Gate = std::function<bool()>;

    // The name of a currency's row; null without one.
    static const char* rowOf(int32_t currency);
    // A touch on a row explains it, in a tip that belongs to the owner.
    static void bindTips(engine::Node& owner, const PanelPart& rows, const Gate& gate = nullptr);
    // The plus of a row has the scripts offer ways to get more.
    static void bindOffers(const PanelPart& rows);
    void show(const PanelPart& rows);

private:
    RunNumber m_gold{"God", true}, m_oil{"Oil", true}, m_steel{"Steel", true}, m_crystal{"Crystal", true};
    RunNumber m_power{"Power", true}, m_diamonds{"Diamond", true};
};

// The power in store, in percent and as a ring. `gauge` has "btn_power" and "txt_1".
namespace PowerGauge {
void show(const PanelPart& gauge, engine::Node* ring);
void openTip(engine::Node& owner, const PanelPart& gauge);
} // namespace PowerGauge

} // namespace varn
