// What the overlay's buttons do.
#include "engine/base/Log.h"
#include "engine/layout/Timeline.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/ChatBar.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/mainface/PlayerBlock.h"
#include "game/city/scene/City.h"
#include "game/config/ConfWorker.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/GameFunction.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/Tutorial.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/RankCSHelper.h"
#include "game/panels/BaseViews.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/PanelKit.h"

#include <city.pb.h>

namespace varn {

namespace {

MainCityModel& city() { return *MainCityModel::Instance(); }
BaseUIModule* open(ModuleType type) { return ModuleManager::Instance()->showModule(type); }

// The building that a feature lives in. Without one the player is told what he lacks.
const BuildingData* needBuilding(int32_t type, const char* lockedKey, const char* missingKey)
{
    // Without headquarters there is no notice at all, only null.
    if (city().getHeadquartersLevel() < 1) return nullptr;
    // A maximum below 1 means that none may be built yet. The notice names the headquarters level
    // that allows it, and is left out when no such level is found.
    if (city().getBuildingMaxNum(type) < 1) {
        if (const int32_t level = city().getNextMainCityLevel(type, 0); level > 0) notify(lockedKey, level);
        return nullptr;
    }
    const BuildingData* building = city().getBuildingDataByType(type);
    // One may be built, but there is none. Callers need only check for null, since the notices are
    // given here.
    if (!building) notify(missingKey);
    return building;
}

void onBtnSparRefining()
{
    // Only whether the building exists matters here; the building itself isn't used.
    if (needBuilding(BuildingType::Titanium, "unlock_spar_refining_tips", "no_have_spar_refining_tips")) open(ModuleId::CrystalRefining);
}

void onBtnCheck() { visitBase(PlayerModel::Instance()->getHuman().id()); }

void onBuyChargeGift()
{
    // The event is sent only if the module has opened, and after it, so that the new panel can
    // hear it.
    if (open(ModuleId::ChargeGift)) ResponderManager::dispatch(Event::ChargeGiftAsked, 0);
}

void onBtnAddDiamond() { notify("game_func_open_tip"); }

bool mayCallArmy()
{
    // The value is only logged; whether the tutorial leads is what decides.
    engine::log("-------------GuideModel::Instance()->getIsType1GuideFinished():%d", GuideModel::Instance()->getIsType1GuideFinished());
    return !Tutorial::leads();
}

} // namespace

void MainFaceModule::bindButtons()
{
    const PanelPart face = root();
    // Goes through onBtnSetting and not straight to open, so that the shop's level is checked and
    // the ranking is asked for.
    const auto opens = [this](ModuleType type) { return [this, type] { onBtnSetting(type); }; };
    face.click("btn_quest", [] {});
    face.click("btn_rank", opens(ModuleId::Rank));
    face.click("btn_payment_gift", onBuyChargeGift);

    const PanelPart upperLeft = face.part("node_left_top");
    upperLeft.click("node_player.btn_1", PlayerBlock::openOwnCard);
    upperLeft.click("node_player.node_vip.btn_vip", opens(ModuleId::Vip));
    // Both buttons lead to the same offer, which finds out by itself whether to hire or to renew.
    upperLeft.click("node_queue.btn_buy", &MainFaceModule::onBtnWorker, MsgId::CSBuyBuildingQueue);
    upperLeft.click("node_queue.btn_info", &MainFaceModule::onBtnWorker, MsgId::CSBuyBuildingQueue);

    const PanelPart upperRight = face.part("node_right_top");
    ResourceBar::bindTips(*this, upperRight.part("node_res"));
    ResourceBar::bindOffers(upperRight.part("node_res"));
    upperRight.click("node_res.node_main_res_item_diamond.btn_1", &MainFaceModule::onBuyDimond);
    upperRight.click("node_res.btn_charge", onBtnAddDiamond);
    upperRight.click("node_chat.btn_chat", &MainFaceModule::onBtnChat);
    upperRight.click("node_cooperation.btn_1", ChatBar::openLeagueHelp);
    column().click("node_shopmall.btn_1", opens(ModuleId::Shop));

    const PanelPart left = face.part("node_left.node_btns");
    left.click("node_achieve.btn_achieve", &MainFaceModule::onBtnLiveness);
    left.click("node_liveness.btn_1", &MainFaceModule::onBtnLiveness);
    left.click("node_rank.btn_rank", opens(ModuleId::Rank));
    left.click("node_bag.btn_bag", opens(ModuleId::Bag));
    left.click("node_mail.btn_mail", opens(ModuleId::MailView));
    left.click("node_check.btn_1", onBtnCheck);

    const PanelPart lowerLeft = face.part("node_left_down");
    lowerLeft.click("btn_shop", &MainFaceModule::showBuildingBuildMenu);
    // The part is looked up at the press, not when the button is bound.
    lowerLeft.click("node_main_power.btn_power", [this] { PowerGauge::openTip(*this, root().part("node_left_down.node_main_power")); });
    lowerLeft.click("node_guide.btn", &MainFaceModule::onLevelGuide);
    lowerLeft.click("node_sparRefining.btn_1", onBtnSparRefining);
    lowerLeft.click("node_development.btn_1", &MainFaceModule::onBtnDevelopment);

    const PanelPart lowerRight = face.part("node_right_down");
    lowerRight.click("btn_attack", &MainFaceModule::onBtnAttack);
    ArmyButtons::bind(lowerRight, mayCallArmy);
    // The tutorial is asked at each press, so the button works again as soon as it no longer
    // leads.
    lowerRight.click("btn_skill_enhance", [] {
        if (!Tutorial::leads()) open(ModuleId::PowerUp);
    });
    lowerRight.click("btn_maingift", [] { ResponderManager::dispatch(Event::MainGiftAsked); });
    lowerRight.click("node_arena.btn_chat", [] { open(ModuleId::WarRoom); });
    lowerRight.click("node_guild_map.btn_1", &MainFaceModule::onBtnGuildWar);
    lowerRight.click("node_gm.btn", opens(ModuleId::DeveloperMenu));
}

void MainFaceModule::showBuildingBuildMenu()
{
    AudioManager::playConfirmBtn();
    // A building still being placed is cancelled and a selected one let go before the menu opens,
    // so neither stays active behind it. City::shown() may be null, hence the check.
    if (city().getPlacingUnit()) ResponderManager::dispatch(Event::PlacingCancelled);
    if (City::shown() && city().getCurrentSelectBuilding()) City::shown()->touchUnit(nullptr);
    showBuildingModule(true);
}

// Hires a second builder, or the same one again when his contract has ended.
void MainFaceModule::onBtnWorker()
{
    constexpr int32_t kHiredBuilder = 2;
    constexpr int64_t kLastSecond = 1000;
    const auto* offer = rowOf<ConfWorker>(kHiredBuilder);
    const msg::DBuildingWorker* hired = city().getBuildingWorkerBuy();
    // A queue of one holds only the player's own builder, so a second can be hired.
    const bool alone = city().getWorkerQueue().size() <= 1;
    // With a second builder there, renewal needs his record and at most 1000 left of his time:
    // with 5000 left the player is refused, with 800 he is asked to pay.
    if (!offer || (!alone && (!hired || hired->leftlifetime() > kLastSecond))) return notify("tips_buy_worker_not_content");
    const LangManager& texts = *LangManager::Instance();
    askSpend(texts.getStr("tips_buy_worker"), texts.getFormatStr("tips_buy_worker_content"), offer->cost,
             [alone, id = alone ? 0 : hired->id()] {
                 if (alone) BuildingCSHelper::CSBuyBuildingQueue();
                 else BuildingCSHelper::CSAwakenBuildingWorker(id);
             });
}

// The overlay slides out, and the world opens when it has gone.
void MainFaceModule::onBtnAttack()
{
    constexpr float kWaitDelay = 1.5f, kWaitTimeout = 1.55f;
    ModuleManager::Instance()->showWaitModule(0, nullptr, kWaitDelay, kWaitTimeout);
    WorldModel::Instance()->journey().forget();
    AudioManager::playConfirmBtn();
    // The overlay may be gone before the slide ends; the weak pointer then makes the callback do
    // nothing.
    slideOut([face = engine::WeakPtr<MainFaceModule>(this)] {
        if (face) face->enterWorld();
    });
}

void MainFaceModule::enterWorld()
{
    constexpr int kFromCity = 3, kToWorld = 4;
    const auto change = [face = engine::WeakPtr<MainFaceModule>(this)] {
        // Cleared even if the overlay is gone. The world opens only if the overlay still exists
        // and is visible, since the loading in between takes time.
        city().setIsFacein(false);
        if (!face || !face->isVisible()) return;
        ResponderManager::dispatch(Event::CityDeselectAsked);
        open(ModuleId::World);
    };
    // Removes the callback at the last frame, so that a later animation on the same timeline
    // doesn't set it off again.
    if (engine::Timeline* animations = timeline()) animations->setLastFrameCallback(nullptr);
    // With the switch off the change happens at once; otherwise, and by default, the loading
    // screen runs it.
    if (!ServerConfig::Instance()->getSwitchBool("city_2_world_loading", true)) return change();
    ModuleManager::Instance()->showDeepReleaseLoading(change, [] {}, kFromCity, kToWorld);
}

void MainFaceModule::showChargeModule(bool shown)
{
    // False does nothing here; it doesn't close the panel.
    if (shown) openChargePanel();
}

void MainFaceModule::onBtnSetting(ModuleType type)
{
    constexpr int32_t kFirstRanking = 3;
    // Only the shop is checked for its level here; a press too early gives a notice and opens
    // nothing.
    if (type == ModuleId::Shop && city().getHeadquartersLevel() < GameFunction::levelOf(GameFunction::Shop))
        return notify("shop_open_notice", GameFunction::levelOf(GameFunction::Shop));
    open(type);
    // The panel opens first and its data is asked for afterwards, beginning with ranking 3.
    if (type == ModuleId::Rank) RankCSHelper::CSRank(kFirstRanking);
}

void MainFaceModule::onBtnLiveness()
{
    if (!GameFunction::isOpen(GameFunction::DailyTasks))
        return notify("liveness_open_notice", GameFunction::levelOf(GameFunction::DailyTasks));
    open(ModuleId::Liveness);
    // Sent after the module is opened, so that it is there to hear it.
    ResponderManager::dispatch(Event::LivenessAsked);
}

void MainFaceModule::onBtnChat()
{
    // This is the mark on the overlay's own button; openWindow clears the one on the bar.
    root().visible("node_right_top.node_chat.icon_notice", false);
    ChatBar::openWindow();
}

// A member's way to the league's map is the scripts'.
void MainFaceModule::onBtnGuildWar()
{
    // An id of 0 or less means no league, and such a player gets the league panel. For a member
    // the news counts as seen, and the effects are updated to match.
    if (PlayerModel::Instance()->getHuman().unionid() <= 0) return void(open(ModuleId::Guild));
    m_leagueNewsSeen = true;
    updateEffectTips();
}

void MainFaceModule::onBtnDevelopment()
{
    engine::log("onBtnDevelopment");
    const BuildingData* agency = needBuilding(BuildingType::Research, "unlock_development_tips", "no_have_development_tips");
    if (!agency) return;
    City* shown = City::shown();
    // The unit is null when no city is shown or the city has no unit for the building. Selecting
    // and moving are then skipped, and the panel opens all the same.
    if (BuildingUnit* unit = shown ? shown->getBuildingUnitByID(agency->id) : nullptr) {
        // A second touch would let it go.
        if (city().getCurrentSelectBuilding() != unit) shown->touchUnit(unit);
        shown->moveToPos(unit->position());
    }
    open(ModuleId::Technology);
}

} // namespace varn
