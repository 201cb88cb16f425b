// Settings of the player, kept in the settings store.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>

namespace varn {

class SettingModel : public Singleton<SettingModel> {
public:
    SettingModel();

    // Whose the questions about spending and the chat bar are: another player finds them as at first.
    void setPlayer(int64_t id);
    // Whether spending resources is asked about.
    bool isConsumeConfirm() const { return m_consumeConfirm; }
    void setConsumeConfirm(bool on);
    bool switchConsumeConfirm();
    // Whether the chat bar leaves out a channel, by the number of its box.
    static constexpr int kChatBoxes = 3;
    static bool isOffChatBar(int box);
    static void keepOffChatBar(int box, bool off);
    // Whether battles show their effects.
    bool isBattleEff() const { return m_battleEff; }
    bool switchBattleEff();
    // Whether buildings show their level.
    static bool showsBuildingLevels();
    static void storeBuildingLevels(bool on);

private:
    bool m_consumeConfirm;
    bool m_battleEff;
};

} // namespace varn
