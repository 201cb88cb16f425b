/*
 * Builds the overlay of the city view and keeps it in step with the models. The panel's
 * constructor sets labels, buttons and listeners, init() adds the child modules and the covers,
 * and show() starts the timers, redraws the parts and plays the entry animation. After that, the
 * update methods read the models afresh and set texts, counters and marks. The animations share
 * one timeline, with m_slidOut and m_madeRoomForButtons recording where it left the overlay.
 * onLeft() stops the timers and removes what hangs outside this node.
 */
#include "game/city/mainface/MainFaceModule.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/BuildingInfoModule.h"
#include "game/city/mainface/BuildingModule.h"
#include "game/city/mainface/ChatBar.h"
#include "game/city/mainface/PlayerBlock.h"
#include "game/city/mainface/MainPowerTipsModule.h"
#include "game/city/mainface/PowerBarModule.h"
#include "game/city/mainface/RollingNotice.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfLevelExp.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/config/GameConfig.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/platform/DeviceTools.h"
#include "game/model/AchievementModel.h"
#include "game/model/ChatModel.h"
#include "game/model/GameFunction.h"
#include "game/model/GuildModel.h"
#include "game/model/ItemModel.h"
#include "game/model/MailModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/ShopModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/GiftCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/net/requests/MailCSHelper.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char* CSDMainFaceTop = "csd/mainface/mainview.csb";
constexpr const char* kPlayer = "node_left_top.node_player";
constexpr const char* kPowerGauge = "node_left_down.node_main_power";

// The fields are filled and unpacked by position, so their order must match both the table and the
// loop that sets the labels.
struct Label {
    const char* path;
    const char* key;
};
// clang-format off
constexpr Label kLabels[] = {
    {"node_right_down.node_guild_map.txt_1",                         "currency_15"},
    {"node_left_down.node_development.txt_1",                        "currency_16"},
    {"node_left_down.node_sparRefining.txt_1",                       "currency_17"},
    {"node_right_top.node_cooperation.txt_1",                        "currency_18"},
    {"node_left.node_btns.node_achieve.txt_1",                       "currency_19"},
    {"node_left.node_btns.node_liveness.txt_1",                      "currency_20"},
    {"node_left.node_btns.node_mail.txt_1",                          "currency_21"},
    {"node_left.node_btns.node_bag.txt_1",                           "currency_22"},
    {"node_left.node_btns.node_rank.txt_1",                          "currency_23"},
    {"node_right_top.node_chat.txt_1",                               "currency_24"},
    {"node_right_down.node_arena.txt_1",                             "currency_25"},
    {"node_left.node_btns.node_check.txt_1",                         "currency_29"},
    {"node_right_top.node_activity.btn_activity.txt",                "activity"},
    {"node_right_top.node_res.node_main_res_item_diamond.btn_1.txt", "charge"},
    {"node_right_down.btn_skill_enhance.lab",                        "strengthen"},
};
// clang-format on

constexpr const char* kHiddenAtFirst[] = {"node_right_down.node_gm", "node_left_down.node_guide",
                                          "node_right_down.node_guild_map.icon_notice", "node_left_top.node_time_gift.node_effect"};

const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }
int32_t headquartersLevel() { return MainCityModel::Instance()->getHeadquartersLevel(); }

// False for no stack, for an item without a configuration row and while the headquarters level is
// 0. An item with needLevel 5 is refused at level 4 and accepted at 5.
bool mayUse(const msg::DItem* stack)
{
    const auto* row = stack ? rowOf<ConfItem>(stack->sn()) : nullptr;
    return row && headquartersLevel() > 0 && row->needLevel <= headquartersLevel();
}

// On failure logs and returns null, leaving the caller to decide whether it can go on. The child
// is hidden before it is attached, so it does not appear until it is asked for.
template <class Child>
Child* addHidden(engine::Node& parent, const char* name)
{
    Child* child = engine::make<Child>();
    if (!child) {
        engine::log("[MainFaceModule] create %s node of failed!!!", name);
        return nullptr;
    }
    child->setName(name);
    child->setVisible(false);
    parent.addChild(child);
    return child;
}

} // namespace

