// The tutorial's hold on the overlay, the tip of what to do next, and where collected things fly to.
#include "engine/layout/Timeline.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/MainCityModule.h"
#include "game/config/ConfGuideTips.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

// A macro, because the compiler joins neighbouring string literals into one path, which it would
// not do with a constant.
#define COLUMN "node_right_top.node_activity.layout_activity."

// The parts that a step of the tutorial can hide, by their numbers.
struct FaceNode {
    enum Way {
        Plain,
        Faded,  // also made transparent, for it is shown again by whoever finds that it should be
        Lent,   // comes back only if it was there: the scripts decide
        Earned, // stays hidden when all is shown: the player's state decides
    };
    int32_t id;
    const char* path;
    // Entries in the table that name no way are Plain.
    Way way = Plain;
};
// An entry with kNeverHidden is skipped when parts are hidden, yet still made visible when all are
// shown. Numbers may repeat in the table: 33 hides two nodes, and activity_drop_world goes with
// either 33 or 95.
constexpr int32_t kKeepsPlayer = 95, kNeverHidden = -1;
// clang-format off
constexpr FaceNode kFaceNodes[] = {
    {2,  "node_left_down.btn_shop"},
    {9,  "node_right_down.btn_attack"},
    {30, "node_left_top.node_player"},
    {31, "node_right_top.node_res"},
    {32, "node_left_top.node_queue"},
    {33, "node_left_down.node_main_power"},
    {33, "node_right_down.btn_attack.activity_drop_world", FaceNode::Faded},
    {34, COLUMN "node_activity"},
    {35, "btn_extend"},
    {37, "node_right_down.btn_addarmy", FaceNode::Faded},
    {37, "node_right_down.btn_addarmy_speed", FaceNode::Faded},
    {39, "node_left.node_btns.node_achieve"},
    {40, "node_left.node_btns.node_rank"},
    {41, "node_left.node_btns.node_bag"},
    {42, "node_left.node_btns.node_mail"},
    {66, "node_left.node_btns.node_shopmall"},
    {67, "node_right_top.node_chat"},
    {71, "node_right_down.node_guild_map"},
    {71, "node_left.node_btns.node_guild", FaceNode::Lent},
    {72, "node_right_down.node_gm", FaceNode::Lent},
    {72, "node_right_down.node_arena"},
    {73, COLUMN "node_time_gift_0", FaceNode::Earned},
    {74, COLUMN "node_first_charge", FaceNode::Earned},
    {75, COLUMN "node_shopmall"},
    {76, "node_left.node_btns.node_liveness"},
    {77, COLUMN "node_total_charge", FaceNode::Earned},
    {80, "node_left_down.node_development"},
    {81, "node_left_down.node_sparRefining"},
    {82, "node_right_top.node_cooperation", FaceNode::Earned},
    {83, "node_left.node_btns.node_check"},
    {85, COLUMN "node_activity_open_server"},
    {86, COLUMN "node_charge_gift"},
    {87, "node_mid_down.node_task"},
    {88, COLUMN "node_month_card"},
    {89, COLUMN "node_herogetter"},
    {90, "node_right_down.node_arena.world_boss_tip"},
    {91, "node_right_down.node_arena.activity_drop_room"},
    {93, "node_right_top.node_extend"},
    {94, "node_right_top.node_activity"},
    {95, "node_right_down.node_arena.activity_drop_room"},
    {95, "node_right_down.btn_attack.activity_drop_world", FaceNode::Faded},
    {kNeverHidden, "btn_activity"},
    {kNeverHidden, COLUMN "node_activity_holiday"},
};
// clang-format on

#undef COLUMN

// The same key starts and stops the timer, so a new tip can replace the timer of the one before.
constexpr const char* kNextLevelTip = "nextLevelGuide";

} // namespace

// Answers from the latest list alone; the update methods ask it before showing something that the
// tutorial holds back.
bool MainFaceModule::isHidden(int32_t part) const { return std::ranges::count(m_hiddenParts, part) > 0; }

// The ids name what to hide, and an empty list shows everything again. Lists add up: a part hidden
// by an earlier list is not brought back here when a later one leaves it out. The flag and
// m_hiddenParts are stored first, because the updates called further on read them.
void MainFaceModule::setFaceNodeVisible(const std::vector<int32_t>& ids)
{
    GuideModel::Instance()->setFaceShown(ids.empty());
    m_hiddenParts = ids;
    if (ids.empty()) return showAllParts();
    for (const FaceNode& part : kFaceNodes) {
        engine::Node* node = part.id != kNeverHidden && isHidden(part.id) ? root().node(part.path) : nullptr;
        if (!node) continue;
        // Kept only if it was visible, so a second list that hides the same part does not store it
        // twice.
        if (part.way == FaceNode::Lent && node->isVisible()) m_lentParts.emplace_back(node);
        if (part.way == FaceNode::Faded) node->setOpacity(0);
        node->setVisible(false);
    }
    updateAddArmyBtnState();
    // Comes after the loop to have the last word on the player block, whatever entry 30 did. The
    // last id decides: {33, 95} leaves the block visible, {95, 33} hides it. back() needs a list
    // with something in it, which the early return ensures.
    root().visible("node_left_top.node_player", ids.back() == kKeepsPlayer);
}

