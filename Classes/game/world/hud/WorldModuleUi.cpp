/*
 * Runs the life of the world overlay and copies the state of the models into its nodes. The panel
 * block lays out, labels and binds the nodes, init() adds the menus and sets the first marks, and
 * show() joins the bus and repaints. After that, events call the update method for the part
 * concerned; the army lists are refreshed by dispatching events in turn. While m_following is off,
 * changes of troops and of the player's record are largely passed over. The tutorial hides parts
 * by number, and each of its steps first undoes the one before.
 */
#include "game/world/hud/WorldModuleUi.h"

#include "game/city/CityEvents.h"
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/ChatBar.h"
#include "game/city/mainface/PlayerBlock.h"
#include "game/config/ConfLevelExp.h"
#include "game/config/ServerConfig.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/GameFunction.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/ui/UiEvents.h"
#include "game/world/WorldEvents.h"
#include "game/world/menus/WorldResCityMenuUi.h"
#include "game/world/reports/WorldReportUi.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char* CSDWorldModuleUi = "csd/world/world_view.csb";
constexpr const char* kChatMark = "right_top.node_chat.icon_notice";
constexpr const char* kBoxMark = "right_top.btn_worldbox.icon_notice";

// clang-format off
constexpr std::pair<const char*, const char*> kLabels[] = {
    {"right_top.node_chat.txt_1",                               "currency_24"},
    {"right_down.node_cooperation.txt_1",                       "currency_18"},
    {"right_top.btn_worldbox.txt_1",                            "currency_26"},
    {"right_top.node_res.node_main_res_item_diamond.btn_1.txt", "charge"},
    {"right_down.btn_home.txt_1",                               "back_home"},
    {"left_top.node_active_box.btn_get.txt",                    "receive_award"},
    {"node_mission.txt",                                        "elite_troops"},
    {"right_top.node_world_refresh.node_time.lab_1",            "encountered_invasion"},
    {"right_top.node_world_refresh.node_time.btn_fresh.lab",    "refresh"},
    {"right_top.node_world_refresh.node_time.lab_box.txt1",     "encounter_enemy_countdown"},
    {"right_top.node_world_refresh.node_time.lab_box.txt2",     "match_new_enemy"},
    {"right_top.node_world_refresh.node_full.lab_2",            "no_freeholds"},
    {"right_top.node_world_refresh.node_full.lab_box.txt1",     "encounter_enemy_countdown"},
    {"right_top.node_world_refresh.node_full.lab_box.txt2",     "no_freeholds"},
    {"right_top.node_world_refresh.node_over.lab_box.txt1",     "replenishment_chest_progress"},
    {"right_top.node_world_refresh.node_over.lab_box.txt2",     "match_new_enemy"},
};
// clang-format on

// The tutorial's numbers for the parts that it hides.
namespace Part {
// These must match the numbers passed to setWorldNodeVisible(). One number may stand for several
// nodes: Queue also hides the drop, and Army hides both army buttons.
enum : int32_t { Home = 16, Queue = 36, Army = 37, ChatBar = 70, Mission = 79, Drop = 95 };
} // namespace Part
constexpr const char* kHome = "right_down.btn_home";
constexpr const char* kQueue = "left_top.node_queue";
constexpr const char* kDrop = "left_top.node_active_drop";
constexpr const char* kArmyButtons[] = {"right_down.btn_addarmy", "right_down.btn_addarmy_speed"};

// Whoever makes the node visible again by itself, it stays unseen.
void fade(const PanelPart& root, const char* path, uint8_t opacity)
{
    if (engine::Node* node = root.node(path)) node->setOpacity(opacity);
}

} // namespace

MODULE(WorldModuleUi, ModuleId::WorldUi)
PANEL(WorldModuleUi, CSDWorldModuleUi)
{
    ViewSizeManager::DoLayout(root.node());
    for (const char* part : {"left_top.node_player", "right_top.node_res"}) DisplayUtil::PauseNodeAnimation(root.node(part), 0);
    // Several are parts that the scripts would run; a content without them needs no words for them either.
    for (const auto& [path, key] : kLabels)
        if (root.optional(path)) root.text(path, key);
    bindButtons();
    listenToPlayer();
    listenToSocial();
    listenToMap();
}

bool WorldModuleUi::init()
{
    // The base comes first, and if it fails the menus are not tried. The marks below are set only
    // when both have succeeded.
    if (!PanelModule::init() || !addMenus()) return false;
    ChatBar::markNews(root().node(kChatMark));
    updateCooperation();
    updateArmyList();
    return true;
}

WorldModuleUi::~WorldModuleUi()
{
    // This menu sits on the top layer and not under the overlay, so it would stay on screen if it
    // were not removed by hand. remove() does the same.
    if (m_resourceMenu) m_resourceMenu->removeFromParent();
}

