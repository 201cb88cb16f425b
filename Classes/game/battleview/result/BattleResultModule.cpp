/*
 * Shows the result of a battle and then leaves that battle. updateView() keeps the result, picks a
 * layout by outcome and battle type, has one of four view methods fill it, and fades it in. After
 * the fade, onFadedIn() starts the stars, the counting of loot and the bonus rows, using the items
 * that updateWinView() has collected in m_resourceItems. onClose(), onChallengeNext() and remove()
 * end the screen, by way of leave() and leaveBattle().
 */
#include "game/battleview/result/BattleResultModule.h"

#include "game/battle/input/BattleTypes.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleExit.h"
#include "game/battleview/result/BattleLoseHelp.h"
#include "game/battleview/result/BattleResultItems.h"
#include "game/config/ConfBattleLoseHelp.h"
#include "game/config/ConfBattleTypeInfo.h"
#include "game/config/ConfVIPPrivilege.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CSBAnimation.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/DefenseCSHelper.h"
#include "game/ui/ModuleFactory.h"

#include <shared.pb.h>

namespace varn {

using engine::Node;
using engine::Vec2;

MODULE(BattleResultModule, ModuleId::BattleResult)

namespace {

constexpr int32_t kMostStars = 3;
constexpr int kAttackAdvice = 4, kDefenceAdvice = 3; // rows of ConfBattleLoseHelp, in this order

// The items must not be null, so callers erase missing ones first.
void placeRow(Node* parent, const std::vector<Node*>& items, Vec2 at, float step, float scale)
{
    for (Node* item : items) {
        item->setPosition(at);
        item->setScale(scale);
        DisplayUtil::AddChild(parent, item);
        at.x += step;
    }
}

// Where a row of so many begins that is centred on its node.
Vec2 centredStart(size_t count, float step) { return {(1 - static_cast<float>(count)) * step / 2, 0}; }

// In the middle, and smaller where they are too many for the panel.
void placeFitted(Node* parent, const std::vector<Node*>& items)
{
    constexpr float kRoom = 740, kStep = 110;
    // Ten items want 1100 but have 740, so they shrink to about 0.67 with a step of 74 and stand
    // from -333 to 333. The max() keeps an empty row from dividing by zero.
    const float fit = std::min(1.0f, kRoom / (kStep * static_cast<float>(std::max<size_t>(items.size(), 1))));
    placeRow(parent, items, centredStart(items.size(), kStep * fit), kStep * fit, fit);
}

// In percent. Ore from a mine gets none.
int32_t vipBonus(const BattleResultInfo& result)
{
    constexpr int32_t kMoreLoot = 8001; // the privilege; its value follows it in the list
    constexpr int64_t kLeastVipTime = 1000;
    if (result.battleType == BattleType::OreMine && std::ranges::count(result.resources, LootType::Ore, &BattleResultResource::type) > 0)
        return 0;
    const msg::DHuman& player = PlayerModel::Instance()->getHuman();
    const auto* row = player.timevipoverdue() >= kLeastVipTime ? rowOf<ConfVIPPrivilege>(player.viplevel()) : nullptr;
    if (!row) return 0;
    // The value stands right behind its privilege: 8001, 20 gives 20. The distance to the end is 0
    // when the privilege is absent and 1 when nothing follows it, and both give no bonus.
    const auto privilege = std::ranges::find(row->vipValue, kMoreLoot);
    return row->vipValue.end() - privilege >= 2 ? privilege[1] : 0;
}

} // namespace

bool BattleResultModule::init()
{
    if (!BaseUIModule::init()) return false;
    ViewSizeManager::onResizeWindow(this);
    m_events.listen(Event::BattleLeft, this, &BattleResultModule::onClose);
    // The scripts hear only of events that somebody listens to.
    for (const auto& event : {Event::BattleWinShown, Event::ArenaWinShown}) m_events.listen(event, [] {});
    return true;
}

std::string BattleResultModule::layoutPath() const
{
    const std::string folder = "csd/battle/report/";
    const bool won = m_info.isWin;
    // These two kinds of victory go before the battle type, so even an arena win with conquerMode
    // gets the first layout.
    if (won && m_info.conquerMode) return folder + "battle_report_view_win.csb";
    if (won && m_info.isResist) return folder + "battle_report_view_free.csb";
    switch (m_info.battleType) {
    case BattleType::Arena: return folder + (won ? "battle_report_view.csb" : "battle_report_arena_view_lose.csb");
    case BattleType::NpcAttack: return folder + (won ? "battle_defenceret_win.csb" : "battle_defenceret_lose.csb");
    case BattleType::Boss: return folder + "battle_boss_win.csb";
    }
    // The table gives a whole path, without the folder in front; an empty one falls through to the
    // common layouts.
    if (const auto* row = rowOf<ConfBattleTypeInfo>(m_info.battleType))
        if (const std::string& own = won ? row->winCsb : row->failCsb; !own.empty()) return own;
    return folder + (won ? "battle_report_view.csb" : "battle_report_view_lose.csb");
}

void BattleResultModule::updateView(const BattleResultInfo& info)
{
    // Kept as a member because the steps after the fade still read it.
    m_info = info;
    if (info.isWin && info.battleType == BattleType::Arena) ResponderManager::dispatch(Event::ArenaWinShown);
    if (!loadLayout(layoutPath())) return remove(); // nothing could be pressed
    holdTaps();
    content().visible("txt_retmsg", false);
    content().click("btn_close", &BattleResultModule::onClose);
    if (info.battleType == BattleType::NpcAttack) updateDefence();
    else if (info.battleType == BattleType::Boss) updateBoss();
    else if (BattleUtils::IsSeaFightType(info.battleType)) updateSea();
    else updateOldCli();
    // Comes after the view is filled, since onFadedIn() starts the loot items that the view
    // methods create.
    DisplayUtil::playThen(m_pCSBNode, "fade_in", [this] { onFadedIn(); });
    if (info.isWin && info.conquerMode) ResponderManager::dispatch(Event::BattleWinShown);
}

// ---- The four views

void BattleResultModule::updateOldCli()
{
    for (int button = 1; button <= kAttackAdvice; ++button) bindAdvice(button, button);
    if (m_info.medalChange != 0) DisplayUtil::AddChild(content().node("node_honor"), BattleResultItems::medals(m_info.medalChange));
    const bool arena = m_info.battleType == BattleType::Arena;
    if (arena && m_info.battlePoint != 0) DisplayUtil::AddChild(content().node("node_arena"), BattleResultItems::score(m_info.battlePoint));
    // An arena defeat takes the win view too, with losses and loot, and txt_retmsg stays hidden.
    if (m_info.isWin || arena) updateWinView();
    else updateLoseView();
}

void BattleResultModule::updateDefence()
{
    content().text("node_unlock.txt_title", "battledefence_rettitle");
    for (int button = 1; button <= kDefenceAdvice; ++button) {
        // The defence rows follow the attack rows: buttons 1 to 3 open rows 5 to 7.
        bindAdvice(button, kAttackAdvice + button);
        if (const auto* row = rowOf<ConfBattleLoseHelp>(kAttackAdvice + button))
            content().plain(engine::format("node_unlock.node_%d.txt", button), row->name);
    }
    content().text(m_info.isWin ? "txt_title_2" : "node_unlock.txt_title_2", "battledefence_killcnt");
    content().title("btn_close", m_info.isWin ? "battledefence_nextchg" : "battledefence_againchg");
    content().click("btn_close", &BattleResultModule::onChallengeNext);
    // Closing moves to this button where the layout has one, because btn_close now leads to the
    // next fight.
    if (content().optional("btn_back")) content().click("btn_back", &BattleResultModule::onClose);
    if (m_info.isWin) updateWinView();
    else updateLoseView();
}

void BattleResultModule::updateBoss()
{
    const PanelPart harm = content().part("node_item");
    harm.text("txt_title_1", "battleboss_hitval");
    harm.format("txt_nhurt_desc", "battleboss_nhurt_desc", m_info.bossOnceHurt, m_info.bossOnceHurtText);
    harm.format("txt_mhurt_desc", "battleboss_mhurt_desc", m_info.bossMaxHurt, m_info.bossMaxHurtText);
    content().text("txt_title_2", "battleboss_hurt");
    // Used whatever isWin says, as layoutPath() also has a single boss layout.
    updateWinView();
}

void BattleResultModule::updateSea()
{
    content().text("lab_title", "battle_sea_txt");
    content().text("node_item.txt_title_1", "battle_sea_destroy_per");
    content().plain("node_per.bar_lab", engine::format("%d%%", m_info.destroyPercent));
    if (Node* bar = content().node("node_per.bar_bg")) bar->setScaleX(percentOf(m_info.destroyPercent, 100) / 100);
    content().text("node_time.lab_time1", "battle_sea_time_cost");
    // A negative cost would turn into a huge unsigned number, hence the max().
    content().plain("node_time.lab_time2", TimeUtil::GetFormatStrMS(static_cast<uint32_t>(std::max(m_info.battleTimeCost, 0))));
    updateWinView();
    // Shown here even after a victory, unlike in the other views that use updateWinView().
    showMessage();
}

void BattleResultModule::bindAdvice(int button, int32_t sn)
{
    content().click(engine::format("node_unlock.node_%d.btn", button), [this, sn](engine::Widget* sender) { onHelp(sender, sn); });
}

void BattleResultModule::showMessage()
{
    content().visible("txt_retmsg", true);
    content().fitted("txt_retmsg", m_info.resultMessage);
}

// ---- Losses and loot

BattleResultModule::Nodes BattleResultModule::lostArmies()
{
    Nodes items;
    for (const BattleResultArmy& army : m_info.armies) items.push_back(BattleResultItems::army(army));
    items.push_back(BattleResultItems::superWeapon(m_info.superWeaponResult));
    // The nulls have to go before empty() decides whether txt_no is shown, or a lone unhurt weapon
    // would count as a loss.
    std::erase(items, nullptr);
    content().visible("txt_no", items.empty());
    return items;
}

void BattleResultModule::updateWinView()
{
    constexpr size_t kMostWithoutScrolling = 7;
    constexpr float kRoom = 80, kStep = 75, kScale = 0.6f;
    const Nodes armies = lostArmies();
    if (armies.size() <= kMostWithoutScrolling) {
        placeRow(content().node("node_lose"), armies, centredStart(armies.size(), kRoom), kStep, kScale);
    } else if (auto* list = content().find<engine::ScrollView>("node_lose.scroll")) {
        // Wide enough for one item more than there are: 8 armies give 720, and the last of them
        // stands at 50 + 7 * 75 = 575.
        list->setInnerSize({kRoom * static_cast<float>(armies.size() + 1), list->contentSize().height});
        placeRow(list, armies, {50, 20}, kStep, kScale);
    }

    Nodes loot;
    // The same node goes into both lists: loot places it now, m_resourceItems starts it after the
    // fade. Nulls are erased from loot only, which is why the later loops test each item.
    for (const BattleResultResource& resource : m_info.resources)
        loot.push_back(m_resourceItems.emplace_back(BattleResultResourceItem::create(resource)));
    for (const BattleResultItem& item : m_info.items) loot.push_back(BattleResultItems::item(item));
    std::erase(loot, nullptr);
    placeFitted(content().node("node_res"), loot);
    if (Node* nothing = content().optional("txt_no_loot")) nothing->setVisible(loot.empty());
}

void BattleResultModule::updateLoseView()
{
    placeFitted(content().node("node_lose"), lostArmies());
    showMessage();
}

// ---- The show

int32_t BattleResultModule::stars() const
{
    // A level result of 0 still gives one star and 5 gives three, so the effect and sound names
    // built from the count stay within 1 to 3.
    return m_info.battleType == BattleType::Boss ? kMostStars : std::clamp(m_info.levelResult, 1, kMostStars);
}

void BattleResultModule::onFadedIn()
{
    const bool isBoss = m_info.battleType == BattleType::Boss;
    for (const auto& loot : m_resourceItems)
        if (loot) loot->countUp();
    if (isBoss || m_info.isWin) showStars(stars());
    if (m_info.isWin && m_info.battleType == BattleType::NpcAttack) AudioManager::playSound("ui_victory_star_3", false);
    // The bonuses are added either at once here or, when setShowAddPercent() returns true, by the
    // animation of the first row. The order of the tests matters: that call makes rows visible, so
    // it must not run for a boss or a defeat.
    if (isBoss || !m_info.isWin || !setShowAddPercent()) addBonuses();
}

void BattleResultModule::addBonuses()
{
    for (const auto& loot : m_resourceItems)
        if (loot) loot->addBonuses();
}

void BattleResultModule::showStars(int32_t count)
{
    CSBAnimationUtil::playAniOnce(engine::format("csd/effect/fight_star_%d.csb", count), content().node("node_star"), false, 1);
    AudioManager::playSound(engine::format("ui_victory_star_%d", count), false);
}

// What has made the loot more than what was taken. The first row to stand adds it; false without one.
bool BattleResultModule::setShowAddPercent()
{
    // The order here is the order on screen, and rows are filled without gaps: with percents 0,
    // 20, 0, 10 and 0 the second title stands in node_addres_1 and the fourth in node_addres_2.
    const std::pair<int32_t, std::string> bonuses[] = {
        {m_info.rewardPercent, engine::format("battle_result_res_title%d", stars())},
        {m_info.sparRewardPercent, "battle_result_spar_title"},
        {m_info.invadeReward, "battle_result_invade_title"},
        {vipBonus(m_info), "battle_result_vip"},
        {m_info.multiple, "activity_multibattlere"},
    };
    const auto cue = [this] {
        AudioManager::playSound("ui_victory_res", false);
        addBonuses();
    };
    int shown = 0;
    for (const auto& [percent, title] : bonuses) {
        if (percent < 1) continue;
        const std::string path = engine::format("node_addres_%d", ++shown);
        content().visible(path, true);
        content().text(path + ".txt_title", title);
        content().format(path + ".txt_add", "battle_result_add_percent", percent);
        // Only the first row carries the cue, so the sound and the second count start once,
        // however many rows there are.
        DisplayUtil::PlayNodeAnimationWithCallback(content().node(path), false, shown == 1 ? cue : DisplayUtil::Callback());
    }
    // Without the first row in the layout there is no animation to wait for, so the caller is told
    // to add the bonuses itself.
    return shown > 0 && content().optional("node_addres_1");
}

// ---- Buttons

void BattleResultModule::onHelp(engine::Widget* button, int32_t sn)
{
    if (m_help) m_help->removeFromParent();
    auto* help = BattleLoseHelp::create();
    // show() reads the parent, so the panel has to be attached first.
    button->parent()->addChild(help);
    help->show(sn);
    m_help = help;
}

void BattleResultModule::onClose()
{
    // Nothing happens when leave() returns false. Otherwise the button is disabled for the length
    // of the fade, and the battle is left when the fade has ended.
    if (!leave()) return;
    content().enabled("btn_close", false);
    AudioManager::playBackBtn();
    DisplayUtil::playThen(m_pCSBNode, "fade_out", [this] { leaveBattle(*this, BattleExit::FromResult); });
}

void BattleResultModule::onChallengeNext()
{
    // The finished battle is left first, without a fade, and only then is the next one requested.
    // The same request serves a win and a defeat.
    remove();
    DefenseCSHelper::CSDefenseNextOrRetry();
}

void BattleResultModule::remove()
{
    if (leave()) leaveBattle(*this, BattleExit::FromResult);
}

} // namespace varn
