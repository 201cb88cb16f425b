/*
 * Fills and shows the small sign of text lines that hangs over a building in the city. The base
 * view loads the layout, keeps it hidden, and places and fades it; the two derived views write its
 * lines from a building's record, one for statues and one for scouted buildings. One sign serves
 * building after building, so each fill has to undo what the last one left shown. The scouting
 * view also runs one countdown, which its damage and effect steps share along with the line txt_3.
 */
#include "game/city/scene/InfoViews.h"

#include "engine/node/Actions.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/scene/BaseCity.h"
#include "game/city/unit/UnitConfig.h"
#include "game/config/ConfBaptizeColour.h"
#include "game/config/ConfBaptizeEffect.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfDecoBaptizeColour.h"
#include "game/config/ConfEffectType.h"
#include "game/config/ConfSecondAttribute.h"
#include "game/config/ConfSparAttribute.h"
#include "game/config/ConfSparStrengthen.h"
#include "game/config/ConfStarLevelIcon.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/event/Time.h"
#include "game/model/Records.h"
#include "game/model/Types.h"
#include "game/ui/PanelPart.h"

namespace varn {

namespace {

constexpr float kFadeSeconds = 0.3f;
constexpr engine::Color3B kPlain{255, 255, 255}, kBonusColor{255, 168, 0};
constexpr const char* kAttributeLines[] = {"txt_level", "txt_1", "txt_2"};
constexpr int32_t kExcellent = 2, kPerfect = 3; // grades of statues
constexpr const char* kSecret = "????";

// What an effect does, in words; stronger while that row of ConfSparStrengthen holds.
std::string effectText(int32_t effectType, int32_t value, int32_t strengthenId)
{
    // Without a row for strengthenId, 0 included, the value stays as it is: 15 with a coefficient
    // of 1.5 gives 22, without one 15. An unknown effect gives an empty text.
    const auto* effect = rowOf<ConfEffectType>(effectType);
    if (const auto* stronger = rowOf<ConfSparStrengthen>(strengthenId))
        value = truncated(static_cast<float>(value) * stronger->coefficient);
    return effect ? engine::format(effect->effectInfo, value) : std::string();
}

// By how near the value comes to the best of its grade.
engine::Color3B colorOf(const ConfSecondAttribute& attribute, int32_t value, int32_t grade)
{
    const int32_t best = grade == kExcellent ? attribute.excellentMax3 : grade == kPerfect ? attribute.perfectMax3 : 10;
    // Both sides are multiplied out instead of dividing, so no fraction is lost, and in 64 bits so
    // that nothing overflows. The lower bound is excluded and the upper included: with a best of
    // 40, a value of 30 gives 3000, which fits a row of 50 to 75 (2000 to 3000) but not one that
    // begins at 75. What fits no row stays plain.
    const int64_t hundredfold = int64_t{value} * 100;
    const auto* range = firstRow<ConfDecoBaptizeColour>([&](const ConfDecoBaptizeColour& row) {
        return row.desoGrade == grade && int64_t{row.attributeMin} * best < hundredfold && hundredfold <= int64_t{row.attributeMax} * best;
    });
    const auto* color = range ? rowOf<ConfBaptizeColour>(range->colourID) : nullptr;
    return color ? engine::Color3B(color->colourR, color->colourG, color->colourB) : kPlain;
}

// Of the first three; 0 when they differ, or one is missing.
int equalAttributes(const std::vector<DecoData::SecondAttribute>& attributes)
{
    if (attributes.size() < 3) return 0;
    const int32_t a = attributes[0].id, b = attributes[1].id, c = attributes[2].id;
    if (a == 0 || b == 0 || c == 0) return 0;
    // 7, 7, 7 gives 3; 7, 9, 7 gives 2; 7, 8, 9 gives 0.
    return a == b && b == c ? 3 : a == b || b == c || a == c ? 2 : 0;
}

} // namespace

InfoView::InfoView(engine::Node& city, const char* path) : m_layout(DisplayUtil::CsbnodeByName(path))
{
    if (!m_layout) return;
    // As a child of the city, the sign takes its position in the city's coordinates.
    city.addChild(m_layout, static_cast<int>(MapLayer::Top));
    m_layout->setVisible(false);
}

PanelPart InfoView::lines() const { return PanelPart(*m_layout, m_layout).part("node_info"); }

void InfoView::showAt(const engine::Vec2& position, bool fade)
{
    // A fade-out still running ends by hiding the sign, and would take away the one shown now. It
    // may also have left the opacity low, so that is set anew in both cases.
    m_layout->stopAllActions();
    m_layout->setPosition(position);
    m_layout->setVisible(true);
    m_layout->setOpacity(fade ? 0 : 255);
    if (fade) m_layout->runAction(engine::actions::fadeIn(kFadeSeconds));
}

void InfoView::fadeOut()
{
    using namespace engine;
    m_layout->stopAllActions();
    // Hiding waits for the end of the fade, so a sign that is fading still counts as visible.
    if (m_layout->isVisible()) m_layout->runAction(actions::sequence({actions::fadeOut(kFadeSeconds), actions::hide()}));
}

// ---- Statues

bool DecoInfoView::tellsOf(const BuildingData* record) { return record && rowOf<ConfDeco>(record->confid); }

void DecoInfoView::fill(const BuildingData& record)
{
    const PanelPart sign = lines();
    // Lines come back only where there is something to say; txt_level holds the first attribute
    // here, not a level.
    for (const char* line : {"txt_level", "txt_1", "txt_2", "txt_3"}) sign.visible(line, false);
    const auto* statue = dynamic_cast<const DecoData*>(&record);
    const auto* row = statue ? rowOf<ConfDeco>(record.confid) : nullptr;
    const auto* attribute = row ? rowOf<ConfSparAttribute>(statue->attributeId) : nullptr;
    const UnitConfig conf = UnitConfig::getUnitConfigBySn(record.confid, 0);
    if (attribute) sign.plain("txt_name", effectText(attribute->effectTypeId, attribute->effectNum, statue->strengthenId));
    else sign.format("txt_name", "building_detail_title", conf.name, conf.level);
    if (!row) return;

    // Each attribute keeps the line of its own index, so one without a row leaves a gap and the
    // next does not move up.
    for (size_t k = 0; k < std::min(statue->secondAttributes.size(), std::size(kAttributeLines)); ++k) {
        const DecoData::SecondAttribute& held = statue->secondAttributes[k];
        const auto* second =
            firstRow<ConfSecondAttribute>([&](const ConfSecondAttribute& each) { return each.secondAttributeID == held.id; });
        if (!second) continue;
        sign.visible(kAttributeLines[k], true);
        sign.plain(kAttributeLines[k], engine::format("%s%d%%", second->attributeName, held.value));
        sign.color(kAttributeLines[k], colorOf(*second, held.value, row->grade));
    }
    const int equal = equalAttributes(statue->secondAttributes);
    const ConfBaptizeEffect* bonus = nullptr; // the last one counts
    for (const auto& [sn, each] : ConfBaptizeEffect::m_rows)
        if (each.attributeSameNum == equal) bonus = &each;
    // Equal is 0 when nothing matches, and then even a row for 0 would bring no bonus.
    if (equal == 0 || !bonus) return;
    sign.visible("txt_3", true);
    sign.format("txt_3", "deco_seconde_attribute_plus", equal, bonus->extraAddattribute);
    sign.color("txt_3", kBonusColor);
}

// ---- Scouting

ScoutInfoView::ScoutInfoView(engine::Node& city)
    : InfoView(city, "csd/building/building_ui_view.csb"), m_countdown(CountdownNode::create()), m_nTimeBase(Time::Instance()->getSeconds())
{
    city.addChild(m_countdown);
}

void ScoutInfoView::fill(const BuildingData& record)
{
    const UnitConfig conf = UnitConfig::getUnitConfigBySn(record.confid, record.id);
    // The callback of the building shown before would otherwise write its effect into this sign.
    m_countdown->stop();
    m_countdown->setUpdataCallBack(nullptr);
    lines().visible("txt_3", false);
    // The order counts: the effect replaces the level that the name has put into txt_level, and
    // its countdown takes over from that of the damage.
    showName(conf);
    showDamage(conf, record);
    showEffect(conf);
    if (conf.buildingType1 != BuildingType::Dome) return;
    // Comes last, over the real values written above.
    for (const char* line : {"txt_name", "txt_level", "txt_1", "txt_2"}) lines().plain(line, kSecret);
}

void ScoutInfoView::showName(const UnitConfig& conf)
{
    const PanelPart sign = lines();
    const std::string level = LangManager::Instance()->getFormatStr("scout_tips_level", conf.level);
    // With stars, the level follows the name on one line and its own line is hidden.
    const bool hasStars = conf.buildingClass == BuildingClass::Defence && conf.buildingType1 != BuildingType::Dome;
    sign.plain("txt_name", hasStars ? conf.name + " " + level : conf.name);
    sign.plain("txt_level", level);
    sign.visible("txt_level", !hasStars);
    sign.format("txt_1", "scout_tips_hp", conf.hp);
    engine::Node* stars = DisplayUtil::GetChildByName(layout(), "node_star");
    const ConfStarLevelIcon* icon = hasStars ? starIconOf(conf.starLevelId) : nullptr;
    if (stars) stars->setVisible(icon);
    if (icon) showStars(stars, icon->starLevel, icon->starIcon + ".png");
}

void ScoutInfoView::showDamage(const UnitConfig& conf, const BuildingData& record)
{
    const auto* defence = dynamic_cast<const DefenceData*>(&record);
    const double base = conf.damage1 > 0 ? conf.damage1 : conf.damage2;
    // What the server tells of a powered-up defence has all bonuses in it.
    const bool powered = defence && countDown("scout_tips_power_time", defence->strengthenTime.told());
    lines().visible("txt_2", base > 0);
    // The percentage is taken of the base alone: 200 with 30 added and 10 percent gives 200 + 30 +
    // 20 = 250; powered up, it stays 200.
    lines().format("txt_2", "scout_tips_damage", truncated(powered ? base : base + conf.atkValueAdd + base * conf.atkAdd / 100));
}

void ScoutInfoView::showEffect(const UnitConfig& conf)
{
    const auto* attribute = rowOf<ConfSparAttribute>(conf.attributeId);
    lines().visible("txt_1", !attribute);
    // Type and value come from the same source: the building's own effect first, the attribute's
    // only when there is none.
    const int32_t type = conf.effectType != 0 || !attribute ? conf.effectType : attribute->effectTypeId;
    const int32_t value = conf.effectType != 0 || !attribute ? conf.effectValue : attribute->effectNum;
    if (type == 0) return;
    // The countdown starts only if the strengthening has a row; once its time is over, the plain
    // value is shown.
    const bool stronger = rowOf<ConfSparStrengthen>(conf.strengthenId) && countDown("statue_strength_time_tip", conf.leftTime);
    lines().plain("txt_level", effectText(type, value, stronger ? conf.strengthenId : 0));
    // When time runs out with the sign still up, the text falls back to the unstrengthened value.
    m_countdown->setUpdataCallBack([this, type, value](float remaining, float) {
        if (remaining > 0) return;
        lines().plain("txt_level", effectText(type, value, 0));
        lines().visible("txt_3", false);
    });
}

bool ScoutInfoView::countDown(const char* key, int64_t milliseconds)
{
    // Spans count from when this view was made, in whole seconds: made at 1000, a span of 90500 ms
    // still runs at 1089 and is over at 1090. Then txt_3 is left alone, so fill hides it
    // beforehand.
    if (m_nTimeBase + milliseconds / 1000 <= Time::Instance()->getSeconds()) return false;
    lines().visible("txt_3", true);
    m_countdown->start(lines().node("txt_3"), nullptr, 0, LangManager::Instance()->getStr(key), CountdownNode::ECountdownFormatType::Words,
                       m_nTimeBase, saturated(milliseconds / 1000));
    return true;
}

} // namespace varn