MODULE(MainFaceModule, ModuleId::MainFace)
PANEL(MainFaceModule, CSDMainFaceTop)
{
    ViewSizeManager::DoLayout(root.node());
    DisplayUtil::PauseNodeAnimation(root.node(kPlayer), 0);
    if (engine::Node* middle = root.node("node_mid_down")) middle->setPositionX(ViewSizeManager::Instance()->halfDesignWidth);
    // A first state only: the GameMasterRole event sets this button again by the player's role.
    root.visible("node_activity.btn_gm", GameConfig::Instance()->getDebug());
    for (const char* path : kHiddenAtFirst) root.visible(path, false);
    for (const auto& [path, key] : kLabels) root.text(path, key);
    bindButtons();
    initActivityView();
    listenToPlayer();
    listenToCity();
    listenToSocial();
    listenToActivities();
}

bool MainFaceModule::init()
{
    // The base comes first, as the children are fitted to nodes of the loaded layout. If either
    // step fails, the overlay is not put on its layer and nothing is requested.
    if (!PanelModule::init() || !addHostedChildren()) return false;
    DisplayUtil::AddChild(LayerManager::FaceLayer(), this);
    MainCityModel::Instance()->updateResMaxValues();
    // Has to follow addHostedChildren(), which creates the cover that this sets.
    setBlackNodeVisible(Tutorial::coversCity());
    ModuleManager::Instance()->showModule(ModuleId::ChatDialog);
    ChatModel::Instance()->ReqMsgs(); // what was said while the player was away
    return true;
}

// Fails only for the two building modules; the power bar and the rolling notice may be missing,
// and their users test for that. The second module is not tried once the first has failed.
bool MainFaceModule::addHostedChildren()
{
    constexpr float kNoticeFromTop = 150;
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    m_buildMenu = addHidden<BuildingModule>(*this, "BuildingModule");
    m_buildingButtons = m_buildMenu ? addHidden<BuildingInfoModule>(*this, "BuildingInfoModule") : nullptr;
    if (!m_buildingButtons) return false;
    m_buildingButtons->setPositionX(view.halfDesignWidth);

    if (engine::Node* gauge = root().node(kPowerGauge)) {
        m_powerBar = PowerBarModule::create(gauge);
        addChild(m_powerBar);
    }
    m_blackCover = engine::ColorLayer::create(engine::Color4B(0, 0, 0, 255), view.getDesignSize());
    addChild(m_blackCover);
    // Hangs in the top layer and not under this overlay, at half the design width and 150 below
    // the top edge.
    if (RollingNotice* notice = RollingNotice::create()) {
        notice->setPosition(view.halfDesignWidth, view.designHeight - kNoticeFromTop);
        notice->setName("RollingLight");
        DisplayUtil::AddChild(LayerManager::TopLayer(), notice);
        m_rollingNotice = notice;
    }
    return true;
}

// The notice has another parent, so destroying the overlay would not take it along.
MainFaceModule::~MainFaceModule()
{
    if (m_rollingNotice) m_rollingNotice->removeFromParent();
}

// Not left to the destructor: the overlay of the next login may be shown before this one is gone.
void MainFaceModule::onLeft()
{
    ProcessManager::remove(this);
    if (m_rollingNotice) m_rollingNotice->removeFromParent();
    // The model may already be gone by the time the overlay leaves, hence the test.
    if (MainCityModel::Instance()) MainCityModel::Instance()->setIsFacein(false);
}

