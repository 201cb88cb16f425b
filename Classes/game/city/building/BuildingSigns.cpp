// What hangs on and over a building, beside its countdowns: level, arrow, hints, the league's tip, marks and plates.
#include "engine/node/Actions.h"
#include "engine/node/Sprite.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/City.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfHardstandNum.h"
#include "game/config/ConfStarLevelIcon.h"
#include "game/config/ModuleId.h"
#include "game/core/node/CSBAnimation.h"
#include "game/model/BufferModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"

#include <city.pb.h>
#include <league.fwd.h>

namespace varn {

using engine::Vec2;
using HeadTip = BuildingDisplays::HeadTip;

namespace {

constexpr int kArrowZ = 2, kPlateZ = 2, kLevelZ = 10000;
constexpr float kStatuePanelHeight = 360;
// Over the heads of the soldiers on a flat yard, and over both bars.
constexpr float kLowestHint = 116, kHintOverBars = 170;
constexpr int kStars = 5;
constexpr std::string_view kOnBuildOverlay[] = {
    "m_node_build", "m_node_spanner", "m_node_bar",  "m_txt_time",     "m_loading_bar",
    "m_btn_free",   "m_node_bar2",    "m_txt_time2", "m_loading_bar2", "m_btn_free2",
};
constexpr int kLandTechs = 1;
constexpr int kJoinLeagueTab = 2;

bool isInLeague() { return PlayerModel::Instance()->getHuman().unionid() > 0; }

// False for who is in one.
bool offersLeague()
{
    if (isInLeague()) return false;
    const auto join = [] {
        if (auto* panel = dynamic_cast<BaseTabsUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Guild)))
            panel->showTab(kJoinLeagueTab);
    };
    askYesNo({}, LangManager::Instance()->getStr("league_not_have_ask"), join, "join");
    return true;
}

HeadTip helpToAskFor(const BuildingUnit& unit)
{
    if (!isInLeague()) return HeadTip::None;
    if (const auto* research = dynamic_cast<const ResearchData*>(unit.getData()))
        for (const ResearchWorker& line : research->workers)
            if (line.techId > 0 && !line.hasSpeedUp && (line.type == ResearchWorker::Normal || line.type == ResearchWorker::Golden))
                return HeadTip::TechHelp;
    if (!unit.isCounting(CountdownType::Build)) return HeadTip::None;
    const msg::DBuildingWorker* worker = MainCityModel::Instance()->GetBuildingWorkerWithBuildingId(unit.getUUID());
    return worker && !worker->hasspeedup() ? HeadTip::BuildingHelp : HeadTip::None;
}

} // namespace

bool BuildingDisplays::hang(Sign& sign, const char* layout, engine::Node* parent, const Vec2& position, int z)
{
    if (sign || !parent) return false;
    sign = DisplayUtil::CsbnodeByName(layout);
    if (!sign) return false;
    sign->setPosition(position);
    parent->addChild(sign, z);
    CSBAnimationUtil::keepMoving(sign);
    return true;
}

bool BuildingDisplays::hangHidden(Sign& sign, const char* layout, engine::Node* parent, const Vec2& position, int z)
{
    const bool made = hang(sign, layout, parent, position, z);
    if (made) sign->setVisible(false);
    return made;
}

void BuildingDisplays::remove(Sign& sign)
{
    if (engine::Node* node = std::exchange(sign, nullptr)) node->removeFromParent();
}

void BuildingUnit::initUI()
{
    BuildingDisplays& signs = displays();
    if (!signs.root) {
        signs.root = engine::Node::create();
        signs.root->setPosition(position());
        m_city->getMapLayer(MapLayer::Top)->addChild(signs.root, MapUnit::depthAt(position()));
    }
    if (!signs.forScripts) {
        signs.forScripts = engine::Node::create();
        addChild(signs.forScripts);
    }
    updateSpeedBuffer();
}

