// The column of gifts and events at the overlay's right edge. The panels behind most of them are the scripts'.
#include "engine/base/Log.h"
#include "engine/node/Actions.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/RewardModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/GiftCSHelper.h"
#include "game/ui/PanelKit.h"

#include <activities.pb.h>
#include <payment.pb.h>

namespace varn {

namespace {

namespace Group {
// These numbers are compared with the group types in the rewards model, and the pressed one is
// sent on as text, so they must match what those use.
enum : int32_t { Activities = 1, Opening = 2, FirstCharge = 3, ChargeGift = 4, Mall = 6, Holiday = 8 };
} // namespace Group

// What a running group of activities shows.
struct Entry {
    // A group may have several entries, as Mall has: both its nodes appear and vanish together.
    int32_t group;
    const char* path;
    bool hasPanel = false; // with a button that opens it, and a mark until then
};
// clang-format off
constexpr Entry kEntries[] = {
    {Group::Activities,  "node_activity",             true},
    {Group::Opening,     "node_activity_open_server", true},
    {Group::Holiday,     "node_activity_holiday",     true},
    {Group::FirstCharge, "node_first_charge"},
    {Group::ChargeGift,  "node_charge_gift"},
    {Group::Mall,        "node_shopmall.node_effect"},
    {Group::Mall,        "node_shopmall.kuang"},
};
// clang-format on

constexpr const char* kToggle = "node_right_top.node_activity.btn_activity";

RewardModel& rewards() { return *RewardModel::Instance(); }
// Opening and holiday share a mark.
bool isMarked(int32_t group) { return group == Group::Activities ? rewards().isActiveRed() : rewards().isActiveOpenRed(); }

} // namespace

void MainFaceModule::initActivityView()
{
    const PanelPart entries = column();
    const auto opens = [](ModuleType type) { return [type] { ModuleManager::Instance()->showModule(type); }; };
    root().click(kToggle, &MainFaceModule::onBtnShowActivity);
    // Only entries with a panel get this shared handler; the charge gift's button is bound by
    // itself below.
    for (const Entry& entry : kEntries)
        if (entry.hasPanel) entries.part(entry.path).click("btn_activity", [this, group = entry.group] { onBtnActivityGroup(group); });
    entries.click("node_time_gift_0.btn_1", &MainFaceModule::onBtnTimeGift, MsgId::CSReceiveReward);
    entries.click("node_total_charge.btn_1", opens(ModuleId::TotalCharge));
    entries.click("node_month_card.root.btn_1", opens(ModuleId::MonthCard));
    entries.click("node_herogetter.btn_1", [] { ResponderManager::dispatch(Event::HeroDrawAsked); });
    entries.click("node_charge_gift.btn_1", [this] {
        column().visible("node_charge_gift.icon_notice", false);
        ModuleManager::Instance()->showModule(ModuleId::ChargeGiftActivity);
    });

    // Hidden before the layout call below, which returns early while no group types are known.
    // Until then these three stay out of sight.
    for (const char* hidden : {"node_charge_gift", "node_total_charge", "node_activity_holiday"}) entries.visible(hidden, false);
    entries.visible("node_charge_gift.icon_notice", MainCityModel::Instance()->getIsFirstInGame());
    updateActiveBtnLayout();
    initMonthCardAction();
}

// Nothing moves into the column while the tutorial points at something.
void MainFaceModule::listenToActivities()
{
    // Outside the tutorial the groups decide what is visible; during it only updateActivityBtns
    // runs and the entries keep their state.
    const auto regroup = [this] { Tutorial::guides() ? updateActivityBtns() : updateActiveBtnLayout(); };
    listen(Event::ActivityGroupsChanged, regroup);
    listen(Event::ActivityGroupStatusChanged, regroup);
    listen(Event::ActivitiesChanged, &MainFaceModule::updateChargeGifts);
    listen(Event::PaymentGiftChanged, &MainFaceModule::updateChargeGifts);
    listen(Event::FirstPayChanged, &MainFaceModule::updateFirstCharge);
    // A step keeps news out, and shows the gifts also where there are none.
    listen(Event::GuideChainOver, [this] {
        // The order matters while no group types are known: updateFirstCharge hides the charge
        // gift, and updateChargeGifts shows it again if there are images. The other way round it
        // would end up hidden.
        updateFirstCharge();
        updateChargeGifts();
    });
    listen(Event::PaymentGiftsReceived, &MainFaceModule::updatePaymentGift);
    listen(Event::PaymentGiftAsked, &MainFaceModule::updatePaymentGift);
    listen(Event::ChargeGiftOver, [this] { column().visible("node_charge_gift", false); });
    listen(Event::SCMonthCardPanel, [this](const msg::SCMonthCardPanel* card) {
        constexpr int64_t kUnit = 65'000'000, kLastUnits = 3;
        // Set before the call below, which reads it. The division drops the rest: a time of
        // 259,999,999 gives 3 and counts as expiring, 260,000,000 gives 4 and does not.
        m_monthCardExpiring = card->time() / kUnit <= kLastUnits;
        updateMonthCard(card->time() > 0, card->daypay());
    });
    // Held and taken today: the mark goes, and the card stays only if the last panel message found
    // it expiring.
    listen(Event::MonthCardReceived, [this] { updateMonthCard(true, true); });
}

void MainFaceModule::updateActiveBtnLayout()
{
    // Before the types arrive nothing is known to run, so what is shown stays as it was.
    if (!rewards().hasActivityGroupTypes()) return;
    const PanelPart entries = column();
    entries.visible("node_total_charge", false);
    for (const Entry& entry : kEntries) {
        // An entry shows exactly when its group is among the types. This overrides what the
        // callers set for the same nodes just before.
        const bool running = std::ranges::count(rewards().getSCActivityGroupTypes(), entry.group) > 0;
        entries.visible(entry.path, running);
        // A mark is set only on a running group with a panel; the charge gift and the first charge
        // look after their own.
        if (running && entry.hasPanel) entries.part(entry.path).visible("icon_notice", isMarked(entry.group));
    }
    updateActivityBtns();
}

void MainFaceModule::onBtnShowActivity()
{
    constexpr float kRest = 0.3f;
    // The button rests for 0.3 seconds, so a quick second press can't turn the column around while
    // it is still changing. The buttons are updated at once and again when the rest is over.
    root().enabled(kToggle, false);
    // The exchange flips the state and yields the old one, so the red dot appears when an open
    // column closes and goes when it opens.
    root().part(kToggle).visible("img_red", std::exchange(m_columnExpanded, !m_columnExpanded));
    updateActivityBtns();
    scheduleOnce(
        [this](float) {
            updateActivityBtns();
            root().enabled(kToggle, true);
        },
        kRest, "activityToggle");
}

void MainFaceModule::onBtnActivityGroup(int32_t group)
{
    ResponderManager::dispatch(Event::ActivityPanelAsked, std::to_string(group));
    // The model's flag is cleared as well as the icon, or the next layout would bring the mark
    // back. Opening and holiday share that flag, but only the pressed group's icon is hidden here;
    // the other follows when the layout next reads isMarked.
    if (group == Group::Activities) rewards().setActiveRed(false);
    else rewards().setActiveOpenRed(false);
    for (const Entry& entry : kEntries)
        if (entry.group == group) column().part(entry.path).visible("icon_notice", false);
}

// ---- What is bought with money

// Its frame speaks up for three seconds now and then.
void MainFaceModule::initMonthCardAction()
{
    using namespace engine::actions;
    if (engine::Node* words = column().node("node_month_card.root.kuang"))
        words->runAction(repeatForever(sequence({fadeIn(0.001f), delay(3), fadeOut(0.001f), delay(30)})));
}

void MainFaceModule::updateMonthCard(bool held, bool takenToday)
{
    const PanelPart card = column().part("node_month_card.root");
    // A card that isn't held is shown without a mark. A held one is shown with a mark until
    // today's share is taken, and after that only while it is expiring.
    const bool waits = held && !takenToday, shown = !held || waits || m_monthCardExpiring;
    // Its parent is the tutorial's to hide.
    column().visible("node_month_card.root", shown);
    if (shown) {
        card.visible("node_effect", waits);
        card.visible("icon_notice", waits);
        card.visible("kuang", false);
        if (!waits) card.text("kuang.txt", held ? "month_card_1" : "month_card_2");
    }
    updateActivityBtns();
}

void MainFaceModule::updatePaymentGift() { root().visible("btn_payment_gift", !MainCityModel::Instance()->getPaymentGifts().empty()); }

void MainFaceModule::updateChargeGifts()
{
    constexpr int32_t kTotalCharge = 13;
    // What is skipped here is made up for when GuideChainOver calls this again.
    if (Tutorial::guides()) return;
    const PanelPart entries = column();
    const msg::DActivityListInfo* total = rewards().getActivity(kTotalCharge);
    entries.visible("node_total_charge", total != nullptr);
    if (total) entries.visible("node_total_charge.icon_notice", total->hasreward());
    // The last image counts: of "a" and "b" the icon becomes "b.png". Without images the node is
    // left as it is.
    if (const std::vector<std::string>& images = rewards().getPaymentGiftImages(); !images.empty()) {
        entries.image("node_charge_gift.img_gift_icon", images.back() + ".png");
        entries.visible("node_charge_gift", true);
    }
    updateActiveBtnLayout();
}

void MainFaceModule::updateFirstCharge()
{
    constexpr int32_t kWaiting = 1, kTaken = 2;
    if (Tutorial::guides()) return;
    const PanelPart entries = column();
    entries.visible("node_charge_gift", false);
    if (const msg::SCFirstPayInfo* offer = rewards().getFirstRechargeInfo()) {
        const auto& goals = offer->activitygoals();
        // The first goal not yet taken decides. With states 2, 1, 0 it is the second, which waits,
        // so the mark shows; with 2, 0, 0 the second is still open, but there is no mark. When all
        // are taken there is neither.
        const auto open = std::find_if(goals.begin(), goals.end(), [](const auto& goal) { return goal.rewardstatus() != kTaken; });
        if (open != goals.end()) entries.visible("node_first_charge", true);
        entries.visible("node_first_charge.icon_notice", open != goals.end() && open->rewardstatus() == kWaiting);
    }
    updateActiveBtnLayout();
}

// ---- The gift for staying

void MainFaceModule::updateTimeGift()
{
    const msg::SCOnlineBoxInfo* box = rewards().getOnlineGiftReward();
    // Without a box, or while the face isn't shown, the gift keeps its last look.
    if (!box || !GuideModel::Instance()->isFaceShown()) return;
    // Above 0 the gift is still counting down, 0 means it is due, and below 0 the entry is hidden.
    const int32_t seconds = rewards().getOnlineGiftSeconds();
    const bool filled = box->bonus().amount() > 0;
    const PanelPart gift = column().part("node_time_gift_0");
    column().visible("node_time_gift_0", seconds >= 0);
    for (const char* waiting : {"bg", "img_desc"}) gift.visible(waiting, seconds > 0);
    // A due gift with an empty bonus shows neither the waiting parts nor the ready ones.
    for (const char* ready : {"icon_notice", "img_descon", "node_effect"}) gift.visible(ready, seconds == 0 && filled);
    // One second is added, so 59 is passed as 60,000 milliseconds. The product is made in 64 bits,
    // because about 2.1 million seconds would already overflow 32.
    gift.plain("txt_1", seconds > 0 ? clockTime((int64_t{seconds} + 1) * 1000) : "");
}

void MainFaceModule::onBtnTimeGift()
{
    const msg::SCOnlineBoxInfo* box = rewards().getOnlineGiftReward();
    // Asks in the same terms as updateTimeGift: above 0 it is too early, below 0 today's gift has
    // been taken. At 0 the request goes out only if the bonus holds something; otherwise the press
    // does nothing.
    if (!box) engine::log("onlineGiftReward Data is null");
    else if (rewards().getOnlineGiftSeconds() > 0) notify("activity_onlineTime_noTimeTips");
    else if (rewards().getOnlineGiftSeconds() < 0) notify("activity_onlineTime_todayReceiveTips");
    else if (box->bonus().amount() > 0) GiftCSHelper::CSReceiveReward(box->activitysn(), 0);
}

} // namespace varn