void MainFaceModule::show()
{
    MainCityModel& city = *MainCityModel::Instance();
    ProcessManager::add(this);
    joinBus();
    // The tutorial's hold outlasts leaving and showing, so the flag is derived from the stored
    // list. It comes before updateFaceView(), which reads it for the daily tasks.
    GuideModel::Instance()->setFaceShown(m_hiddenParts.empty());
    m_slidOut = m_leagueNewsSeen = false;
    city.updateResMaxValues();
    updateFaceView();
    updateMailNewItem();
    // The flag is set once the tips have run out, and coming back to the city does not offer them
    // again.
    if (!GuideModel::Instance()->isLevelGuideHidden()) updateLevelGuideUi();
    updateEffectTips();
    // The sound tells that the army can neither be added to nor sped up; it is left out when the
    // player comes back from the world view.
    if (!city.canAddArmy() && !city.canSpeedUpAddArmy() && ModuleManager::Instance()->getPreModule() != ModuleId::WorldUi)
        AudioManager::playActorComplete();

    // The callback is set before the animation starts and clears itself first, so that later runs
    // of the same timeline do not report the arrival again. Clearing may destroy the lambda, so
    // nothing captured may be used after that line.
    if (engine::Timeline* animations = timeline()) {
        animations->setLastFrameCallback([animations] {
            animations->setLastFrameCallback(nullptr);
            MainCityModel::Instance()->setIsFacein(true);
            ResponderManager::dispatch(Event::MainFaceIn);
        });
        // With a building's buttons up, it comes back as it stands beside them.
        playAnimation(m_madeRoomForButtons ? "building_out" : "in");
    }
    setBlackNodeVisible(Tutorial::coversCity());
    ChatBar::markNews();
    showShieldVisible(false);
    requestOnShow();
    ResponderManager::dispatch(Event::FerryReset);
}

void MainFaceModule::requestOnShow()
{
    constexpr int32_t kOnlineGift = 3;
    CommonCSHelper::CSServerTime();
    PaymentCSHelper::CSMonthCardPanel(SDKBridge::getAppId(), SDKBridge::getPlatfromId(), "localeId");
    GiftCSHelper::CSActivityInfo(kOnlineGift);
    // League events are asked for on the first entry into the game, and just for a player who has
    // a league.
    if (MainCityModel::Instance()->getIsFirstInGame() && human().unionid() > 0) LeagueCSHelper::CSGetLeagueEvent();
}

// Null while there is no layout or nothing attached to it, so callers test the result.
engine::Timeline* MainFaceModule::timeline() const { return m_pCSBNode ? engine::LayoutLoader::runningTimeline(m_pCSBNode) : nullptr; }

void MainFaceModule::slideOut(std::function<void()> done)
{
    // The flag stays set until the next show() and keeps leavesRoomForChat() false meanwhile. The
    // new callback replaces the one before, so a null one also drops an arrival report that has
    // not fired yet. Without a timeline, done is not called.
    m_slidOut = true;
    if (engine::Timeline* animations = timeline()) animations->setLastFrameCallback(std::move(done));
    playAnimation("out");
}

void MainFaceModule::playAnimation(const char* name)
{
    if (engine::Timeline* animations = timeline()) animations->play(name, false);
}

// ---- What it shows of the models

void MainFaceModule::updateFaceView()
{
    constexpr int32_t kMallLevel = 5, kCrystalToRefine = 27;
    // Events can arrive before the player's record does; until then the overlay stays as it was.
    if (!PlayerModel::Instance()->isHumanDataReady()) return;
    const PanelPart left = root().part("node_left.node_btns");
    left.visible("node_achieve.icon_notice", AchievementModel::Instance()->haveCanRecieve());
    // Level and tutorial must both allow it: at headquarters level 4 the mall is hidden, at 5 it
    // shows unless the tutorial is holding it back.
    left.visible("node_shopmall", headquartersLevel() >= kMallLevel && !isHidden(FacePart::Mall));
    left.visible("node_liveness", GameFunction::isOpen(GameFunction::DailyTasks) && GuideModel::Instance()->isFaceShown());
    updateLivenessMark();
    root().visible("node_left_down.node_sparRefining.icon_notice", human().crystal() >= constantOf(kCrystalToRefine));

    updatePlayer();
    updateCounters();
    updatePowerGauge();
    updateQueueTxt();
    updateAddArmyBtnState();
    updateBagNewItem();
    updatePaymentGift();
    updateExtraShopItem();
}

void MainFaceModule::updatePlayer()
{
    PlayerBlock::show(root().part(kPlayer), "SVIP%d");
    // Behind another view the gain is left unspent, so that setVisible(true) can still play it.
    if (isVisible()) updateExperience();
}

