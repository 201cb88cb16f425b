// What the overlay listens to, and what it counts down by itself.
#include "engine/layout/Timeline.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/BuildingInfoModule.h"
#include "game/city/mainface/ChatBar.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/MainCityModule.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/AchievementModel.h"
#include "game/model/GuideModel.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/RewardModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/UiEvents.h"

#include <activities.fwd.h>
#include <city.pb.h>
#include <league.fwd.h>

namespace varn {

namespace {

// The times read in these timers are in milliseconds, so this both divides them down to seconds
// and serves as the limit below which a countdown counts as run out.
constexpr int64_t kSecond = 1000;
// Compared with <=, so a remaining time of 1, 0 or less reads as an ended contract.
constexpr int64_t kContractOver = 1; // as the builder's record has it
constexpr const char* kChatMark = "node_right_top.node_chat.icon_notice";

// The scripts hear only what somebody lists.
constexpr int kForScripts[] = {
    Event::LivenessAsked,         Event::LivenessForScripts,  Event::HeroDrawAsked,   Event::MainGiftAsked, Event::MainFaceScriptNotice,
    Event::BattleBegunForScripts, Event::ScoutedCityEntered,  Event::ScoutedCityLeft, Event::MainFaceIn,    Event::ActivityPanelAsked,
    Event::ProductionShown,       Event::BuildingDataChanged, Event::MainChainNoticed};

// Dereferenced without a test, so the city model has to exist for as long as events or timers can
// reach this overlay.
MainCityModel& city() { return *MainCityModel::Instance(); }

// The argument is a set of bits, and Level is tested first: a change that carries both Level and
// Experience plays the level-up sound alone.
void playProgressCue(int32_t changed)
{
    if (changed & PlayerPart::Level) AudioManager::playLevelUp();
    else if (changed & PlayerPart::Experience) AudioManager::playGetExp();
}

// Three outcomes in a fixed order: without a league the player gets a notice; with something to
// help and help left for it, one request helps all; otherwise the help panel opens, where there
// may still be something to read.
void helpLeague()
{
    const GuildModel& league = *GuildModel::Instance();
    if (PlayerModel::Instance()->getHuman().unionid() <= 0) notify("league_not_have_ask");
    else if (league.hasHelpable() && league.getHelpRemainAmount() > 0) LeagueCSHelper::CSHelpSpeedUpAll();
    else ModuleManager::Instance()->showModule(ModuleId::LeagueHelp);
}

} // namespace

void MainFaceModule::listenToPlayer()
{
    // Listed without a handler, as this overlay does nothing with them itself.
    for (const int event : kForScripts) listen(event);
    listen(Event::PlayerRecordChanged, [this] {
        updateFaceView();
        updateEffectTips();
    });
    listen(Event::PlayerDataChanged, playProgressCue);
    listen(Event::BattleOrWorldLeft, &MainFaceModule::updateExperience);
    listen(Event::MailsChanged, &MainFaceModule::updateMailNewItem);
    listen(Event::MailsReceived, &MainFaceModule::updateMailNewItem);
    // The gift button depends on what the bag holds, so it is worked out again together with the
    // two marks.
    listen(Event::BagChanged, [this] {
        updateBagNewItem();
        updateExtraShopItem();
        updateMainGift();
    });
    listen(Event::AchievementsChanged,
           [this] { root().visible("node_left.node_btns.node_achieve.icon_notice", AchievementModel::Instance()->haveCanRecieve()); });
    listen(Event::DailyGiftOpen, &MainFaceModule::updateLivenessMark);
    listen(Event::GameMasterRole, [this](int32_t role) { root().visible("node_activity.btn_gm", role != 0); });
    // A negative kind together with a negative count clears the activity mark. League news resets
    // m_leagueNewsSeen before updateEffectTips() runs, because that method keeps the league mark
    // off while the flag is set.
    listen(Event::ModulePrompted, [this](int32_t kind, int32_t count) {
        if (kind < 0 && count < 0) column().visible("node_activity.icon_notice", false);
        if (kind == Prompt::League) m_leagueNewsSeen = false;
        updateEffectTips();
    });
    listen(Event::NothingToGuide, &MainFaceModule::updateLevelGuideUi);
    // MainChainNoticed is on the list for the scripts and MainChainFinished is not, so this
    // handler passes the news on, after the overlay's own buttons and tip have been brought up to
    // date.
    listen(Event::MainChainFinished, [this] {
        updateAddArmyBtnState();
        updateLevelGuideUi();
        ResponderManager::dispatch(Event::MainChainNoticed);
    });
    listen(Event::BattleViewClosed, [this] {
        updateAddArmyBtnState();
        MainCityModule::startGuide();
    });
    listen(Event::MainFaceShown, [] {
        ResponderManager::dispatch(Event::WorldCloseAsked);
        MainCityModule::startGuide();
    });
    // The flag is set before onBtnAttack() runs, so that whatever the button opens can already
    // find it.
    listen(Event::ReportButtonAsked, [this] {
        WorldModel::Instance()->setOpenFightReport(true);
        onBtnAttack();
    });
}

void MainFaceModule::listenToCity()
{
    listen(Event::CitySelectionChanged, &MainFaceModule::showSelection);
    listen(Event::BuildingCountdownChanged, &MainFaceModule::showSelection);
    listen(Event::ProductionCountdownShown, [this] {
        updateAddArmyBtnState();
        showSelection();
    });
    listen(Event::BuildingAdded, [this] {
        showSelection();
        updateExtraShopItem();
    });
    // The hidden flag is cleared before the tips are worked out, since updateLevelGuideUi() sets
    // it again when no tip is due. In the other order that answer would be lost.
    listen(Event::BuildingUnitRenewed, [this] {
        showSelection();
        GuideModel::Instance()->setLevelGuideHidden(false);
        updateLevelGuideUi();
        updateBagNewItem();
    });
    // Closes the build menu; with false, showBuildingModule() leaves the buttons of a selected
    // building alone.
    listen(Event::BuildingPlacingAsked, [this] { showBuildingModule(false); });
    listen(Event::BuildingChanged, [this] {
        city().updateResMaxValues();
        updateAddArmyBtnState();
        updateBagNewItem();
        updateMainGift();
    });
    listen(Event::BuildingRemoved, &MainFaceModule::updateExtraShopItem);
    listen(Event::DockChanged, &MainFaceModule::updateExtraShopItem);
    // The maxima come first because updateFaceView() redraws the resource counters.
    listen(Event::CityReceived, [this] {
        city().updateResMaxValues();
        updateFaceView();
    });
    // These three can change what the buttons of the selected building offer, but must not bring
    // them up when nothing is showing.
    listen(Event::ResearchCompleted, &MainFaceModule::refreshBuildingButtons);
    listen(Event::MilitaryTechChanged, &MainFaceModule::refreshBuildingButtons);
    listen(Event::PatrolSwitched, &MainFaceModule::refreshBuildingButtons);
    listen(Event::WorkerQueueTextChanged, [this] { root().plain("node_left_top.node_queue.txt", city().getWorkerQueueString()); });
    listen(Event::WorkersReceived, &MainFaceModule::updateQueueTxt);
    listen(Event::WorkerChanged, &MainFaceModule::updateQueueTxt);
    listen(Event::WorkerRemoved, &MainFaceModule::updateQueueTxt);
    listen(Event::AddArmyButtonChanged, &MainFaceModule::updateAddArmyBtnState);
    listen(Event::ActorsAdded, &MainFaceModule::updateAddArmyBtnState);
    listen(Event::ActorsRemoved, &MainFaceModule::updateAddArmyBtnState);
    listen(Event::ProductionTimeChanged, &MainFaceModule::updateAddArmyBtnState);
    listen(Event::ProductionEnded, &MainFaceModule::announceReadyTroops);
    listen(Event::FunctionUnitTapped, &MainFaceModule::onFunctionUnit);
    listen(Event::SeaShieldHidden, [this] { showShieldVisible(false); });
}

void MainFaceModule::listenToSocial()
{
    // The node is looked up at the time of the call. The lambda is copied into three listeners,
    // and each copy holds this overlay by its plain pointer.
    const auto markChat = [this] { ChatBar::markNews(root().node(kChatMark)); };
    // A message that arrives while the chat is open leaves no mark, as the player is already
    // looking at it. Help and presents mark the button either way.
    listen(Event::ChatReceived, [markChat] {
        if (!ModuleManager::Instance()->isModuleShow(ModuleId::Chat)) markChat();
    });
    listen(Event::LeagueHelpChanged, markChat);
    listen(Event::PresentsChanged, markChat);
    listen(Event::LeagueMessagesChanged, [this] {
        m_leagueNewsSeen = false;
        updateEffectTips();
    });
}

// A building that is still being placed has buttons of its own.
void MainFaceModule::showSelection()
{
    // No selection gives null, which takes the buttons down just as a building still being placed
    // does.
    const BuildingUnit* unit = city().getCurrentSelectBuilding();
    showBuildingInfoModule(unit && !unit->isNew());
}

void MainFaceModule::refreshBuildingButtons()
{
    // Calling show() again redraws the buttons in place; the test keeps a finished research from
    // opening them unasked.
    if (m_buildingButtons && m_buildingButtons->isShowing()) m_buildingButtons->show();
}

void MainFaceModule::announceReadyTroops()
{
    // The ready flag makes the sound play once for a batch: it is cleared just before playing.
    // While the player scouts or visits, the method returns without clearing it, so the sound is
    // still due at the next ProductionEnded. Nothing is announced while troops can be added or
    // their production sped up.
    const ModuleType current = ModuleManager::Instance()->getCurrentModule();
    if (city().canAddArmy() || city().canSpeedUpAddArmy() || !city().isUnitsReady()) return;
    if (current == ModuleId::ScoutUi || current == ModuleId::VisitUi) return;
    city().setUnitsReady(false);
    AudioManager::playActorComplete();
}

void MainFaceModule::updateLivenessMark()
{
    // While the tutorial hides any part, isFaceShown() is false and the mark stays off even with a
    // reward waiting.
    root().visible("node_left.node_btns.node_liveness.icon_notice",
                   GuideModel::Instance()->isFaceShown() && RewardModel::Instance()->isLivenessRewardWaiting());
}

void MainFaceModule::onFunctionUnit(int64_t sn)
{
    switch (sn) {
    // These stand on the map, where nothing rests as a button does.
    case FunctionUnitSn::LeagueHelp:
        // A second tap while the first request is still under way is dropped; otherwise quick taps
        // would send it again.
        if (!isUnderWay(MsgId::CSHelpSpeedUp)) helpLeague();
        break;
    case FunctionUnitSn::OnlineGift:
        if (!isUnderWay(MsgId::CSReceiveReward)) onBtnTimeGift();
        break;
    case FunctionUnitSn::Liveness: onBtnLiveness(); break;
    case FunctionUnitSn::SeaShip: sail(); break;
    default: break;
    }
}

void MainFaceModule::sail()
{
    // Without a ferry nothing moves, so the overlay is not slid away for a trip that cannot start;
    // the cast gives null both for a missing unit and for one of another class. With the dock
    // missing or under construction, the shield and the slide are left out, but the ferry is still
    // told of the tap.
    const BuildingData* dock = city().getBuildingDataByType(BuildingType::Dock);
    auto* ferry = dynamic_cast<FunctionUnit*>(city().getFunctionUnitByStrID(std::to_string(FunctionUnitSn::SeaShip)));
    if (!ferry) return;
    if (dock && dock->status != BuildingStatus::UnderConstruction) {
        showShieldVisible(true);
        slideOut(nullptr);
    }
    ferry->onBtnShip(); // or it says what it waits for
}

// ---- Timers

void MainFaceModule::process(float)
{
    // The builder, gift, war and price displays are redrawn when m_passed reports that time has
    // gone by, while the time gift is refreshed on each call. The builder's line needs this only
    // with a hired builder, as its other texts do not count down.
    if (m_passed.take() > 0) {
        if (city().getBuildingWorkerBuy()) showBuilderState();
        tickPaymentGift();
        tickLeagueWar();
        if (isVisible()) ArmyButtons::showPrice(root().part("node_right_down"));
    }
    updateTimeGift();
}

void MainFaceModule::updateQueueTxt()
{
    root().plain("node_left_top.node_queue.txt_0", city().getWorkerQueueString());
    showBuilderState();
}

void MainFaceModule::showBuilderState()
{
    const PanelPart queue = root().part("node_left_top.node_queue");
    const msg::DBuildingWorker* hired = city().getBuildingWorkerBuy();
    // The order decides what is shown: an ended contract wins over a free worker, and a free
    // worker over the time left. With no one free, 3725000 ms left becomes 3725 seconds for the
    // formatter, and 999 ms becomes 0, since the division drops the rest.
    if (hired && hired->leftlifetime() <= kContractOver) queue.text("txt_time", "worker_queue_dis");
    else if (city().GetCanBuildingWorker() > 0) queue.text("txt_time", "worker_free");
    else if (hired) queue.plain("txt_time", TimeUtil::GetFormatStrOfSecondsChar(saturated(hired->leftlifetime() / kSecond)));
    else queue.text("txt_time", "worker_busy");
}

void MainFaceModule::tickPaymentGift()
{
    // The first gift's time is read with front(), so the list of times must have an entry whenever
    // there is a gift. At a second or less the last text stays as it is.
    if (city().getPaymentGifts().empty()) return;
    const RunningTime& time = city().getPaymentGiftTimes().front();
    if (time.told() > kSecond) root().plain("btn_payment_gift.txt_time", clockTime(time.shown()));
}

void MainFaceModule::tickLeagueWar()
{
    const int64_t left = GuildWarModel::Instance()->getStateLeftTime();
    const PanelPart league = root().part("node_right_down.node_guild_map");
    // At exactly 1000 ms the time and the light are already hidden; at 1001 they still show. The
    // text is written just while it can be seen.
    league.visible("node_time", left > kSecond);
    league.visible("img_light", left > kSecond);
    if (left > kSecond) league.plain("node_time.txt_time", clockTime(left));
}

} // namespace varn
