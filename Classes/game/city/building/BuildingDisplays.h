// The nodes that hang on and over a building. Those on the unit go when it is built anew; those on `root`, which lies
// above all buildings, stay. Each is null until it is first needed.
#pragma once

#include "engine/node/Node.h"
#include "game/ui/widgets/CountdownNode.h"

#include <optional>

namespace varn {

class ConfStarLevelIcon;

// A row of the build overlay, and what counts in it.
struct CountdownBar {
    bool isShown() const { return node && node->isVisible(); }
    void setShown(bool shown) const
    {
        if (node) node->setVisible(shown);
    }
    int32_t secondsLeft() const { return countdown ? countdown->getLeftTime() : 0; }

    engine::WeakPtr<engine::Node> node, time, bar;
    engine::WeakPtr<engine::Button> freeButton;
    engine::WeakPtr<CountdownNode> countdown;
};

struct BuildingDisplays {
    using Sign = engine::WeakPtr<engine::Node>;
    enum class HeadTip { None, BuildingHelp, TechHelp };
    // What the first bar showed before another countdown took it.
    struct Displaced {
        int32_t types, startSecond, seconds, status;
    };

    // Makes the sign from its layout, unless it is there. True when it was made just now.
    static bool hang(Sign& sign, const char* layout, engine::Node* parent, const engine::Vec2& position = {}, int z = 0);
    static bool hangHidden(Sign& sign, const char* layout, engine::Node* parent, const engine::Vec2& position = {}, int z = 0);
    static void remove(Sign& sign);
    static void show(const Sign& sign, bool shown)
    {
        if (sign) sign->setVisible(shown);
    }
    CountdownBar& barOf(int32_t type);

    Sign root, build, spanner, headTip, info, speed, statueStrength, blood, addActor;
    Sign forScripts, arrow, level, serialNumber, trait;
    Sign dust, statueEffect; // among the units
    CountdownBar first, second;
    std::optional<Displaced> displaced;
    HeadTip headTipKind = HeadTip::None;
    bool showsLevel = false;
    float starsWidth = 0; // of the whole ground of five stars
};

// How a row of ConfBuildStarLevel is shown, or that there is none; and the row of five stars of a layout.
const ConfStarLevelIcon* starIconOf(int32_t starLevelId);
void showStars(engine::Node* stars, int count, const std::string& image);

} // namespace varn
