#include "game/panels/vip/VipDeeds.h"

#include "game/config/ConfPayVIPLoginGrowUp.h"
#include "game/core/config/LangManager.h"
#include "game/model/PlayerModel.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>

namespace varn::Vip {

int32_t secondsLeft()
{
    constexpr int64_t kSecond = 1000;
    const int64_t left = PlayerModel::Instance()->getHuman().timevipoverdue();
    return left > kSecond ? saturated(left / kSecond) : 0;
}

int32_t pointsOfToday()
{
    const auto* row = rowOf<ConfPayVIPLoginGrowUp>(PlayerModel::Instance()->getHuman().clogindays());
    return row ? row->grade : 0;
}

void pay(int64_t price, const std::function<void()>& send, const std::function<void()>& makeRoom)
{
    if (PlayerModel::Instance()->getHuman().diamond() >= price) return send();
    const LangManager& texts = *LangManager::Instance();
    askYesNo(texts.getStr("gift"), texts.getStr("tips_diamond_not_enough"), [makeRoom] { openChargePanel(makeRoom); }, "charge");
}

} // namespace varn::Vip
