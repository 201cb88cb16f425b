/*
 * Shows the daily quests and the activity bar with its boxes, joining the configured rows with the
 * progress in the reward model. Nothing is stored here: each change in the model arrives as an
 * event and the affected part is drawn anew, the bar and boxes for points and claimed rewards, the
 * quest list as well when the quests change. Taps on a finished quest or an earned box only send a
 * request; the display follows when the model changes.
 */
#include "game/panels/daily/LivenessModule.h"

#include "engine/widget/Controls.h"
#include "game/config/ConfLivenessReward.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/RewardModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LivenessCSHelper.h"
#include "game/ui/PanelKit.h"

#include <tasks.fwd.h>
#include <tasks.pb.h>

namespace varn {

namespace {

constexpr engine::Size kQuestCell{397, 95};
// The layout has this many boxes and one more piece of the bar, both numbered from 1.
constexpr int32_t kBoxes = 6;

const RewardModel& rewards() { return *RewardModel::Instance(); }
bool isClaimed(int32_t box) { return std::ranges::count(rewards().getLivenessReceived(), box) > 0; }
// A missing row counts as not reached, so the result of rowOf can be passed in unchecked.
bool isReached(const ConfLivenessReward* box) { return box && rewards().getLivenessAmount() >= box->needActivePoint; }

// Null for a quest that the server has not named.
const msg::DLiveness* progressOf(int32_t quest)
{
    const auto found = rewards().getLivenessQuests().find(quest);
    // The quest stays the model's own; the pointer is for use at once and not for keeping.
    return found == rewards().getLivenessQuests().end() ? nullptr : found->second.get();
}

} // namespace

// ---- A quest

bool LivenessItem::init()
{
    m_fWidth = kQuestCell.width;
    m_fHeight = kQuestCell.height;
    if (!loadLayout("csd/liveness/liveness_item.csb")) return false;
    // These would otherwise keep the touches to themselves, and a drag that starts on them could
    // not scroll the list.
    for (const char* path : {"btn_start", "Node_get", "bg"}) DisplayUtil::setSwallowTouches(m_pCSBNode, path, false);
    return true;
}

void LivenessItem::setData(const liData& record)
{
    m_data = record;
    const ConfLivenessQuest& quest = record.quest;
    const PanelPart line = root();
    line.plain("img_hyz_bg.txt_num_hyz", std::to_string(quest.activePoint));
    line.fitted("txt_title", quest.title);
    // Both buttons get the prize, since which of them shows is decided further down. The amount is
    // in rewardType and the currency in type.
    for (const std::string button : {"btn_start", "btn_get"}) {
        line.plain(button + ".txt_prize", std::to_string(quest.rewardType));
        line.image(button + ".icon_res", currencyIcon(quest.type));
    }

    const msg::DLiveness* progress = progressOf(quest.sn);
    // A quest without progress shows 0 of what its row asks for, such as 0/3; otherwise the goal
    // is the server's, not the row's.
    const int32_t done = progress ? progress->currentamount() : 0, goal = progress ? progress->totalamount() : quest.completionTimes;
    const bool finished = progress && RewardModel::isFinished(*progress);
    line.tap("btn_get", LivenessCSHelper::CSReceiveLiveness, MsgId::CSReceiveLiveness, quest.sn);
    line.bar("node_bar.bar_1", done, goal);
    line.plain("node_bar.txt_num", engine::format("%d/%d", done, goal));
    // Exactly one of the three shows: Node_get once received, btn_get when finished but not yet
    // collected, btn_start until then.
    line.visible("Node_get", record.received);
    line.visible("btn_get", !record.received && finished);
    line.visible("btn_start", !record.received && !finished);
}

// ---- The panel

MODULE(LivenessModule, ModuleId::Liveness)
PANEL(LivenessModule, "csd/liveness/liveness_view.csb")
{
    constexpr int kColumns = 2;
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("huoyuedu"));
    m_list = makeRecycleGrid<DataGridSuper<LivenessItem, liData>>(content.find<engine::ScrollView>("Scroll"), kQuestCell, kColumns);
    for (int32_t box = 1; box <= kBoxes; ++box) {
        const auto open = [this, box] { onTips(box); };
        content.click(engine::format("Node_reward_%d.btn_tips", box), open, MsgId::CSReceiveLivenessReward, box);
    }
    listen(Event::LivenessChanged, [this] {
        updateView();
        updateListView();
    });
    listen(Event::LivenessAmountChanged, &LivenessModule::updateView);
    listen(Event::LivenessRewardsChanged, &LivenessModule::updateView);
}

