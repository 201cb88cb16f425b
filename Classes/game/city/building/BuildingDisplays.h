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

struct Countdown {
    int32_t types, startSecond, seconds, status;
};

// The first bar shows one countdown at a time. The one that another displaces waits here until that has ended.
class WaitingCountdown {
public:
    // The first to be displaced keeps its turn.
    void add(const Countdown& displaced)
    {
        if (!m_waiting) m_waiting = displaced;
    }
    // Seconds that are left of it by now; 0 when that type does not wait.
    int32_t secondsLeft(int32_t type, int32_t now) const
    {
        return m_waiting && m_waiting->types == type ? std::max(0, m_waiting->startSecond + m_waiting->seconds - now) : 0;
    }
    // News of the one that waits; false for any other.
    bool update(const Countdown& news)
    {
        if (!m_waiting || m_waiting->types != news.types) return false;
        m_waiting = news;
        return true;
    }
    // Nothing when it is the one that waited that has ended.
    std::optional<Countdown> nextAfter(int32_t endedType)
    {
        const auto next = std::exchange(m_waiting, std::nullopt);
        return next && next->types != endedType ? next : std::nullopt;
    }

private:
    std::optional<Countdown> m_waiting;
};

struct BuildingDisplays {
    using Sign = engine::WeakPtr<engine::Node>;
    enum class HeadTip { None, BuildingHelp, TechHelp };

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
    WaitingCountdown waiting; // for the first
    HeadTip headTipKind = HeadTip::None;
    bool showsLevel = false;
    float starsWidth = 0; // of the whole ground of five stars
};

// How a row of ConfBuildStarLevel is shown, or that there is none; and the row of five stars of a layout.
const ConfStarLevelIcon* starIconOf(int32_t starLevelId);
void showStars(engine::Node* stars, int count, const std::string& image);

} // namespace varn
