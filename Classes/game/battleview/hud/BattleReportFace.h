// The display of a replay: the two players, pause and speed, and the way out. It leaves by itself with the result.
#pragma once

#include "game/battleview/hud/BattleFaceBase.h"

namespace varn::msg {
class SCFightBegin;
} // namespace varn::msg

namespace varn {

class BattleReportFace : public BattleFaceBase {
public:
    ENGINE_CREATE(BattleReportFace)
    bool init() override;
    // The banners run in frame time here.
    void update(float dt) override { processHeroSkill(dt); }
    void onBtnBack();

private:
    void onBattleBegins(int32_t mode, const msg::SCFightBegin* message);
    void setView(const msg::SCFightBegin& message);
    void showPaused();
    void showSpeed();
    void onBtnPlay();
    void onBtnSpeedUp();

    int32_t m_speedStep = 1; // row of ConfFightReportSpeed
};

} // namespace varn