void LivenessModule::show()
{
    // The model already holds the data, so both parts are drawn at once and no request is needed.
    PanelModule::show();
    updateView();
    updateListView();
}

// A piece of the bar leads up to each box, and one follows the last. Without points all are dark: midnight takes them away
// while the panel may be open.
void LivenessModule::updateView()
{
    const auto light = [this](int32_t piece, bool on, const char* picture) {
        swapImage(engine::format("node_liveness_bar.liveness_bar_%d", piece), on && rewards().getLivenessAmount() > 0, picture);
    };
    // Piece 1 is lit by any points at all. Pieces 2 to 6 are lit by reaching boxes 1 to 5, so with
    // only the first two boxes reached, pieces 1 to 3 are lit.
    light(1, true, "liveness_left_bar_light.png");
    for (int32_t box = 1; box < kBoxes; ++box) light(box + 1, isReached(rowOf<ConfLivenessReward>(box)), "liveness_middle_bar_light.png");
    // The last piece waits until as many boxes are claimed as there are rows; reaching the last
    // box is not enough.
    light(kBoxes + 1, rewards().getLivenessReceived().size() == ConfLivenessReward::m_rows.size(), "liveness_left_bar_light.png");
    content().plain("img_hyz_bg.txt_num_hyz", std::to_string(rewards().getLivenessAmount()));

    // Counts the layout's nodes, while claims go by the row's sn. onTips takes the node's number
    // as the row's key, so the rows must be numbered from 1 without gaps for both to mean the same
    // box.
    int32_t number = 0;
    for (const auto& [sn, box] : ConfLivenessReward::m_rows) {
        const std::string path = engine::format("Node_reward_%d", ++number);
        content().plain(path + ".txt_num_reward", std::to_string(box.needActivePoint));
        swapImage(path + ".img_box", isClaimed(sn), engine::format("arena_box_gray_%d.png", number));
        // Marks a box that can be claimed now. The node is optional, so a box without one is
        // simply skipped.
        if (engine::Node* mark = content().optional(path + ".icon_notice")) mark->setVisible(isReached(&box) && !isClaimed(sn));
    }
}

void LivenessModule::updateListView()
{
    std::vector<liData> quests;
    for (const auto& [sn, quest] : ConfLivenessQuest::m_rows) {
        // Quests that need a higher headquarters are left out altogether, not shown as locked.
        if (quest.buildingLevel > MainCityModel::Instance()->getHeadquartersLevel()) continue;
        const msg::DLiveness* progress = progressOf(sn);
        quests.push_back({progress && progress->received(), quest});
    }
    // False sorts before true, so received quests sink to the end, and the sequence number orders
    // each group: an open quest with number 9 stands above a received one with number 1.
    std::ranges::stable_sort(quests, {}, [](const liData& each) { return std::pair(each.received, each.quest.sequenceNumber); });
    content().visible("txt_nothing", quests.empty());
    if (m_list) m_list->setDatas(std::move(quests));
}

// One tap has two meanings: a box that is reached and unclaimed is claimed, any other shows what
// is in it.
void LivenessModule::onTips(int32_t box)
{
    constexpr int32_t kItem = 3;
    const auto* row = rowOf<ConfLivenessReward>(box);
    if (!row) return;
    if (isReached(row) && !isClaimed(box)) return LivenessCSHelper::CSReceiveLivenessReward(box);
    // Created at the first need and then reused as a child of the panel; the weak pointer lets it
    // be made again should it be gone.
    if (!m_tip) {
        m_tip = ItemTipsModule::create();
        if (!m_tip) return;
        addChild(m_tip);
    }
    m_tip->show();
    m_tip->setData({kItem, row->itemSn, row->itemCount});
}

} // namespace varn