void WorldModuleUi::show()
{
    joinBus();
    m_resources = {}; // what nobody saw change does not roll
    updateView();
    // updateView() does not cover the army list, so it is asked for here.
    if (m_following) updateArmyList();
    if (!WorldModel::Instance()->isOpenFightReport()) return;
    // The wish to open the reports counts once. It is cleared before the list opens, so the next
    // show() does not open it again.
    WorldModel::Instance()->setOpenFightReport(false);
    onBtnLog();
}

void WorldModuleUi::remove()
{
    if (m_resourceMenu) m_resourceMenu->removeFromParent();
    removeFromParent();
}

// ---- Events

void WorldModuleUi::listenToPlayer()
{
    listen(Event::WorldCloseAsked, [this] {
        setVisible(false);
        if (m_reportList) m_reportList->setVisible(false); // a replay comes back to it
    });
    listen(Event::PlayerRecordChanged, [this] {
        updateCooperation();
        // The league button is kept up to date in any case; the rest waits while the overlay does
        // not follow the player.
        if (m_following) updateView();
    });
    // An event without a yard becomes id 0, which onTroopsChanged() takes as a refresh of the
    // whole list.
    listen(Event::ProductionCountdownShown, [this](const BuildingData* yard) { onTroopsChanged(yard ? yard->id : 0); });
    listen(Event::ActorsAdded, [this](int64_t yard, const std::vector<int32_t>*, int32_t) { onTroopsChanged(yard); });
    listen(Event::ActorsRemoved, [this] { updateArmyList(); });
    listen(Event::SCCancelBuildActor, [this] { updateArmyList(); });
    listen(Event::SkinWorn, [this] { updateArmyList(); });
    listen(Event::SkinsChangedTogether, [this] { updateArmyList(); });
    listen(Event::AddArmyButtonChanged, [this] { updateAddArmyBtnState(); });
    listen(Event::BattleViewClosed, [this] {
        updateAddArmyBtnState();
        updateArmyList();
    });
    listen(Event::CollectQueueChanged, &WorldModuleUi::updateCollectQueueInfo);
    listen(Event::BoxStoreFilled, [this] { root().visible(kBoxMark, true); });
    // Here the store is counted, so the mark can also go out, whereas a filled store just lights
    // it.
    listen(Event::WorldBoxesChanged, [this] { root().visible(kBoxMark, WorldBoxModel::Instance()->getStoreNum()); });
    // Counts again instead of setting the mark, so one handler serves both new and read reports.
    // updateView() reaches it through ReportMarkAsked, which is why show() joins the bus before it
    // repaints.
    const auto markReports = [this] {
        root().visible("left.btn_report.icon_notice", WorldModel::Instance()->hasNoReadPlayerBattleReports());
    };
    listen(Event::ReportMarkAsked, markReports);
    listen(Event::BattleReportsChanged, markReports);
    listen(Event::WorldArmyListChanged);
    listen(Event::WorldArmyListOfBuilding);
}

void WorldModuleUi::listenToSocial()
{
    const auto markChat = [this] { ChatBar::markNews(root().node(kChatMark)); };
    listen(Event::ChatReceived, [markChat] {
        // With the chat window open the player sees the message anyway, so no mark is set.
        // Presents and league help below mark the button even then.
        if (!ModuleManager::Instance()->isModuleShow(ModuleId::Chat)) markChat();
    });
    listen(Event::PresentsChanged, markChat);
    listen(Event::LeagueHelpChanged, markChat);
    listen(Event::ModulePrompted, [this] { updateCooperation(); });
}

void WorldModuleUi::onTroopsChanged(int64_t buildingId)
{
    // Nothing is caught up later from here; show() repaints the view, and the army list too if the
    // overlay follows again by then.
    if (!m_following) return;
    updateAddArmyBtnState();
    if (buildingId > 0) updateArmyListByBuildingID(buildingId);
    else updateArmyList();
}

// ---- What it shows of the models

void WorldModuleUi::updateView()
{
    // Before the player's data has come there is nothing true to show. A later PlayerRecordChanged
    // or show() calls this again.
    if (!PlayerModel::Instance()->isHumanDataReady()) return;
    root().visible("right_top.btn_worldbox", true);
    root().visible(kBoxMark, WorldBoxModel::Instance()->getStoreNum());
    ResponderManager::dispatch(Event::ReportMarkAsked);
    m_resources.show(root().part("right_top.node_res"));
    updateAddArmyBtnState();
    updatePlayerView();
    updateCollectQueueInfo();
}

void WorldModuleUi::updatePlayerView()
{
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    const PanelPart player = root().part("left_top.node_player");
    PlayerBlock::show(player, "VIP%d");
    // A level without a config row leaves the experience text and bar as they were, since the row
    // supplies the full length of the bar.
    if (const auto* level = rowOf<ConfLevelExp>(human.level())) {
        player.plain("txt_exp", std::to_string(human.expcur()));
        player.bar("bar_1", human.expcur(), level->exp);
    }
    // The ring round the power is left out where the server switch is on. An unset switch reads as
    // false, so the ring is the default.
    const bool hasRing = !ServerConfig::Instance()->getSwitchBool("start_to_world", false);
    PowerGauge::show(root().part("right_top.node_main_power"), hasRing ? root().node("right_top.node_main_power_bar") : nullptr);
}