engine::Node* BuildingUnit::getNodeByVarStr(const std::string& name)
{
    const BuildingDisplays& signs = displays();
    if (name == "m_node_update") hangArrow();
    if (name == "m_node_lvupstatus") hangLevelBadge();
    if (name == "m_node_headtip") hangHeadTip();
    if (name == "m_ui_addActor") hangLoad();
    if (std::ranges::count(kOnBuildOverlay, name) > 0) initBuildUI();
    if (name == "m_node_info_text") return DisplayUtil::GetChildByName(signs.info, "node_info.txt");
    if (name == "m_blood_bar") return DisplayUtil::GetChildByName(signs.blood, "node_bar_hp.bar");
    const std::pair<std::string_view, engine::Node*> nodes[] = {
        {"m_ui_node", signs.root},
        {"m_node_update", signs.arrow},
        {"m_node_lvupstatus", signs.level},
        {"m_node_info", signs.info},
        {"m_node_speed", signs.speed},
        {"m_node_statue_strength", signs.statueStrength},
        {"m_serialNumNode", signs.serialNumber},
        {"m_node_build", signs.build},
        {"m_node_spanner", signs.spanner},
        {"m_node_bar", signs.first.node},
        {"m_txt_time", signs.first.time},
        {"m_loading_bar", signs.first.bar},
        {"m_btn_free", signs.first.freeButton},
        {"m_node_bar2", signs.second.node},
        {"m_txt_time2", signs.second.time},
        {"m_loading_bar2", signs.second.bar},
        {"m_btn_free2", signs.second.freeButton},
        {"m_node_headtip", signs.headTip},
        {"m_node_blood", signs.blood},
        {"m_trait", signs.trait},
        {"m_ui_addActor", signs.addActor},
        {"m_pStatueEffect", signs.statueEffect},
        {"lua_special_node", signs.forScripts},
    };
    const auto found = std::ranges::find(nodes, name, [](const auto& entry) { return entry.first; });
    return found == std::end(nodes) ? nullptr : found->second;
}

// ---- Arrow, hint and tip

bool BuildingUnit::canUpgradeNow(const ConfBuilding& row) const
{
    const MainCityModel& city = *MainCityModel::Instance();
    const PlayerModel& player = *PlayerModel::Instance();
    return row.buildingClass != BuildingClass::Mine && row.sn != row.maxLevelSn && player.getHuman().level() >= row.humanLevel &&
           city.GetCanBuildingWorker() > 0 && player.isBuildingResourceEnough(&row) && city.isBuildingCanUpdate(&row);
}

bool BuildingUnit::updateUI()
{
    const auto* row = m_data && !m_uiHidden && homeCity() ? rowOf<ConfBuilding>(getSn()) : nullptr;
    if (!m_data) hideInfo();
    showUpdateArrow(row && !m_city->isLvStatus() && canUpgradeNow(*row));
    if (!row) return false;
    if (type() == BuildingType::Research) showHint("tech_can_update", MainCityModel::Instance()->canResearchTech(kLandTechs));
    // Later the city changes it with the orders, and the scripts as they like.
    const char* order = type() == BuildingType::WeaponCommand && !displays().info ? City::commandHint() : nullptr;
    if (order) showHint(order, true);
    updateHeadTip();
    if (displays().showsLevel) showLvupStatus(true);
    return true;
}

void BuildingUnit::setUIVisible(bool visible)
{
    m_uiHidden = !visible;
    if (visible) return;
    hideInfo();
    showUpdateArrow(false);
}

// At the front of its footprint.
Vec2 BuildingUnit::badgePosition() const
{
    return MapUtils::isometricToNormal(Vec2(m_conf.width * MapConfig::m_cellWidth / 3, -m_conf.height * MapConfig::m_cellHeight / 3));
}

void BuildingUnit::showUpdateArrow(bool shown)
{
    shown = shown && m_actor && m_city && !m_city->isLvStatus();
    if (shown) hangArrow();
    BuildingDisplays::show(displays().arrow, shown);
}

void BuildingUnit::hangArrow()
{
    BuildingDisplays::hangHidden(displays().arrow, "csd/building/building_ui_opt_state_update.csb", this, badgePosition(), kArrowZ);
}

void BuildingUnit::showInfo(const std::string& text)
{
    BuildingDisplays& signs = displays();
    if (m_actor) BuildingDisplays::hang(signs.info, "csd/building/building_ui_info.csb", signs.root);
    if (!signs.info) return;
    signs.info->setPositionY(std::max(headHeight(), signs.second.isShown() ? kHintOverBars : kLowestHint));
    DisplayUtil::SetTextString(signs.info, "node_info.txt", text);
    signs.info->setVisible(true);
}

void BuildingUnit::hideInfo() { BuildingDisplays::show(displays().info, false); }