// What was gained behind another view rolls when that has closed.
void MainFaceModule::setVisible(bool visible)
{
    PanelModule::setVisible(visible);
    if (visible) updateExperience();
}

void MainFaceModule::updateExperience()
{
    constexpr float kSeconds = 0.2f;
    const PanelPart player = root().part(kPlayer);
    // Set back to 0 before the animation, so one gain is played once however often this is called.
    if (PlayerModel::Instance()->getExpGain() != 0) {
        PlayerModel::Instance()->setExpGain(0);
        DisplayUtil::PlayNodeAnimation(player.node(), false);
    }
    const auto* level = rowOf<ConfLevelExp>(human().level());
    // A level without a configuration row has no goal to measure against, so the text and the bar
    // keep their last state.
    if (!level) return;
    m_experience.SetRunTextString(player.node(), "txt_exp", human().expcur());
    DisplayUtil::SetLoadingBarValueAnim(player.node(), "bar_1", percentOf(human().expcur(), level->exp), kSeconds);
}

std::string MainFaceModule::counterOf(int32_t currency)
{
    // Power has a gauge of its own instead of a row among the resources. An empty path means no
    // counter, and callers test for it before looking up a node.
    const char* row = currency == CurrencyType::Power ? nullptr : ResourceBar::rowOf(currency);
    return row ? std::string("node_right_top.node_res.") + row : "";
}

void MainFaceModule::updateCounters()
{
    const PanelPart rows = root().part("node_right_top.node_res");
    m_resources.show(rows);
    // Diamonds are written apart from the rows that m_resources handles.
    rows.plain("txt_3", std::to_string(human().diamond()));
}

void MainFaceModule::updatePowerGauge()
{
    const PanelPart gauge = root().part(kPowerGauge);
    PowerGauge::show(gauge, gauge.node("node_main_power_bar"));
    // Missing when the layout had no gauge to build it on.
    if (m_powerBar) m_powerBar->setPower(human().load(), human().loadmax());
}

// One of the three buttons, or none.
void MainFaceModule::updateAddArmyBtnState()
{
    const PanelPart corner = root().part("node_right_down");
    // ArmyButtons::show() both sets its buttons and answers whether one is up, so it has to stay
    // the first operand: behind the other test it would be skipped whenever that one is false, and
    // the army buttons would go stale.
    corner.visible("btn_skill_enhance", !ArmyButtons::show(corner) && GameFunction::isOpen(GameFunction::SkillPowerUp));
}

void MainFaceModule::updateBagNewItem()
{
    constexpr int32_t kTabs = 4;
    const ItemModel& bag = *ItemModel::Instance();
    // One mark for two reasons: an item from this list that the headquarters level allows, or
    // something new in one of the tabs 1 to 4.
    bool marked = std::ranges::any_of(bag.getHeartencItems(), mayUse);
    for (int32_t tab = 1; tab <= kTabs; ++tab) marked |= bag.getNewItemNumByType(tab) > 0;
    root().visible("node_left.node_btns.node_bag.icon_notice", marked);
}

void MainFaceModule::updateMailNewItem()
{
    constexpr int32_t kKinds = 3, kNoOtherKind = -1;
    const MailModel& mails = *MailModel::Instance();
    // Nothing can be counted before the list is there, so it is asked for and the mark left alone;
    // MailsReceived leads back here.
    if (!mails.isLoaded()) return MailCSHelper::CSOpenMailList();
    bool unread = false;
    for (int32_t kind = 1; kind <= kKinds; ++kind) unread |= mails.getUnreadCountsByType(kind, kNoOtherKind) > 0;
    root().visible("node_left.node_btns.node_mail.icon_notice", unread);
}

void MainFaceModule::updateExtraShopItem()
{
    constexpr int32_t kAllPages = 0;
    showCount(root().part("node_left_down.btn_shop.icon_notice"), ShopModel::Instance()->getShopItemsBuy(kAllPages));
}