void WorldModuleUi::updateAddArmyBtnState()
{
    const PanelPart corner = root().part("right_down");
    const bool armyNeedsWork = ArmyButtons::show(corner);
    // There are three outcomes: if the army needs work, the enhance button is hidden; if not and
    // the function is open, it is shown; if not and the function is closed, the node is left as it
    // is.
    if (armyNeedsWork || GameFunction::isOpen(GameFunction::SkillPowerUp)) corner.visible("btn_skill_enhance", !armyNeedsWork);
}

void WorldModuleUi::updateCollectQueueInfo()
{
    constexpr const char* kCount = "left_top.node_queue.txt_1";
    const WorldModel& world = *WorldModel::Instance();
    if (world.getQueueTotalCount() > 0) root().format(kCount, "num_cur_max_t", world.getQueueCount(), world.getQueueTotalCount());
    else root().plain(kCount, ""); // nobody has told yet
}

// The count of those who wait for help is kept under the city's overlay.
void WorldModuleUi::updateCooperation()
{
    constexpr int32_t kCallsForHelp = 9;
    const PlayerModel::TipsMoudle* prompts = PlayerModel::Instance()->getGameDatas(ModuleId::MainFace);
    if (!prompts) return;
    // find() adds no entry for a missing key. No league, no entry and a count of 0 all hide the
    // button.
    const auto calls = prompts->m_mapDatas.find(kCallsForHelp);
    const bool isInLeague = PlayerModel::Instance()->getHuman().unionid() > 0;
    root().visible("right_down.node_cooperation", isInLeague && calls != prompts->m_mapDatas.end() && calls->second > 0);
}

void WorldModuleUi::updateArmyList() { ResponderManager::dispatch(Event::WorldArmyListChanged); }
void WorldModuleUi::updateArmyListByBuildingID(int64_t id)
{
    // The id travels as text, so 1205 is sent as "1205".
    ResponderManager::dispatch(Event::WorldArmyListOfBuilding, std::to_string(id));
}

engine::Vec2 WorldModuleUi::getBoxUIPos() const
{
    const engine::Node* button = getContentNode("right_top.btn_worldbox");
    // The position is relative to the parent node, so it is of use only together with
    // getRightTopUIPos(). A missing node gives the zero point.
    return button ? button->position() : engine::Vec2();
}

engine::Vec2 WorldModuleUi::getRightTopUIPos() const
{
    const engine::Node* corner = getContentNode("right_top");
    return corner ? corner->position() : engine::Vec2();
}

// ---- The tutorial

void WorldModuleUi::setWorldNodeVisible(const std::vector<int32_t>& ids, bool)
{
    // These two are hidden without being noted in m_hiddenByStep, so they have to be shown by
    // name.
    for (const char* path : {kHome, kDrop}) root().visible(path, true);
    // The list is emptied as it is read, so that the hiding at the end can fill it for the new
    // step. A node that has gone meanwhile is skipped.
    for (const auto& node : std::exchange(m_hiddenByStep, {}))
        if (node) node->setVisible(true);
    // Undoes the opacity 0 that hideForGood sets. For the army buttons only the opacity is given
    // back here; whether they show is left to updateAddArmyBtnState().
    for (const char* path : {kArmyButtons[0], kArmyButtons[1], kDrop}) fade(root(), path, 255);
    updateAddArmyBtnState();
    // The chat bar is only remembered as a flag; its number falls through to the default case in
    // hideWorldNode().
    m_chatHidden = std::ranges::count(ids, Part::ChatBar) > 0;
    // This has to come last, or the undoing above would show the new step's parts again. With {36}
    // the queue is hidden and noted and the drop is made transparent; an empty list afterwards
    // brings both back.
    for (const int32_t id : ids) hideWorldNode(id);
}

void WorldModuleUi::hideWorldNode(int32_t id)
{
    // Comes back with the next step, unless the scripts had hidden it already.
    const auto hideForStep = [this](const char* path) {
        engine::Node* node = root().node(path);
        if (!node || !node->isVisible()) return;
        node->setVisible(false);
        m_hiddenByStep.emplace_back(node);
    };
    // Hidden twice over, because an update between two steps may make the node visible again. The
    // opacity of 0 holds until the next setWorldNodeVisible().
    const auto hideForGood = [this](const char* path) {
        root().visible(path, false);
        fade(root(), path, 0);
    };
    switch (id) {
    case Part::Home: root().visible(kHome, false); break;
    case Part::Queue:
        hideForStep(kQueue);
        hideForGood(kDrop);
        break;
    case Part::Army: std::ranges::for_each(kArmyButtons, hideForGood); break;
    case Part::Mission: hideForStep("node_mission"); break;
    case Part::Drop: root().visible(kDrop, false); break;
    default: break;
    }
}

} // namespace varn
