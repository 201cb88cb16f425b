// Shows what the battle's triggers did: on the unit's actor, where it stood if it is gone, or later if it is not there
// yet. Also knows the traits that defence buildings wear as a badge.
#pragma once

#include "game/core/event/ResponderManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn::msg {
class SCBattleInfo;
class SCTriggerInfo;
} // namespace varn::msg

namespace varn {

struct FightActorDeathInfo;

class CliTriggerManager : public Singleton<CliTriggerManager>, public IResponder {
public:
    CliTriggerManager();
    void init(const msg::SCBattleInfo& info);
    // Only where the settings say that these messages bypass the controller's queue.
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    void doTrigger(const msg::SCTriggerInfo& message);
    // Of these rows of ConfResCsb, those that play after death.
    static void playAniInBattleByCfgIds(const std::vector<int32_t>& csbIds, const FightActorDeathInfo& where);

    // 0 for none.
    int32_t getTowerCoreTraitSn(const std::string& buildingId) const;
    int32_t getTowerCoreTriggerGiftSn(int32_t buildingType) const;

private:
    std::unordered_map<std::string, int32_t> m_coreTraits;
    std::unordered_map<int32_t, int32_t> m_triggerGifts;
};

} // namespace varn