// What the server has not said anything of is the scripts'.
void MainFaceModule::updateEffectTips()
{
    const PlayerModel::TipsMoudle* prompts = PlayerModel::Instance()->getGameDatas(ModuleId::MainFace);
    std::map<int32_t, int32_t> counts = prompts ? prompts->m_mapDatas : std::map<int32_t, int32_t>();
    // try_emplace() keeps a count that is already there. Once the server has sent its counts, a
    // missing cooperation entry therefore means 0 and hides the button; before that, no entry is
    // made and the button is not touched.
    if (prompts) counts.try_emplace(Prompt::Cooperation, 0);
    counts.try_emplace(Prompt::League, 0); // the league's own news count too
    const PanelPart face = root();
    for (const auto& [prompt, count] : counts) {
        switch (prompt) {
        case Prompt::Arena:
        case Prompt::EliteArena: face.visible("node_right_down.node_arena.icon_notice", count > 0); break;
        case Prompt::League: {
            // Either source is enough for news, but neither brings the mark back once the player
            // has seen it, until a league event resets the flag.
            const bool news = !m_leagueNewsSeen && (count > 0 || GuildModel::Instance()->hasNotice());
            if (m_leagueMark.becomes(news)) face.visible("node_right_down.node_guild_map.icon_notice", news);
            break;
        }
        case Prompt::Attack: showCount(face.part("node_right_down.btn_attack.text_notice"), count, "txt_1"); break;
        case Prompt::Cooperation:
            // The button needs both a count and the tutorial's leave, while the mark on it follows
            // the count alone.
            face.visible("node_right_top.node_cooperation", count > 0 && !isHidden(FacePart::Cooperation));
            face.visible("node_right_top.node_cooperation.icon_notice", count > 0);
            break;
        default: break;
        }
    }
}

void MainFaceModule::updateMainGift()
{
    // The search ends at the lowest number the player holds, and that item alone decides: with
    // 29012 and 29030 in the bag, it is 29012. With none of them the pointer stays null, which
    // mayUse() refuses, and the button is hidden.
    constexpr int32_t kFirstGift = 29010, kLastGift = 29049;
    const msg::DItem* gift = nullptr;
    for (int32_t sn = kFirstGift; sn <= kLastGift && !gift; ++sn) gift = ItemModel::Instance()->getItemBySnId(sn);
    root().visible("node_right_down.btn_maingift", mayUse(gift));
}

// ---- Its children

BuildingModule* MainFaceModule::getBuildingModule() const { return m_buildMenu; }
BaseUIModule* MainFaceModule::getBuildingInfoModule() const { return m_buildingButtons; }

void MainFaceModule::showBuildingModule(bool open)
{
    // Opening the menu first takes the building's buttons down, so the two do not stand there
    // together. Closing it leaves them as they are.
    if (open) showBuildingInfoModule(false);
    if (!m_buildMenu) return;
    m_buildMenu->setVisible(open);
    if (open) m_buildMenu->show();
}

void MainFaceModule::showBuildingInfoModule(bool visible)
{
    if (!m_buildingButtons) return;
    if (visible) m_buildingButtons->show();
    else m_buildingButtons->remove();
    // What counts is whether the buttons are up after the call, not what was asked for. The
    // animation plays on a change alone: selecting a second building while they are up does not
    // play building_out again.
    const bool up = m_buildingButtons && m_buildingButtons->isShowing();
    if (std::exchange(m_madeRoomForButtons, up) != up) playAnimation(up ? "building_out" : "building_in");
}

bool MainFaceModule::leavesRoomForChat() const
{
    // The buttons are asked through isShowing(), the same test that decides on their animation,
    // and a module that was not created counts as closed. A building being placed takes the room
    // as well.
    const bool menuOpen = m_buildMenu && m_buildMenu->isVisible(), buttonsUp = m_buildingButtons && m_buildingButtons->isShowing();
    return !menuOpen && !buttonsUp && !m_slidOut && !isHidden(FacePart::Chat) && !MainCityModel::Instance()->getPlacingUnit();
}

void MainFaceModule::showPowerTipsModule()
{
    TouchPopup::open<MainPowerTipsModule>(*this, worldPositionOf("node_left_down.node_main_power.btn_power_0"));
}

} // namespace varn
