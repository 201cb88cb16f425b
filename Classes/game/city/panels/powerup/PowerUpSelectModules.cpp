#include "game/city/panels/powerup/PowerUpSelectModules.h"

#include "engine/base/Log.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/BuildingRows.h"
#include "game/city/panels/tech/SkillInfoModule.h"
#include "game/config/ConfBuildAttributeInfo.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ConfRelation.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTacticalUpgrade.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/ToBuy.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/widgets/ElectricPowerNode.h"

#include <shared.pb.h>
#include <tech.fwd.h>

namespace varn {

namespace {

constexpr int kMostOptions = 3;
constexpr const char* kTwoOptions = "node_2_item";

const PlayerModel& player() { return *PlayerModel::Instance(); }

std::string pathOf(int option) { return engine::format("node_%d", option); }

int32_t vipLevelFor(int option)
{
    constexpr int32_t kRowOfFirst = 138;
    return constantOf(kRowOfFirst + option - 1);
}

struct TowerOption {
    int32_t power, seconds, damage;
};

TowerOption optionOf(const ConfBuilding& row, int option)
{
    const TowerOption options[] = {{row.alt1NeedPower, row.alt1Duration, row.alt1Damage},
                                   {row.alt2NeedPower, row.alt2Duration, row.alt2Damage},
                                   {row.alt3NeedPower, row.alt3Duration, row.alt3Damage}};
    return options[option - 1];
}

void showOffer(const PanelPart& card, int32_t price, int32_t seconds, bool running)
{
    card.plain("node_btn.txt_1", std::to_string(price));
    stopCountDown(card.node("node_time.txt_time"));
    card.plain("node_time.txt_time", MainCityModel::getProduceTimeFormatStr(seconds, 0));
    card.enabled("node_btn.btn_1", !running);
}

// With `send` when the player has the price, else as an exchange in which diamonds pay the rest.
void buy(ResPair price, const std::function<void()>& send, int32_t function, const std::vector<int64_t>& values)
{
    if (player().isCurrencyEnough(price.type, price.amount)) return send();
    const std::vector<ResPair> missing = toBuy({player().getCurrencyLackAmount(price.type, price.amount)});
    if (missing.empty()) return send();
    ModuleManager::Instance()->showTipsTradeResModule(missing, [=] { ResourceCSHelper::CSExchangeFunc(function, values); }, nullptr, false);
}

} // namespace

void countPowerUpDown(engine::Node* text, const RunningTime& time)
{
    const auto words = [](int64_t left) { return engine::format("%02d:%02d", left / 60'000, left / 1000 % 60); };
    countDown(text, time.left(), {.words = words});
}

void PowerUpOptionsModule::bindOptions(const char* button, const std::function<void(int)>& handler, const std::function<bool()>& rests)
{
    for (int option = 1; option <= kMostOptions; ++option) {
        const auto choose = [handler, option] { handler(option); };
        content().part(pathOf(option)).click(button, choose, rests);
        if (option < kMostOptions) content().part(kTwoOptions).part(pathOf(option)).click(button, choose, rests);
    }
}

void PowerUpOptionsModule::showOptions(int count, const std::function<void(int, const PanelPart&)>& fill)
{
    const bool all = count == kMostOptions;
    content().visible(kTwoOptions, !all);
    for (int option = 1; option <= kMostOptions; ++option) content().visible(pathOf(option), all);
    for (int option = 1; option <= count; ++option) fill(option, (all ? content() : content().part(kTwoOptions)).part(pathOf(option)));
}

// ---- A skill

MODULE(PowerUpSelectModule, ModuleId::PowerUpSelect)
PANEL(PowerUpSelectModule, "csd/panel/building_power_select_view.csb")
{
    bindCloseButtons();
    content.visible("btn_back", true);
    if (content.optional("scroll")) content.visible("scroll", false);
    if (engine::Node* place = content.node("node_power")) place->addChild(ElectricPowerNode::create());
    const auto isBought = [this] { return m_skill && isUnderWay(MsgId::CSPowerStrengthenSkill, m_skill->sn); };
    bindOptions("node_btn.btn_1", std::bind_front(&PowerUpSelectModule::onBtn, this), isBought);
    bindOptions("btn_info", [this](int option) {
        if (rowOf<ConfSkill>(variantOf(option))) SkillInfoModule::open(variantOf(option));
    });
    listen(Event::SkillPowerChanged, [this](const PowerUpSkill& changed) {
        const auto* skill = rowOf<ConfSkill>(changed.sn);
        if (skill && m_skill && skill->maxLevelSn == m_skill->maxLevelSn) updateView();
    });
    listen(Event::ResearchCompleted, [this](int32_t done, int32_t next) {
        if (m_skill && m_skill->sn == done) setData(next);
    });
}

void PowerUpSelectModule::setData(int32_t sn)
{
    m_skill = rowOf<ConfSkill>(sn);
    updateView();
}

int32_t PowerUpSelectModule::variantOf(int option) const
{
    const auto* row = m_skill ? rowOf<ConfRelation>(m_skill->sn) : nullptr;
    return !row ? 0 : option == 1 ? row->skillSn1 : option == 2 ? row->skillSn2 : row->skillSn3;
}

void PowerUpSelectModule::updateView()
{
    if (!m_skill) return;
    setTitle(LangManager::Instance()->getFormatStr("powerup_select_title", m_skill->name));
    if (!rowOf<ConfRelation>(m_skill->sn)) return;
    showOptions(rowOf<ConfSkill>(variantOf(3)) ? 3 : 2, [this](int option, const PanelPart& card) { updateItemView(option, card); });
    content().visible("txt_vip_level", vipLevelFor(2) > 0);
    content().plain("txt_vip_level", engine::format("VIP %d", vipLevelFor(2)));
}

void PowerUpSelectModule::updateItemView(int option, const PanelPart& card)
{
    const auto* offer = rowOf<ConfTacticalUpgrade>(variantOf(option));
    const auto* variant = rowOf<ConfSkill>(variantOf(option));
    if (!offer || !variant) return;
    const MainCityModel& city = *MainCityModel::Instance();
    const PowerUpSkill* active = city.getSkillPowerUp(m_skill->maxLevelSn);
    const bool running = active && active->strengenLevel == option;
    city.setupSkillPropertyNode(card.node(), "node_PowerCost", m_skill, true, false, offer);
    card.image("img_display", engine::format("army_display_%d.jpg", variant->icon));
    MainCityModel::setupResIcon(card.node(), "node_btn.icon_power", offer->resource1);
    showOffer(card, offer->cost1, offer->duration, running);
    card.visible("node_effect_power", running);
    if (running) countPowerUpDown(card.node("node_time.txt_time"), active->time);

    const auto missing = running ? std::nullopt : missingBuilding(offer->barrackBuildingType, offer->barrackLevel);
    const bool locked = missing && !missing->empty();
    if (locked) card.plain("panel_hide.txt_notice", *missing);
    card.visible("panel_hide", locked);
    card.visible("node_btn", !locked);
    card.visible("node_time", !locked);
}

void PowerUpSelectModule::onBtn(int option)
{
    if (!m_skill || !rowOf<ConfRelation>(m_skill->sn)) return remove();
    const int32_t vipLevel = vipLevelFor(option), sn = m_skill->sn;
    if (player().getHuman().viplevel() < vipLevel) return notify("vip_not_use");
    if (vipLevel > 0 && player().getHuman().timevipoverdue() <= 0) return notify("vip_not_use2");
    const auto* offer = rowOf<ConfTacticalUpgrade>(variantOf(option));
    const auto send = [=] { BuildingCSHelper::CSPowerStrengthenSkill(sn, option); };
    if (offer) buy({offer->resource1, offer->cost1}, send, PaidFunction::PowerUpSkill, {sn, option});
    else send();
    remove();
}

// ---- A tower

MODULE(PowerUpDefenceSelectModule, ModuleId::PowerUpDefenceSelect)
PANEL(PowerUpDefenceSelectModule, "csd/panel/building_power_defense_view.csb")
{
    bindCloseButtons();
    bg.visible("node_content.btn_close", true);
    bg.text("node_content.txt_title", "powerup_defence_title");
    const auto isBought = [this] { return isUnderWay(MsgId::CSBuildingPowerStrengthen, m_buildingId); };
    bindOptions("node_btn.btn_1", std::bind_front(&PowerUpDefenceSelectModule::onBtn, this), isBought);
    listen(Event::DefencePowerUpAsked, &PowerUpDefenceSelectModule::setData);
    listen(Event::BuildingDetailsChanged, &PowerUpDefenceSelectModule::onTowerChanged);
    listen(Event::DefenceStrengthened, [this](DefenceData* tower) { onTowerChanged(tower); });
    joinBus();
}

void PowerUpDefenceSelectModule::onTowerChanged(BuildingData* building)
{
    if (auto* tower = dynamic_cast<DefenceData*>(building); tower && tower->id == m_buildingId) setData(tower->confid, tower);
}

void PowerUpDefenceSelectModule::setData(int32_t confSn, DefenceData* tower)
{
    m_row = tower ? rowOf<ConfBuilding>(confSn) : nullptr;
    if (!m_row) return engine::log("ConfBuilding not found !! confid id = %d", confSn);
    m_buildingId = tower->id;
    showOptions(m_row->alt3Weapon1 != 0 ? 3 : 2, [&](int option, const PanelPart& card) { updateNodeView(option, card, *tower); });
}

void PowerUpDefenceSelectModule::updateNodeView(int option, const PanelPart& card, const DefenceData& tower)
{
    constexpr int32_t kDamage = 14;
    const TowerOption offer = optionOf(*m_row, option);
    const auto* damage = rowOf<ConfBuildAttributeInfo>(kDamage);
    if (card.optional("node_2")) card.visible("node_2", false);
    card.visible("node_1", damage);
    if (damage) {
        card.plain("node_1.txt_name", damage->info);
        card.image("node_1.icon_prop", damage->image + ".png");
        card.plain("node_1.txt_num", engine::format("%1.1f+%1.1f", m_row->damage, static_cast<float>(offer.damage) - m_row->damage));
    }
    const bool running = option == tower.strengthenLevel;
    showOffer(card, offer.power, offer.seconds, running);
    card.visible("node_btn.node_effect_power", running);
    card.visible("node_btn.icon_power", !running);
    if (running) countPowerUpDown(card.node("node_time.txt_time"), tower.strengthenTime);
}

void PowerUpDefenceSelectModule::onBtn(int option)
{
    const auto send = [id = m_buildingId, option] { BuildingCSHelper::CSBuildingPowerStrengthen(id, option); };
    if (m_row) buy({CurrencyType::Power, optionOf(*m_row, option).power}, send, PaidFunction::PowerUpTower, {m_buildingId, option});
    remove();
}

} // namespace varn