// Undoes the hiding by way: Plain and Faded parts come back at once, Lent ones if they were
// stored, and Earned ones are left to the updates at the end. Those must come last, because the
// loop also shows what the player has not reached, such as the mall button below headquarters
// level 5.
void MainFaceModule::showAllParts()
{
    for (const FaceNode& part : kFaceNodes) {
        engine::Node* node = part.way == FaceNode::Plain || part.way == FaceNode::Faded ? root().node(part.path) : nullptr;
        if (!node) continue;
        node->setVisible(true);
        if (part.way == FaceNode::Faded) node->setOpacity(255);
    }
    // The exchange empties the list, so the next round of hiding starts with nothing stored.
    for (const auto& node : std::exchange(m_lentParts, {}))
        if (node) node->setVisible(true);
    // Hidden first, then shown again by updateEffectTips() below if the server has counted
    // something for it.
    root().visible("node_right_top.node_cooperation", false);
    root().visible("node_left.node_btns", ServerConfig::Instance()->getSwitchBool("leftBtns", true));
    updateActiveBtnLayout();
    // Of what has all been shown, some is locked, and the buttons of the army stand on one place.
    updateFaceView();
    updateEffectTips();
}

void MainFaceModule::setBlackNodeVisible(bool visible)
{
    // The overlay and the city scene have a cover each, and either may not exist yet; both are set
    // so that they agree.
    if (m_blackCover) m_blackCover->setVisible(visible);
    if (auto* scene = ModuleManager::Instance()->get<MainCityModule>(ModuleId::MainCity)) scene->setBlackNodeVisible(visible);
}

// Without a timeline nothing can be playing, so being visible is enough.
bool MainFaceModule::isUiReady() const { return isVisible() && !(timeline() && timeline()->isPlaying()); }

// ---- The tip of what to do next

// A tip starts a guide, so there are none unless one can start.
void MainFaceModule::updateLevelGuideUi()
{
    const int32_t level = MainCityModel::Instance()->getHeadquartersLevel();
    // The exchange hands back the level of the previous call. When it differs, the tips are
    // offered from the first again, including those already passed over.
    if (std::exchange(m_levelOfTips, level) != level) m_lastLevelTip = 0; // what was too early may be due now
    m_levelTips.clear();
    for (const ConfGuideTips* tip : GuideModel::Instance()->getGuideTips(level))
        if (Tutorial::hasStarted() && !Tutorial::leads()) m_levelTips.push_back(tip->sn);
    updateLevelGuideUiView();
}

void MainFaceModule::updateLevelGuideUiView()
{
    constexpr float kSecondsATip = 180;
    // Stopped before anything else, so that a redraw restarts the wait and never leaves a timer
    // running for a tip that is gone.
    unschedule(kNextLevelTip);
    const PanelPart guide = root().part("node_left_down.node_guide");
    const ConfGuideTips* tip = levelTip();
    root().visible("node_left_down.node_guide", tip != nullptr);
    // Once the tips are used up the hidden flag is set, and show() then skips the tips until a
    // renewed building clears it.
    if (!tip) {
        m_levelTips.clear();
        return GuideModel::Instance()->setLevelGuideHidden(true);
    }
    guide.image("img_0.layout.img", tip->image);
    guide.plain("txt", tip->desc);
    if (m_levelTips.size() > 1) schedule([this](float) { switchLevelGuildeUi(); }, kNextLevelTip, kSecondsATip);
}

const ConfGuideTips* MainFaceModule::levelTip() const
{
    // Finds the first number above the last one passed, which needs m_levelTips in ascending
    // order. With tips 3, 5 and 8 and 5 passed, it gives 8; with 8 passed there is none left.
    const auto next = std::ranges::upper_bound(m_levelTips, m_lastLevelTip);
    return next == m_levelTips.end() ? nullptr : rowOf<ConfGuideTips>(*next);
}

void MainFaceModule::switchLevelGuildeUi()
{
    // Passes over the tip now on show. With tips 3 and 5 and nothing passed, 3 shows first, then 5
    // after 180 seconds, and after 180 more the block disappears.
    if (const ConfGuideTips* tip = levelTip()) m_lastLevelTip = tip->sn;
    updateLevelGuideUiView();
}

void MainFaceModule::onLevelGuide()
{
    // Fetched before the switch, which moves on to the next tip; the tap is meant for the one the
    // player saw. It is used up even if the headquarters level does not match and a notice appears
    // instead of the guide.
    const ConfGuideTips* tip = levelTip();
    if (!tip) return updateLevelGuideUiView();
    switchLevelGuildeUi();
    if (MainCityModel::Instance()->getHeadquartersLevel() == tip->hqMaxlevel) Tutorial::start(tip->plotSn);
    else notify("tips_level_guide_1", tip->hqMaxlevel);
}

// ---- Where things fly to

engine::Vec2 MainFaceModule::worldPositionOf(const std::string& path, const engine::Vec2& offset) const
{
    const engine::Node* node = getContentNode(path);
    // A node's position is in its parent's space, so the parent converts it and the offset is
    // added before that. A missing node or parent gives the zero vector.
    return node && node->parent() ? node->parent()->toWorld(node->position() + offset) : engine::Vec2();
}

engine::Vec2 MainFaceModule::getResNodePosition(int32_t currency, const std::string& name) const
{
    // A currency without a counter, such as Power, gives the zero vector.
    if (name.empty()) return counterOf(currency).empty() ? engine::Vec2() : worldPositionOf(counterOf(currency), {20, 20});
    const engine::Node* node = DisplayUtil::findOptional(m_pCSBNode, name);
    return node ? node->position() + engine::Vec2(30, 30) : engine::Vec2();
}

engine::Vec2 MainFaceModule::getBagPosition() const { return worldPositionOf("node_left.node_btns.btn_activity"); }

void MainFaceModule::playResNodeEffect(int32_t currency)
{
    if (const std::string counter = counterOf(currency); !counter.empty()) DisplayUtil::PlayNodeAnimation(m_pCSBNode, counter, false);
}

} // namespace varn