void BuildingUnit::showHint(const char* key, bool shown)
{
    if (shown) showInfo(LangManager::Instance()->getStr(key));
    else hideInfo();
}

bool BuildingUnit::showsHeadTip() const { return displays().headTipKind != HeadTip::None; }

void BuildingUnit::updateHeadTip()
{
    displays().headTipKind = helpToAskFor(*this);
    if (showsHeadTip()) hangHeadTip();
    BuildingDisplays::show(displays().headTip, showsHeadTip());
}

void BuildingUnit::hangHeadTip()
{
    BuildingDisplays& signs = displays();
    if (!BuildingDisplays::hangHidden(signs.headTip, "csd/building/building_ui_headtip.csb", signs.root, {}, kLiftedZ - 1)) return;
    const PanelPart tip(*this, signs.headTip);
    tip.text("node_res.txt_1", "building_headtip_guild");
    const auto ask = [this] { displays().headTipKind == HeadTip::TechHelp ? onBtnLeagueTechHelp() : onBtnLeagueHelp(); };
    tip.click("node_res.btn_tip", ask,
              [this] { return isUnderWay(MsgId::CSApplyBuildingHelp, m_uuid) || isUnderWay(MsgId::CSApplyTechHelp); });
}

void BuildingUnit::onBtnLeagueHelp()
{
    if (!isUnderWay(MsgId::CSApplyBuildingHelp, m_uuid) && !offersLeague()) LeagueCSHelper::CSApplyBuildingHelp(m_uuid);
}

void BuildingUnit::onBtnLeagueTechHelp()
{
    if (!offersLeague()) LeagueCSHelper::CSApplyTechHelp();
}

void BuildingUnit::onBtnItemSpeedup()
{
    displays().headTipKind = HeadTip::None;
    BuildingDisplays::show(displays().headTip, false);
    ModuleManager::Instance()->showModule(ModuleId::Bag);
}

// ---- Level and stars

void BuildingUnit::showLvupStatus(bool shown)
{
    BuildingDisplays& signs = displays();
    const auto* row = m_data && m_actor ? rowOf<ConfBuilding>(getSn()) : nullptr;
    signs.showsLevel = shown && row && row->buildingClass != BuildingClass::Wall && row->buildingClass != BuildingClass::Mine;
    if (signs.showsLevel) {
        hangLevelBadge();
        updateLevelBadge(*row);
        updateStars();
    } else {
        hideLevelBadge();
    }
    if (shown) showUpdateArrow(false);
    else updateUI();
}

void BuildingUnit::hangLevelBadge()
{
    BuildingDisplays& signs = displays();
    if (!BuildingDisplays::hang(signs.level, "csd/building/building_ui_state_lvinfo.csb", this, badgePosition(), kLevelZ)) return;
    signs.starsWidth = 0;
    hideLevelBadge();
}

// The badge itself stays visible: the scripts show what they want of it.
void BuildingUnit::hideLevelBadge()
{
    if (!displays().level) return;
    for (const char* part : {"img_lvpanel", "node_star"}) DisplayUtil::SetNodeVisible(displays().level, part, false);
}

// Green while it can be upgraded, else white.
void BuildingUnit::updateLevelBadge(const ConfBuilding& row)
{
    const PanelPart badge(*this, displays().level);
    badge.visible("img_lvpanel", PlayerModel::Instance()->getHuman().level() >= row.humanLevel);
    const bool green = canUpgradeNow(row);
    badge.image("img_lvpanel", green ? "state_lv_2.png" : "state_lv_1.png");
    const auto digit = [&](const std::string& name, bool shown, int value) {
        badge.visible("img_lvpanel." + name, shown);
        if (shown) badge.image("img_lvpanel." + name, engine::format("lvinfo_num_%s_%d.png", green ? "g" : "w", value % 10));
    };
    digit("img_num", row.level < 10, row.level);
    digit("img_tens1", row.level >= 10, row.level / 10);
    digit("img_tens2", row.level >= 10, row.level);
}

