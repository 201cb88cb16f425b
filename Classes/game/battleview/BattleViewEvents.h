// What the battle controller plays to the battle screens, and what these raise.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/event/EventId.h"

#include <vector>

namespace varn::msg {
// Named only, as the events pass pointers to these messages. Code that reads their fields has to
// include the full definitions itself.
class SCFightBegin;
class SCFightRetreat;
} // namespace varn::msg

namespace engine {
// Handed over as a pointer, so the name is enough here. Vec2 travels by value in the same events
// and therefore needs Geometry.h.
class Node;
}

namespace varn {

// Like the messages above, these appear below only behind pointers, which keeps their headers out
// of everything that includes this one.
struct BattleRealTimeData;
// Appears as the element of a vector behind a pointer. That compiles with the bare name, but
// whoever walks the vector needs the whole type.
struct BattleSkillOperationInfo;
class BattleSuperWeaponUnit;
struct HeroSkillEventData;
struct SEffectPlayInfo;
struct ScreenShakeInfo;

} // namespace varn

namespace varn::Event {

// Each entry gives the name, the number and then the types of the arguments in their order; an
// entry without types carries nothing. Raising and listening code must agree on that order, since
// several arguments of one type, as in BattleResourceGained, cannot be told apart by the compiler.
// The numbers rise down the list, so a new entry put in its place shows at once whether its number
// is taken.
EVENT(BattleBegins, 120001, int32_t, const msg::SCFightBegin*) // the tutorial's flag of the battle
EVENT(BattleSpeed, 120004, int32_t)
EVENT(BattleReportLeft, 120006)
EVENT(BattleEffectAsked, 120101, const SEffectPlayInfo*)
EVENT(BattleTargetChanged, 120102, std::string, std::string, int32_t)
EVENT(BattleDomeOpened, 120103, std::string)
EVENT(SuperWeaponSelected, 120290, const BattleSuperWeaponUnit*)
EVENT(SuperWeaponDeselected, 120291, int32_t)
EVENT(SuperWeaponDestroyed, 120292)
EVENT(NoTroopLeft, 120293)
EVENT(TroopUsed, 120300, std::string) // from scripts only
EVENT(TroopSelected, 120301, std::string)
EVENT(TroopDeselected, 120302, std::string)
EVENT(TroopAdded, 120303, std::string)
EVENT(TroopNotAdded, 120304, std::string)
EVENT(SkillDeselected, 120405, int32_t)
EVENT(SkillSelected, 120406, int32_t, float, float, float, float) // sn, the button's world position and size
EVENT(SkillCancelled, 120407, int32_t)
EVENT(SkillUsed, 120408, std::string, int32_t, int32_t, const std::vector<BattleSkillOperationInfo>*) // use, sn, next cost
EVENT(SkillNotUsed, 120409, int32_t, int32_t)
EVENT(CommandPointsChanged, 120410, int32_t, std::string)
EVENT(SkillRemoved, 120411, std::string)
EVENT(CureBegan, 120412, std::string)
EVENT(CureEnded, 120413, std::string)
EVENT(AirBombAiming, 120414)
EVENT(AirBombReleased, 120415, engine::Vec2)
EVENT(AirBombOver, 120416, std::string)
EVENT(ParticleShown, 120420, engine::Vec2)
EVENT(ParticleShot, 120421, std::string)
EVENT(ParticleAiming, 120422, engine::Vec2)
EVENT(ParticleAimMoved, 120423, engine::Vec2)
EVENT(ParticleAimReplayed, 120424, engine::Vec2)
EVENT(ParticleOver, 120425)
EVENT(BattleResourceGained, 120515, int32_t, int32_t, int32_t)
EVENT(BattleProgress, 120516, const BattleRealTimeData*)
EVENT(BattleResultArrived, 120517, int32_t)
EVENT(RetreatAnswered, 120518, const msg::SCFightRetreat*)
EVENT(TroopRetreated, 120519, std::string)
EVENT(GroupSelected, 120520, int32_t)
EVENT(GroupCancelled, 120521, int32_t)
EVENT(GroupCooldownBegan, 120522, int32_t)
EVENT(GroupCooldownEnded, 120523, int32_t)
EVENT(BattleResourceLost, 120524, int32_t, int32_t)
EVENT(BattleSkillsChanged, 120525)
EVENT(TroopDestroyed, 120526, int64_t)
EVENT(SuperWeaponLeft, 120527, int32_t)
EVENT(HeroUnitLeft, 120528, std::string)
EVENT(ScreenShakes, 120630, const ScreenShakeInfo*)
EVENT(BattleLeft, 120651)
EVENT(WaveChanged, 120652, int32_t)
EVENT(HeroCasts, 120653, const HeroSkillEventData*)
EVENT(NodeToBottomLayer, 120654, engine::Node*, engine::Vec2)
EVENT(NodeToTopLayer, 120655, engine::Node*, engine::Vec2)
EVENT(BattleOrWorldLeft, 200017)
EVENT(GuidedBattleButton, 910201, int32_t, int32_t)
EVENT(GuidedCameraMove, 910202, int32_t, int32_t, engine::Vec2)
EVENT(GuidedBattleTap, 910203, engine::Vec2)
EVENT(BattleBaseStands, 970004)
EVENT(BattleBegunForScripts, 970801)
EVENT(BattleWinShown, 971000)
EVENT(ArenaWinShown, 980705)

} // namespace varn::Event
