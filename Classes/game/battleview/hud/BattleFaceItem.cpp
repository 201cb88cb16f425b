/*
 * Adds the countdown and the two-step retreat to the basic display, and picks the display class
 * for a kind of battle. The first request to give up turns the close button into a confirmation,
 * and the next one calls the subclass's giveUp. A tap elsewhere can be turned into a withdrawal
 * through takeBackTap.
 */
#include "game/battleview/hud/BattleFaceItem.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/hud/BattleBossFace.h"
#include "game/battleview/hud/BattleNPCAttFace.h"
#include "game/battleview/hud/BattleSeaCliFace.h"
#include "game/config/ModuleId.h"
#include "game/core/base/TimeUtil.h"

namespace varn {

bool BattleFaceItem::initFace(const std::string& layout, const std::string& timeCaption)
{
    if (!initCsb(layout)) return false;
    root().text(timeCaption, "battledefence_endtime");
    root().text("txt_uploading", "battle_upload_tip");
    setUploadVisible(false);
    m_otherTitle = LangManager::Instance()->getStr("battle_retreat_comfirm");
    m_events.listen(Event::BattleResultArrived, [this] {
        m_hiddenByResult = true;
        fadeOut();
    });
    return true;
}

void BattleFaceItem::process(float dt)
{
    const BattleManager& battle = *BattleManager::Instance();
    // Both times are cut to whole seconds before subtracting: 180 in total and 12.7 elapsed show
    // 168. Overtime shows 0.
    const float left = std::trunc(battle.getTotalTime()) - std::trunc(battle.getTime());
    const int32_t seconds = left > 0 ? static_cast<int32_t>(std::min(left, battle.getTotalTime())) : 0;
    if (std::exchange(m_shownSeconds, seconds) != seconds)
        root().plain("txt_time", TimeUtil::GetFormatStr(static_cast<uint32_t>(seconds) * 1000));
    processHeroSkill(dt);
}

void BattleFaceItem::askToGiveUp(AskedBy by)
{
    if (m_taps.holds() || BattleManager::Instance()->isInRetreat()) return;
    // Once the result has hidden the display, a confirmation could not be seen, so the request
    // takes effect at once.
    if (m_asked != AskedBy::Nobody || m_hiddenByResult) return giveUp();
    // The guard holds off further requests for a while, so a quick double tap does not confirm
    // unread.
    m_taps.hold(TapGuard::Read);
    setAsked(by);
}

bool BattleFaceItem::takeBackTap()
{
    if (m_asked != AskedBy::Tap) return false;
    setAsked(AskedBy::Nobody);
    return true;
}

void BattleFaceItem::setAsked(AskedBy by)
{
    m_asked = by;
    auto* button = root().find<engine::Button>("btn_close");
    if (!button) return;
    // Pictures and title trade places with the spare set, so a second call restores the button.
    // Calls must therefore alternate between asking and taking back.
    const auto pictures = std::exchange(m_otherPictures, button->textureNames());
    DisplayUtil::SetButtonImgs(root().node(), "btn_close", pictures[0], pictures[1], pictures[2]);
    button->setTitle(std::exchange(m_otherTitle, button->title()));
}

BattleFaceItem* BattleFaceItemFactory::getFace(int32_t moduleType)
{
    switch (moduleType) {
    case ModuleId::NpcBattle: return engine::make<BattleNPCAttFace>();
    case ModuleId::BossBattle: return engine::make<BattleBossFace>();
    case ModuleId::SeaBattle: return engine::make<BattleSeaCliFace>();
    default: return engine::make<BattleCliFace>();
    }
}

} // namespace varn