void BuildingUnit::updateStars()
{
    const PanelPart badge(*this, displays().level);
    const DefenceData* defence =
        m_conf.buildingClass == BuildingClass::Defence ? MainCityModel::Instance()->getDefenceBuilding(m_uuid) : nullptr;
    const ConfStarLevelIcon* icon = defence ? starIconOf(defence->starLevelId) : nullptr;
    badge.visible("node_star", icon && icon->starLevel > 0);
    if (!icon || icon->starLevel <= 0) return;
    showStars(badge.node("node_star"), icon->starLevel, icon->starIcon + "_b.png");
    auto* ground = badge.find<engine::Sprite>("node_star.star_bg");
    if (!ground) return;
    engine::Rect rect = ground->textureRect();
    if (displays().starsWidth == 0) displays().starsWidth = rect.width;
    rect.width = displays().starsWidth * static_cast<float>(std::min(icon->starLevel, kStars)) / kStars;
    ground->setTextureRect(rect);
}

const ConfStarLevelIcon* starIconOf(int32_t starLevelId)
{
    const auto* level = rowOf<ConfBuildStarLevel>(starLevelId);
    return rowOf<ConfStarLevelIcon>(level ? level->starLevel + 1 : 1);
}

void showStars(engine::Node* stars, int count, const std::string& image)
{
    for (int star = 1; star <= kStars; ++star) {
        const std::string name = "icon_star_small_" + std::to_string(star);
        DisplayUtil::SetNodeVisible(stars, name, star <= count);
        if (star <= count) DisplayUtil::SetImg(stars, name, image);
    }
}

// ---- Marks and plates

void BuildingUnit::updateSpeedBuffer()
{
    BuildingDisplays& signs = displays();
    if (m_data && homeCity() && BufferModel::Instance()->isHaveBuffer(m_uuid))
        BuildingDisplays::hang(signs.speed, "csd/building/building_ui_speed.csb", signs.root);
    else BuildingDisplays::remove(signs.speed);
}

void BuildingUnit::showBloodbar()
{
    BuildingDisplays& signs = displays();
    BuildingDisplays::remove(signs.blood);
    if (!BuildingDisplays::hang(signs.blood, "csd/building/building_ui_hp.csb", signs.root, {0, headHeight()})) return;
    setState(BuildingStatus::Damaged);
    using namespace engine::actions;
    const auto fill = [bar = getNodeByVarStr("m_blood_bar")](float percent) { DisplayUtil::SetLoadingBarValue(bar, percent); };
    fill(0);
    signs.blood->runAction(sequence({value(static_cast<float>(m_conf.regenTime), 0, 100, fill), removeSelf()}));
}

void BuildingUnit::showStatueStength(bool shown)
{
    BuildingDisplays& signs = displays();
    if (shown)
        BuildingDisplays::hang(signs.statueStrength, "csd/building/building_ui_statue_strength.csb", signs.root, {0, kStatuePanelHeight});
    BuildingDisplays::show(signs.statueStrength, shown);
}

void BuildingUnit::showSerialNumber(int32_t number, bool visible)
{
    hangSerialNumber("csd/building/building_ui_serialnum.csb", number, visible);
}

// At the left corner of its footprint. A plate that is there stays as it is.
void BuildingUnit::hangSerialNumber(const char* layout, int32_t number, bool visible)
{
    const auto* row = rowOf<ConfHardstandNum>(number);
    const Vec2 corner(-m_conf.width * MapConfig::m_cellWidth / 2, MapConfig::m_cellHeight - m_conf.height * MapConfig::m_cellHeight / 2);
    BuildingDisplays::Sign& plate = displays().serialNumber;
    if (!row || !BuildingDisplays::hang(plate, layout, this, MapUtils::isometricToNormal(corner), kPlateZ)) return;
    plate->setVisible(visible);
    DisplayUtil::SetTextString(plate, "txt", row->romanNum);
}

void BuildingUnit::showHeroDefend(engine::Node* node)
{
    if (!node || !displays().root) return;
    node->setPositionY(headHeight());
    displays().root->addChild(node);
}

void BuildingUnit::hangLoad()
{
    BuildingDisplays::hangHidden(displays().addActor, "csd/building/building_ui_addActor.csb", displays().root);
}

void BuildingUnit::setAddAcorInfo(int32_t count, int32_t actorSn)
{
    BuildingDisplays& signs = displays();
    if (actorSn != 0) hangLoad();
    BuildingDisplays::show(signs.addActor, actorSn != 0);
    if (actorSn == 0) return;
    const PanelPart sign(*this, signs.addActor);
    if (const auto* row = rowOf<ConfActor>(actorSn)) sign.image("Image_1", "army_head_" + std::to_string(row->icon) + ".png");
    sign.format("Text_1", "common_x_num", count);
}

} // namespace varn
