// Turns the player's choice on the display and his next touch on the map into a command for the battle server: a troop
// or the super weapon is dropped, a skill is used, a group is sent. What is not allowed there gets a notice.
//
// A finger that rests on the drop area drops one troop after the other.
#pragma once

#include "game/battleview/screen/BattleOperation.h"
#include "game/battleview/screen/GroupOrders.h"
#include "game/ui/touch/TapGuard.h"

#include <map>
#include <optional>

namespace varn {

class BattleCastArea;
class EventListeners;

class BattleCasting {
public:
    BattleCasting(BattleScreen& screen, BattleCastArea* castArea, engine::DrawNode* redLines);
    void listenWith(EventListeners& events);
    const BattleOperation& operation() const { return m_operation; }
    void clearOperation();
    // As by a second tap on its button. False when nothing is chosen.
    bool letGo();

    // Points are those of the screen.
    void onPress(const engine::Vec2& point);
    void onMove(const engine::Vec2& point);
    void onRelease() { m_hold.reset(); }
    void onClick(const engine::Vec2& point);
    // The finger drops troops, and no longer moves the map.
    bool isContinuous() const { return m_hold && m_hold->continuous; }
    void process(float dt);

private:
    // A finger that came down on the drop area.
    struct Hold {
        engine::Vec2 restsAt; // within a few points
        engine::Vec2 point = restsAt;
        bool continuous = false;
        float time = 0;
    };

    void selectTroop(const std::string& troopId);
    void selectGroup(int32_t group);
    std::optional<MapSpot> spotUnder(const engine::Vec2& point) const;
    std::string towerUnder(const MapSpot& spot, const engine::Vec2& point) const;
    bool isLocationAllowedForCasting(const engine::Vec2& point) const;
    void processContinuousCasting(float dt);

    void doTroopAdd(const MapSpot& spot, bool continuous);
    int findTroopCastGrid(int x, int y);
    bool checkTroopCastGrid(int x, int y);
    static void selectNextTroop(const std::string& droppedId, bool continuous);
    void doSkillAdd(const MapSpot& spot, const engine::Vec2& point);
    void doGroupOperation(const MapSpot& spot, const engine::Vec2& point);
    void doSuperWeaponAdd(const MapSpot& spot);

    BattleScreen& m_screen;
    engine::RefPtr<BattleCastArea> m_castArea;
    GroupOrders m_groups;
    BattleOperation m_operation;
    std::optional<Hold> m_hold;
    TapGuard m_taps;
    std::map<std::pair<int, int>, float> m_lastDrops; // the whole battle second, by cell
};

} // namespace varn
