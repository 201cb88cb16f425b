// A battle on the screen for tests of its actors and effects: units that the test makes up, and an eye on all frame
// animations that play.
#pragma once

#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "tests/battleview/BattleViewTest.h"
#include "tests/support/ModelTest.h"

#include <set>

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace test {

class FightersTest : public BattleViewTest {
protected:
    using Names = std::set<std::string>;

    // A battle in which nothing happens by itself.
    void beginQuietly()
    {
        building("hq", Headquarters, 50, 50);
        troop("reserve", Rifleman).set_buildingid(5);
        begin();
    }
    // On the screen only; an attacker with 100 hit points on that cell, unless `more` says otherwise.
    static varn::FightActor* add(const std::string& id, int type, int sn, int x, int y, const std::string& more = {})
    {
        varn::msg::DFightUnit unit;
        read(engine::format("id: '%s' type: %d sn: %d isAtker: true hp: 100 maxHp: 100 xgrid: %d ygrid: %d", id, type, sn, x, y), unit);
        unit.mutable_pos()->set_x(point(x, y).x);
        unit.mutable_pos()->set_y(point(x, y).y);
        field()->addFightUnit(read(more, unit));
        return actor(id);
    }
    static Vec2 point(int x, int y) { return varn::BattleMapManager::getGridPosOfGrid(x, y); }
    static std::string bodyOf(const varn::FightActor* unit) { return unit->getAnimation()->record()->id; }
    static void useSkill(int sn, int x, int y)
    {
        varn::FightServer::Instance()->CSBattleSkillUse(sn, false, x, y, point(x, y).x, point(x, y).y, "");
    }

    // The records that are seen below a node.
    static Names playing(engine::Node* below = field())
    {
        Names names;
        for (engine::Node* node : shown(below))
            if (const auto* frames = dynamic_cast<varn::FAnimation*>(node); frames && frames->record()) names.insert(frames->record()->id);
        return names;
    }
    // Runs and notes them. With a name, and when GALLERY names a folder, it keeps so many pictures of that time.
    void watch(double seconds, const std::string& name = {}, int pictures = 1)
    {
        // Frame animations skip no picture, so longer frames would slow them down.
        constexpr double kShortFrame = 0.04;
        const long frames = std::lround(seconds / kShortFrame);
        for (long frame = 1; frame <= frames; ++frame) {
            step(1, kShortFrame);
            seen.merge(playing());
            if (!name.empty() && std::getenv("GALLERY") && frame * pictures % frames < pictures)
                snapshot(engine::format("%s_%02d", name, ++m_pictures[name]));
        }
    }
    // Each by the start of its name.
    void expectSeen(std::initializer_list<const char*> names) const
    {
        for (const std::string name : names) {
            const auto next = seen.lower_bound(name);
            EXPECT_TRUE(next != seen.end() && next->starts_with(name)) << name << " was not seen";
        }
    }
    // How many layouts with a node of that name are seen below a node.
    static size_t countShown(const std::string& name, engine::Node* below)
    {
        return static_cast<size_t>(std::ranges::count(shown(below), name, &engine::Node::name));
    }

    Names seen;

private:
    std::map<std::string, int> m_pictures;
};

} // namespace test
