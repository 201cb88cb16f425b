/*
 * Lists the achievements of AchievementModel and lets the player take their rewards. updateView
 * copies the model into plain rows, hands them to the grid and compares the number of waiting
 * rewards with that of the last drawing. When the number has fallen, scrollTo runs after a short
 * delay. Taking a reward sends a request from the item; the list is drawn anew when
 * AchievementsChanged arrives.
 */
#include "game/city/panels/achievement/AchievementModule.h"

#include "game/config/ConfAchievements.h"
#include "game/config/ModuleId.h"
#include "game/model/AchievementModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/requests/AchievementCSHelper.h"
#include "game/ui/PanelKit.h"

#include <tasks.fwd.h>
#include <tasks.pb.h>

namespace varn {

namespace {

constexpr int32_t kStages = 3;
constexpr float kSecondsBeforeScroll = 0.3f, kScrollSeconds = 0.35f;

// Stages count from 1, so stage 2 reads behavior2 at index 1. A stage outside 1 to 3 answers 0
// instead of reading past the array.
int32_t targetOf(const ConfAchievements& row, int32_t stage)
{
    const int32_t targets[kStages] = {row.behavior1, row.behavior2, row.behavior3};
    return stage >= 1 && stage <= kStages ? targets[stage - 1] : 0;
}

} // namespace

bool AchievementItem::init()
{
    if (!loadLayout("csd/panel/achievement_item.csb")) return false;
    // The id is read from m_data when the request needs it, not when the button is bound, so it
    // follows whatever setData stored last.
    root().tap("btn_get", AchievementCSHelper::CSReceiveAchievement, MsgId::CSReceiveAchievement, [this] { return m_data.confId; });
    return true;
}

void AchievementItem::setData(const AchieveTempData& achievement)
{
    m_data = achievement;
    const auto* row = rowOf<ConfAchievements>(achievement.confId);
    if (!row) return;
    const PanelPart line = root();
    line.image("img_icon", row->icon + ".png");
    line.fitted("txt_name", row->achievementName);
    line.fitted("txt_desc", row->achievementDesc);
    line.plain("node_bonus.txt_num", std::to_string(row->bonus1));
    const int32_t target = targetOf(*row, achievement.stage);
    line.plain("node_bar.txt_num", engine::format("%lld / %d", achievement.currentNum, target));
    line.bar("node_bar.bar_1", achievement.currentNum, target);

    // An item is in one of three states: achieved shows the finish icon and cover, claimable but
    // not achieved shows the button, and neither shows the bar and the pending icon. Description
    // and bonus stay until it is achieved.
    for (const char* path : {"icon_finish", "bg_cover"}) line.visible(path, achievement.achieved);
    for (const char* path : {"txt_desc", "node_bonus"}) line.visible(path, !achievement.achieved);
    for (const char* path : {"node_bar", "icon_pending"}) line.visible(path, !achievement.achieved && !achievement.claimable);
    line.visible("btn_get", achievement.waits());
    // 2 stars light star_1 and star_2; a number above kStages lights none.
    for (int32_t star = 1; star <= kStages; ++star)
        line.visible(engine::format("star_%d", star), star <= achievement.stars && achievement.stars <= kStages);
}

MODULE(AchievementModule, ModuleId::Achievement)
PANEL(AchievementModule, "csd/panel/achievement_view.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("achievement_title"));
    m_list = makeRecycleGrid<DataGridSuper<AchievementItem, AchieveTempData>>(content.find<engine::ScrollView>("scroll"), {805, 108});
    listen(Event::AchievementsChanged, &AchievementModule::updateView);
}

void AchievementModule::show()
{
    PanelModule::show();
    DisplayUtil::PlayNodeAnimationByName(bg().node(), "fade_in", false);
    updateView();
}

void AchievementModule::updateView()
{
    std::vector<AchieveTempData> rows;
    // The braces fill AchieveTempData by position, so their order must match its fields:
    // propertyid becomes stage, received becomes claimable and grade becomes stars.
    for (const auto& [id, each] : AchievementModel::Instance()->getItems())
        rows.push_back({id, each->propertyid(), each->achieved(), each->received(), each->currentnum(), each->grade()});
    if (engine::Node* word = content().optional("txt_nothing")) word->setVisible(rows.empty());
    // This has to be counted before the rows are moved into the list.
    const auto waiting = std::ranges::count_if(rows, &AchieveTempData::waits);
    if (m_list) m_list->setDatas(std::move(rows));
    // m_waiting starts at PTRDIFF_MAX, so the first drawing always schedules a scroll. After that
    // a change from 3 to 2 does, but 2 to 2 or 2 to 3 does not.
    if (waiting < std::exchange(m_waiting, waiting)) scheduleOnce([this](float) { scrollTo(); }, kSecondsBeforeScroll, "showAchieve");
}

// To the next prize, when the panel opens and when one was taken. Only downwards: the list does not run from who has scrolled on.
void AchievementModule::scrollTo()
{
    const auto* scroll = content().find<engine::ScrollView>("scroll");
    if (!m_list || !scroll) return;
    const auto& rows = m_list->m_vDatas;
    const auto waiting = std::ranges::find_if(rows, &AchieveTempData::waits);
    if (waiting == rows.begin() || waiting == rows.end()) return;
    // The height of the rows under the waiting one. With 10 rows of height 108 and the reward at
    // index 6, three rows lie below, which makes 324; the list then moves only if its inner
    // position is under -324.
    const float below = static_cast<float>(rows.end() - waiting - 1) * m_list->m_fCellHeight;
    if (below < -scroll->innerPosition().y) DisplayUtil::ScrollToPos(content().node(), "scroll", {0, below}, kScrollSeconds, true);
}

} // namespace varn
