/*
 * Shows the bond with one selected city and either its orders or the form that demands a resource.
 * m_selected holds the id of that city's player, by which city, orders and stocks are looked up at
 * each use instead of being kept. Buttons and events lead through select or showForm to
 * updateView, which has the last word on whether the form may be shown. m_currency and m_amount
 * hold the demand, and updateResView fits them to the stock that is known.
 */
#include "game/league/orders/CommandModule.h"

#include "game/config/ModuleId.h"
#include "game/league/LeagueEvents.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/WorldTypes.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommandCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/world/menus/WorldConquerTips.h"

#include <orders.fwd.h>
#include <orders.pb.h>
#include <shop.fwd.h>
#include <world.fwd.h>
#include <world.pb.h>

#include <algorithm>

namespace varn {

namespace {

struct ResourceButton {
    const char* path;
    int32_t currency;
};
constexpr ResourceButton kResourceButtons[] = {
    {"node_2.Button_70", CurrencyType::Oil},
    {"node_2.Button_70_0", CurrencyType::Gold},
    {"node_2.Button_70_1", CurrencyType::Steel},
};

WorldModel& world() { return *WorldModel::Instance(); }

// The lord's city comes first and so becomes the first choice of updateHeadView. A city without a
// player is left out, as a head is picked by its player's id.
std::vector<CommandHeadData> heads()
{
    std::vector<CommandHeadData> all;
    const auto add = [&all](const msg::DFortress* city, bool isLord) {
        if (city && city->has_player()) all.push_back({isLord, city->player().id(), city->player().level(), city->player().icon()});
    };
    add(world().getLordCity(), true);
    for (const auto& [player, city] : world().getLeadCitys()) add(city, false);
    return all;
}

} // namespace

MODULE(CommandModule, ModuleId::Command)
PANEL(CommandModule, "csd/panel/conquer_order_view.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("command_title"));
    content.click("node_bar.node_destory.btn_1", &CommandModule::onBtnDestory, MsgId::CSDisconnectFortress);
    content.click("node_bar.node_run.btn_1", &CommandModule::onBtnEscape, MsgId::CSFuncNeedResource);
    content.click("node_bar.btn_info", &CommandModule::onBtnInfo);
    content.click("btn_use_1", [this] { showForm(false); });
    content.click("btn_use_2", [this] { showForm(true); });
    content.click("node_2.btn_use", &CommandModule::onBtnExeCmd, MsgId::CSPublishCommand);
    for (const auto& [path, currency] : kResourceButtons) content.click(path, [this, currency] { chooseResource(currency); });
    DisplayUtil::AddSliderEventListener(content.node(), "node_2.bg.slider", engine::whileAlive(this, [this](engine::Slider* slider, int) {
                                            // Widened before multiplying: a stock of 30000000 at
                                            // 100 percent passes through 3000000000, which does
                                            // not fit into 32 bits.
                                            m_amount = static_cast<int32_t>(int64_t{availableOf(m_currency)} * slider->percent() / 100);
                                            updateResView();
                                        }));
    m_orders = makeFlowGrid<DataGrid<CommandItem, CommandItemData>>(content.find<engine::ScrollView>("scroll"));
    m_heads = makeFlowGrid<DataGrid<CommandHeadItem, CommandHeadData>>(content.find<engine::ScrollView>("scroll_0"));

    listen(Event::LeadCitiesChanged, &CommandModule::updateHeadView);
    listen(Event::FortressChanged, [this](const msg::DFortress* city) {
        // A change of another city redraws nothing but the line for having no city.
        if (city && city == selectedCity()) updateView();
        else this->content().visible("txt_title_none", !selectedCity()); // now that it is known
    });
    listen(Event::OrdersChanged, &CommandModule::updateView);
    // While no amount has been proposed yet, the resource is chosen again, since the stock now
    // known may rule steel out. Neither path calls updateView, which would ask the server for the
    // amounts once more.
    listen(Event::OrderResourcesChanged, [this](int64_t playerId) {
        if (playerId == m_selected && m_showsForm && m_proposesAmount) chooseResource(m_currency);
        else updateResView();
    });
    listen(Event::OrderHeadPicked, [this](int64_t playerId) {
        // A tap on the head already selected is ignored, so it does not throw away the open form.
        if (playerId != m_selected) select(playerId, true);
    });
    // A change of the selected player's order time turns from the form to the orders.
    listen(Event::OrderTimeChanged, [this](int64_t playerId, int32_t, int32_t) {
        if (playerId == m_selected) showForm(false);
    });
}

void CommandModule::show()
{
    PanelModule::show();
    updateHeadView();
}

// The first step back from the form leads to the orders if the player has seen them in this panel.
// If it began with the form, the base class handles the step.
bool CommandModule::goBack()
{
    if (!m_showsForm || !m_hasShownOrders) return PanelModule::goBack();
    showForm(false);
    return true;
}

// ---- The cities

const msg::DFortress* CommandModule::selectedCity() const
{
    // The lord is compared by player id and needs a check for having a player; other ids are
    // looked up among the led cities. Null when the id belongs to neither.
    const msg::DFortress* lord = world().getLordCity();
    return lord && lord->has_player() && lord->player().id() == m_selected ? lord : world().getLeadCityById(m_selected);
}

// The first city follows a chosen one that has gone, in the view that is open. Where none was chosen, it begins with the form.
void CommandModule::updateHeadView()
{
    const std::vector<CommandHeadData> all = heads();
    if (m_heads) m_heads->setDatas(all);
    // A selection that still exists is just redrawn. With no heads at all the id becomes 0, so the
    // next call starts afresh with the form.
    if (std::ranges::count(all, m_selected, &CommandHeadData::playerId) > 0) updateView();
    else select(all.empty() ? 0 : all.front().playerId, m_showsForm || m_selected == 0);
}

// An order that runs is shown first.
void CommandModule::select(int64_t playerId, bool form)
{
    // Must be set before showForm, which draws the city with this id.
    m_selected = playerId;
    // With an order still running the form is refused even when it was asked for.
    showForm(form && ordersTimeLeft(playerId) == 0);
    if (m_orders) m_orders->scrollToFirst();
}

// updateView may clear m_showsForm, so it is read again before a resource is chosen.
void CommandModule::showForm(bool form)
{
    m_showsForm = form;
    updateView();
    if (m_showsForm) chooseResource(m_currency);
}

// Redraws everything but the row of heads. It also runs without a city, and then hides the parts
// of the bond and returns before the city is used.
void CommandModule::updateView()
{
    const PanelPart panel = content();
    const msg::DFortress* city = selectedCity();
    const bool leads = city && city->relation() == FortressRelation::Held;
    m_showsForm = m_showsForm && leads; // a lord is asked for nothing
    // Stays true once set; goBack uses it to decide whether there are orders to go back to.
    m_hasShownOrders |= city && !m_showsForm;
    std::vector<CommandItemData> orders;
    for (const auto& order : CommandModel::Instance()->ordersOf(m_selected)) orders.push_back(*order);
    // Goes over the cells that exist and moves the arrow to the selected head.
    for (size_t i = 0; m_heads && i < m_heads->m_vItems.size(); ++i)
        m_heads->item(i)->updateSelectView(m_heads->item(i)->m_data.playerId == m_selected);
    if (m_orders) m_orders->setDatas(orders);
    panel.visible("txt_nothing", city && !m_showsForm && orders.empty());

    for (const char* path : {"txt_title_1", "node_bar"}) panel.visible(path, city != nullptr);
    panel.visible("txt_title_none", !city && !world().getFortresses().empty()); // without any the map is still on its way
    panel.visible("node_2", m_showsForm);
    panel.visible("btn_use_1", m_showsForm);
    panel.visible("scroll", !m_showsForm);
    panel.visible("btn_use_2", leads && !m_showsForm);
    panel.fitted("txt_name", city ? city->player().name() : "");
    if (!city) return;

    const PanelPart bond = panel.part("node_bar");
    // With both values at 0 the bar is empty. Without this check the view of a lord's city would
    // show 100 - 0, a full bar.
    const bool bound = int64_t{city->prestige()} + city->contribute() >= 1;
    // For a led city with prestige 60 the bar stands at 60; for the lord's city with contribute 30
    // it stands at 100 - 30 = 70.
    const float share = leads ? static_cast<float>(city->prestige()) : 100 - static_cast<float>(city->contribute());
    panel.text("txt_title_1", leads ? "command_sub_city" : "command_lord_city");
    bond.percent("bar", bound ? share : 0);
    bond.plain("txt_1", std::to_string(city->prestige()));
    bond.plain("txt_2", std::to_string(city->contribute()));
    // One of the two deeds fits at a time: razing for a city the player leads, breaking free for
    // the lord's.
    showEnd(bond.part("node_destory"), leads);
    showEnd(bond.part("node_run"), !leads);
    // Asked for at each redraw of the form; until the stock is known updateResView works with 0.
    if (m_showsForm) CommandCSHelper::CSResourceAmount(m_selected);
    updateResView();
}

// Razing and breaking free wait for the end of the bond's first time, as on the map.
void CommandModule::showEnd(const PanelPart& deed, bool fits)
{
    engine::Node* clock = deed.optional("txt_time");
    // Needs a selected city, which updateView has checked before. A deed that does not fit, or has
    // no clock, counts as having no time left.
    const int64_t left = fits && clock ? world().timesAt(selectedCity()->id()).left.left() : 0;
    deed.enabled("btn_1", fits && left == 0);
    if (!clock) return;
    clock->setVisible(left > 0);
    // The clock may still be running for the city shown before, and its end would enable the
    // button for this one.
    stopCountDown(clock);
    if (left > 0)
        countDown(clock, left, {.over = [deed, clock] {
                      deed.enabled("btn_1", true);
                      clock->setVisible(false);
                  }});
}

// ---- The demand

int32_t CommandModule::availableOf(int32_t currency) const
{
    // An unknown stock and a negative one both count as 0, so amounts taken from it are never
    // below 0.
    const msg::DResource* held = CommandModel::Instance()->getDResourceByIdType(m_selected, currency);
    return held ? std::max(held->amount(), 0) : 0;
}

// Returns the key of the text that says why steel cannot be demanded, or null if it can. The
// player's own works must exist and be past construction, and the other side must have steel. A
// stock that is not known yet is no obstacle.
const char* CommandModule::steelObstacle() const
{
    const BuildingData* works = MainCityModel::Instance()->getBuildingDataByType(BuildingType::SteelWorks);
    if (!works || works->status == BuildingStatus::UnderConstruction) return "command_me_no_varn";
    const bool isKnown = CommandModel::Instance()->knowsResourcesOf(m_selected);
    return isKnown && availableOf(CurrencyType::Steel) == 0 ? "command_no_varn" : nullptr;
}

void CommandModule::chooseResource(int32_t currency)
{
    // Steel that cannot be had is explained to the player and replaced by oil.
    const char* obstacle = currency == CurrencyType::Steel ? steelObstacle() : nullptr;
    if (obstacle) notify(obstacle);
    m_currency = obstacle ? CurrencyType::Oil : currency;
    // The new resource gets a proposal of its own instead of the amount meant for the last one.
    m_proposesAmount = true;
    updateResView();
}

// Fits the amount to the stock and redraws the form. The slider, a new choice and new stocks all
// lead here, so the text, the slider and the button agree on m_amount.
void CommandModule::updateResView()
{
    if (!m_showsForm) return;
    const int32_t available = availableOf(m_currency);
    // The flag is cleared only once there is a stock, so the proposal waits for the server's
    // numbers. A stock of 1000 proposes 250, and later calls leave the player's own amount alone.
    if (available > 0 && std::exchange(m_proposesAmount, false)) m_amount = available / 4;
    // The stock may have shrunk since the amount was set: 250 becomes 200 when 200 are left, and 0
    // without any.
    m_amount = std::min(m_amount, available);

    // The chosen resource's button is disabled, which marks it and keeps it from being chosen
    // twice.
    for (const auto& [path, currency] : kResourceButtons)
        DisplayUtil::SetButtonEnabled(content().node(), path, currency != m_currency, true);
    const PanelPart form = content().part("node_2");
    form.visible("Button_70_1.bg_cover", steelObstacle() != nullptr);
    for (const char* path : {"txt_1_0", "txt_1_0_0"}) form.visible(path, true);
    form.plain("txt_1_0_0", std::to_string(available));
    form.plain("txt_1", std::to_string(m_amount));
    DisplayUtil::SetSliderValue(form.node(), "bg.slider", static_cast<int>(percentOf(m_amount, available)));

    // One order at a time.
    const auto allow = [this] {
        // m_amount is read when this runs, so a move of the slider during the wait counts. With an
        // amount of 0 the button stays disabled.
        content().visible("node_2.txt_cd", false);
        content().enabled("node_2.btn_use", m_amount > 0);
    };
    // The waiting state is set before the countdown starts; set afterwards, it could undo what
    // allow has done.
    form.visible("txt_cd", true);
    form.enabled("btn_use", false);
    countDown(form.node("txt_cd"), ordersTimeLeft(m_selected), {countdownIn("command_btn_countdown"), allow});
}

void CommandModule::onBtnExeCmd()
{
    // Sent only if the city is still there; the form gives way to the orders either way.
    if (selectedCity()) CommandCSHelper::CSPublishCommand(m_selected, kResourceDemand, {m_currency, m_amount});
    showForm(false);
}

// ---- Ending the bond

void CommandModule::onBtnDestory()
{
    const LangManager& texts = *LangManager::Instance();
    // The question keeps the id and not the city, which may be gone from the model by the time the
    // player answers.
    if (const msg::DFortress* city = selectedCity())
        askYesNo(
            texts.getStr("world_destory_title"), texts.getStr("world_destory_tip"),
            [id = city->id()] { WorldCSHelper::CSDisconnectFortress(id); }, "world_destory_btn");
}

void CommandModule::onBtnEscape()
{
    const msg::DFortress* city = selectedCity();
    if (!city) return;
    // The offer that answers it goes by the city that was touched last.
    world().setLastClickCityId(city->id());
    ResourceCSHelper::CSFuncNeedResource(PaidFunction::BreakFree, {city->id()});
}

void CommandModule::onBtnInfo(engine::Widget* button)
{
    // The cast gives null if no module or one of another class comes back, and then nothing is
    // placed beside the button.
    if (auto* tips = dynamic_cast<WorldConquerTips*>(ModuleManager::Instance()->showModule(ModuleId::WorldConquerTips)))
        tips->setContentPos(button);
}

} // namespace varn
