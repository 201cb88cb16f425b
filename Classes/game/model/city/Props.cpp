// The property lines of the detail and upgrade panels: icon, name, and a number with what the next level adds.
//
// A row lists up to ten attributes; each has its line, node_1, node_2 ..., and a line that an attribute does not
// need is offered to the next one. The tables below tell which value an attribute shows and what adds to it.
#include "engine/base/Format.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorAttributeInfo.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBuildAttributeInfo.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuildSuperWeaponLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillAttributeInfo.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTacticalUpgrade.h"
#include "game/config/ConfTechnology.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/BufferModel.h"
#include "game/model/city/Breakdown.h"
#include "game/model/city/MainCityModel.h"

#include <city.pb.h>
#include <tech.pb.h>

#include <algorithm>
#include <cmath>

namespace varn {

namespace {

// Names for the attributes that the code below singles out by hand; 16 and 17 get theirs inside
// breakDownBuilding, and the tables use bare numbers for the rest. Skills, units and buildings
// share one numbering, so 14 reads damage1 for a skill or a unit and damage for a building.
enum Attribute : int32_t {
    HitPoints = 1,
    Damage = 14,
    Experience = 15,
    AttackTarget = 36,
    ItemOfUpgrade = 44,
    AllowedLevels = 45,
    SeaGoldStock = 49,
    SeaOilStock = 50,
    SuperWeaponLevels = 60,
    RunSpeed = 68,
};

// A plain function pointer, so a table of these needs no allocation and can be constexpr.
template <class Row>
using Value = float (*)(const Row&);
// The tables write of<&ConfSkill::damage1> without naming Row: it is deduced from the Value<Row>
// that the pointer is assigned to, so a member of another row type does not compile there. A whole
// number above 16777216 may be rounded, since that is as far as float counts exactly.
template <auto Member, class Row>
float of(const Row& row)
{
    return static_cast<float>(row.*Member);
}

// Pairs an attribute number with the reader of its column. An attribute without such a pair is
// shown as 0 by the skill and unit code.
template <class Row>
struct Line {
    int32_t attribute;
    Value<Row> value;
};

// Several attributes may read one column: 14, 27 and 30 all show damage1, and differ only in the
// name and icon that their attribute row brings. Experience and AllowedLevels are absent because
// setupSkillPropertyValue answers them before it looks here.
constexpr Line<ConfSkill> kSkillLines[] = {
    {14, of<&ConfSkill::damage1>},         {20, of<&ConfSkill::damage2>},         {23, of<&ConfSkill::skillPersist>},
    {24, of<&ConfSkill::specEffectParam>}, {25, of<&ConfSkill::specEffectParam>}, {26, of<&ConfSkill::costPoint>},
    {27, of<&ConfSkill::damage1>},         {28, of<&ConfSkill::effectRange>},     {29, of<&ConfSkill::skillPersist>},
    {30, of<&ConfSkill::damage1>},         {32, of<&ConfSkill::damage2>},         {41, of<&ConfSkill::addPoint>},
    {46, of<&ConfSkill::addRange>},        {47, of<&ConfSkill::shield>},          {48, of<&ConfSkill::damagePerHit>},
};

// The lines for HitPoints, Damage and RunSpeed must stay: breakDownUnit uses what lineOf finds for
// them without a null check.
constexpr Line<ConfActor> kActorLines[] = {
    {HitPoints, of<&ConfActor::hp>},       {Damage, of<&ConfActor::damage1>},    {20, of<&ConfActor::damage2>},
    {21, of<&ConfActor::trainingCost>},    {22, of<&ConfActor::trainingCost2>},  {23, of<&ConfActor::persist>},
    {25, of<&ConfActor::specEffectParam>}, {34, of<&ConfActor::population>},     {35, of<&ConfActor::trainingTime>},
    {37, of<&ConfActor::trainingTime>},    {RunSpeed, of<&ConfActor::runSpeed>},
};

// The pair of keys under which BufferModel is asked for one bonus; the answer carries both a
// percentage and a flat value.
struct Buff {
    int32_t buffClass;
    int32_t effect;
};
std::vector<Buff> buffsOf(int32_t effect) { return {{BuffClass::Statue, effect}, {BuffClass::Player, effect}}; }
// Gives four entries: the statue and player buffs of this one output, then the same two for
// AllOutput. Their percentages are summed later, so 10 from one and 5 from another make 15, not 10
// compounded with 5.
std::vector<Buff> outputBuffsOf(int32_t effect)
{
    std::vector<Buff> buffs = buffsOf(effect);
    for (const Buff& buff : buffsOf(BuffEffect::AllOutput)) buffs.push_back(buff);
    return buffs;
}

// Describes where the number of a building attribute comes from and what raises it. Both the panel
// text and the breakdown read it, so a buff added to a line shows up in both.
struct BuildingLine {
    int32_t attribute;
    Value<ConfBuilding> value; // or a storage
    // Read only when value is null; it is then the currency whose storage getStorageValueById
    // looks up for the row.
    int32_t storedCurrency = 0;
    std::vector<Buff> buffs = {};
    // None makes buildingValueText skip the technology percentage.
    int32_t tech = MilitaryTech::None;
};

// Each line either has a value or leaves it null and names a currency, as 10 to 13, 39 and 40 do.
// Experience, ItemOfUpgrade, AllowedLevels, the two sea stocks and SuperWeaponLevels have no line,
// since setupBuildingPropertyValue answers them in its switch.
const BuildingLine kBuildingLines[] = {
    {HitPoints, of<&ConfBuilding::hp>, 0, buffsOf(BuffEffect::BuildingHitPoints), MilitaryTech::BuildingHitPoints},
    {2, of<&ConfBuilding::resourcePerHour>, 0, outputBuffsOf(BuffEffect::GoldOutput), MilitaryTech::GoldOutput},
    {3, of<&ConfBuilding::resourcePerHour>, 0, outputBuffsOf(BuffEffect::OilOutput)},
    {4, of<&ConfBuilding::resourcePerHour>, 0, outputBuffsOf(BuffEffect::CrystalOutput)},
    {5, of<&ConfBuilding::resourcePerHour>, 0, outputBuffsOf(BuffEffect::SteelOutput), MilitaryTech::SteelOutput},
    {6, of<&ConfBuilding::resourceMax>},
    {7, of<&ConfBuilding::resourceMax>},
    {8, of<&ConfBuilding::resourceMax>},
    {9, of<&ConfBuilding::resourceMax>},
    {10, nullptr, CurrencyType::Gold, {{BuffClass::Player, BuffEffect::Storage}}},
    {11, nullptr, CurrencyType::Oil, {{BuffClass::Player, BuffEffect::Storage}}},
    {12, nullptr, CurrencyType::Crystal},
    {13, nullptr, CurrencyType::Steel, {{BuffClass::Player, BuffEffect::Storage}}},
    {Damage, of<&ConfBuilding::damage>, 0, buffsOf(BuffEffect::BuildingDamage), MilitaryTech::BuildingDamage},
    {16, of<&ConfBuilding::housingSpace>},
    {17, of<&ConfBuilding::reservePercentage>},
    {18, of<&ConfBuilding::commandPoint>, 0, buffsOf(BuffEffect::CommandPoints)},
    {19, of<&ConfBuilding::radarRange>},
    {23, of<&ConfBuilding::paralysisTime>},
    {38, of<&ConfBuilding::resourcePerHour>, 0, buffsOf(BuffEffect::PowerOutput)},
    {39, nullptr, CurrencyType::Load},
    {40, nullptr, CurrencyType::Power},
    {43, of<&ConfBuilding::statueMaxNum>, 0, {{BuffClass::Player, BuffEffect::StatuePlaces}}},
};

// Of the selected tower, if it has that row: the panels know no more of it.
int32_t powerUpOf(const ConfBuilding& row)
{
    const MainCityModel& city = *MainCityModel::Instance();
    const DefenceData* tower = city.getDefenceBuilding(city.getCurrentSelectBuildingId());
    // The row must be the very level the selected tower has now. Asked about the next level's row,
    // this gives 0 even while the tower is strengthened, which is why callers ask about the
    // present level.
    return tower && tower->confid == row.sn && tower->strengthenTime.left() > 0 ? tower->strengthenLevel : 0;
}

// Power-ups 1 to 3 replace the damage rather than add to it. A raised value of 0 or less counts as
// not set: with powerUp 2 and alt2Damage 0 the result is the plain damage, as it is for a powerUp
// outside 1 to 3.
float damageOf(const ConfBuilding& row, int32_t powerUp)
{
    const int32_t raised = powerUp == 1 ? row.alt1Damage : powerUp == 2 ? row.alt2Damage : powerUp == 3 ? row.alt3Damage : 0;
    return raised > 0 ? static_cast<float>(raised) : row.damage;
}

// Returns a pointer into the table itself, or null when the attribute has no line. The first match
// wins, so a second line for the same attribute would never be reached.
template <class Lines>
auto lineOf(const Lines& lines, int32_t attribute)
{
    const auto it = std::find_if(std::begin(lines), std::end(lines), [&](const auto& line) { return line.attribute == attribute; });
    return it == std::end(lines) ? nullptr : &*it;
}

// The order of the columns is the order of the lines on the panel. Unused columns are not filtered
// out here; callers skip a number when the lookup of its attribute row gives null.
template <class Row>
std::vector<int32_t> attributesOf(const Row& row)
{
    return {row.attributeInfo1, row.attributeInfo2, row.attributeInfo3, row.attributeInfo4, row.attributeInfo5,
            row.attributeInfo6, row.attributeInfo7, row.attributeInfo8, row.attributeInfo9, row.attributeInfo10};
}

// At the last level this returns the row it was given, not a copy. Callers rely on that twice:
// they compare addresses to learn whether there is a next level, and the difference between the
// two rows comes out as 0.
template <class Row>
const Row& nextOf(const Row& row)
{
    const Row* next = rowOf<Row>(row.nextLevelSn);
    return next ? *next : row;
}

std::string linePath(const std::string& path, int32_t line) { return engine::format("%s.node_%d", path, line); }

// With its parts for an attribute, whatever a description left there.
void clearLine(engine::Node* node, const std::string& line, bool shown)
{
    DisplayUtil::SetNodeVisible(node, line, shown);
    // A line that last held a description has these three parts hidden, so they are switched back
    // on each time, even when the line as a whole is being hidden.
    for (const char* part : {".icon_prop", ".txt_name", ".txt_num"}) DisplayUtil::SetNodeVisible(node, line + part, true);
    if (engine::Node* description = DisplayUtil::findOptional(node, line + ".txt_other")) description->setVisible(false);
}

// Lines count from 1. The panels are reused for other rows, so each setup method calls this first
// and then shows only the lines it fills.
void hideLines(engine::Node* node, const std::string& path, int32_t count)
{
    for (int32_t line = 1; line <= count; ++line) clearLine(node, linePath(path, line), false);
}

// Fills the name and icon but leaves the number alone, so a caller has to set the number
// afterwards or the one from the previous use stays.
template <class AttributeRow>
void showLine(engine::Node* node, const std::string& line, const AttributeRow& attribute)
{
    clearLine(node, line, true);
    DisplayUtil::SetTextString(node, line + ".txt_name", attribute.info);
    DisplayUtil::SetImg(node, line + ".icon_prop", attribute.image + ".png");
}

void showNumber(engine::Node* node, const std::string& line, const std::string& text)
{
    DisplayUtil::SetTextString(node, line + ".txt_num", text);
}

// "+5", and no line for a level that brings nothing because there is none.
void showGain(engine::Node* node, const std::string& line, bool hasNext, int32_t gain)
{
    DisplayUtil::SetNodeVisible(node, line, hasNext);
    if (hasNext) showNumber(node, line, "+" + std::to_string(gain));
}

// Called after showLine, so shown = false hides a line whose name and icon are already filled in.
void showAllowedLevels(engine::Node* node, const std::string& line, int32_t levels, bool shown)
{
    DisplayUtil::SetNodeVisible(node, line, shown);
    showNumber(node, line, std::to_string(levels));
}

msg::DBuffInfo buffOf(const Buff& buff) { return BufferModel::Instance()->getBuffInfoByType(buff.buffClass, buff.effect); }

// What the worn skin adds to a unit, as the scripts reckon it.
struct SkinBonus {
    int32_t damage = 0;
    int32_t hitPoints = 0;
    int32_t speed = 0;
};
// Asks the scripts through an event and reads back a comma-separated text in the order damage, hit
// points, speed. An answer of "12,30,5" gives 12, 30 and 5; "12,30" leaves speed at 0; "12" alone
// counts as no bonus at all.
SkinBonus skinBonusOf(const ConfActor& unit)
{
    const std::string sn = std::to_string(unit.sn.getVal());
    // The cast gives null both for no answer and for an answer that is not a string, and either
    // way the pieces stay empty and the bonus is zero.
    const auto* answer = dynamic_cast<engine::StringObject*>(
        ScriptEventManager::Instance()->dispatchEventCallback("CAL_ACTOR_SKIN_CALLBACK", {{"14", sn}, {"1", sn}, {"68", sn}}));
    const std::vector<std::string> pieces = answer ? StringUtil::Split(answer->text(), ",") : std::vector<std::string>();
    if (pieces.size() < 2) return {};
    return {StringUtil::ParseInt(pieces[0]), StringUtil::ParseInt(pieces[1]), pieces.size() > 2 ? StringUtil::ParseInt(pieces[2]) : 0};
}

} // namespace

// Takes two steps: the record held for the type gives the id of a ConfTechnology row, and the
// effectNum of that row is the percentage. A missing record or row counts as 0, so the result can
// be added without a check.
float MainCityModel::militaryTechPercent(int32_t technologyType) const
{
    const msg::DMilitaryTech* tech = recordOf(m_militaryTechs, technologyType);
    const auto* row = tech ? rowOf<ConfTechnology>(tech->id()) : nullptr;
    return row ? static_cast<float>(row->effectNum) : 0;
}

// ---- Skills

bool MainCityModel::setupSkillPropertyValue(Node* node, Path line, const ConfSkillAttributeInfo* attribute, const ConfSkill* skill,
                                            bool showDelta, const ConfTacticalUpgrade* upgrade) const
{
    // Leaves before showLine, so the line stays as hidden as hideLines left it.
    if (!showDelta && attribute->sn == AllowedLevels) return false;
    showLine(node, line, *attribute);
    // With an upgrade the comparison is against the skill row that the upgrade names, not against
    // nextLevelSn. If that row does not exist, next falls back to the skill itself and the gain is
    // 0.
    const auto* upgraded = upgrade ? rowOf<ConfSkill>(upgrade->sn) : &nextOf(*skill);
    const ConfSkill& next = upgraded ? *upgraded : *skill;
    const bool hasNext = &next != skill;
    if (attribute->sn == Experience) {
        showGain(node, line, hasNext, next.upgradeExp);
    } else if (attribute->sn == AllowedLevels) {
        const int32_t levels = hasNext ? getSkillUpgradeNum(skill) : 0;
        showAllowedLevels(node, line, levels, levels != 0);
    } else {
        const auto* shown = lineOf(kSkillLines, attribute->sn);
        const float now = shown ? shown->value(*skill) : 0;
        // Passes the present value and the difference, not the next value: with damage1 at 100 now
        // and 120 next, it hands over 100 and 20.
        showNumber(node, line, getShowAddPropertyStr(attribute->sn, now, shown ? shown->value(next) - now : 0, showDelta, false));
    }
    return true;
}

void MainCityModel::setupSkillPropertyNode(Node* node, Path path, const ConfSkill* skill, bool showDelta, bool withExtra,
                                           const ConfTacticalUpgrade* upgrade) const
{
    // Done before the null check, so a call without a skill leaves an empty panel instead of the
    // lines of the last one.
    hideLines(node, path, 10);
    if (!skill) return;
    const auto* upgraded = upgrade ? rowOf<ConfSkill>(upgrade->sn) : nullptr;
    int32_t line = 1;
    // When an upgrade is given and its row exists, that row decides which attributes are listed,
    // while the present values are still read from skill.
    for (const int32_t sn : attributesOf(upgraded ? *upgraded : *skill))
        if (const auto* attribute = getConfSkillAttributeInfo(sn, withExtra))
            setupSkillPropertyValue(node, linePath(path, line++), attribute, skill, showDelta, upgrade);
    // Descriptions take the lines after the attributes and use only txt_other; the other three
    // parts are hidden here and restored by clearLine on the next use. The loop goes over
    // pointers, so the texts are not copied.
    for (const std::string* text : {&skill->special1Desc, &skill->special2Desc, &skill->special3Desc, &skill->special4Desc}) {
        if (text->empty()) continue;
        const std::string at = linePath(path, line++);
        DisplayUtil::SetNodeVisible(node, at, true);
        for (const char* hidden : {".icon_prop", ".txt_num", ".txt_name"}) DisplayUtil::SetNodeVisible(node, at + hidden, false);
        DisplayUtil::SetNodeVisible(node, at + ".txt_other", true);
        DisplayUtil::SetTextString(node, at + ".txt_other", *text);
    }
}

// ---- Units

bool MainCityModel::setupActorPropertyValue(Node* node, Path line, const ConfActorAttributeInfo* attribute, const ConfActor* unit,
                                            bool showDelta, bool plainValues) const
{
    if (!showDelta && attribute->sn == AllowedLevels) return false;
    showLine(node, line, *attribute);
    constexpr int32_t kTwoStageUnit = 16;
    // Has to follow showLine, which has just written the ordinary name into the same label. Only
    // the name changes; the number is still reckoned as damage.
    if (unit->category == kTwoStageUnit && attribute->sn == Damage)
        DisplayUtil::SetTextString(node, line + ".txt_name", LangManager::Instance()->getStr("hp_second"));
    constexpr int32_t kUnitTip = 1;
    // The click comes long after this call, so the listener keeps copies of the plain numbers
    // instead of pointers to the rows.
    DisplayUtil::AddClickEventListener(node, line + ".btn_info", [attributeSn = attribute->sn, sn = unit->sn.getVal(), plainValues](auto*) {
        onPropertyTip(nullptr, attributeSn, sn, kUnitTip, 0, -1, plainValues);
    });

    const ConfActor& next = nextOf(*unit);
    // These three are not reckoned from kActorLines and return here, before skin, star, technology
    // and buffs come into play.
    switch (attribute->sn) {
    case Experience: showGain(node, line, &next != unit, next.upgradeExp); return true;
    case AttackTarget: showNumber(node, line, unit->attackTargetText); return true;
    case AllowedLevels: {
        const int32_t levels = getActorUpgradeNum(unit);
        showAllowedLevels(node, line, levels, levels > 0);
        return true;
    }
    default: break;
    }

    float skin = 0;
    float percent = 0;
    msg::DBuffInfo buff;
    if (attribute->sn == HitPoints || attribute->sn == Damage) {
        const bool health = attribute->sn == HitPoints;
        if (const ConfStarLevel* star = getStarLevelData(unit->category))
            percent = static_cast<float>(health ? star->hitpointsAdd : star->damageAdd);
        const auto* type = rowOf<ConfActorType>(unit->category);
        const bool amphibious = type && type->landSea == 1;
        // plainValues leaves out technology and skin but keeps stars and the player's buff. A unit
        // whose type row is missing does not count as amphibious, so technology is added for it.
        if (!plainValues && !amphibious) percent += militaryTechPercent(health ? MilitaryTech::UnitHitPoints : MilitaryTech::UnitDamage);
        if (!plainValues) skin = static_cast<float>(health ? skinBonusOf(*unit).hitPoints : skinBonusOf(*unit).damage);
        buff = buffOf({BuffClass::Player, health ? BuffEffect::UnitHitPoints : BuffEffect::UnitDamage});
    } else if (attribute->sn == RunSpeed) {
        skin = static_cast<float>(skinBonusOf(*unit).speed);
    }
    const auto* shown = lineOf(kActorLines, attribute->sn);
    // The skin is added before the percentages, the flat buff value after them, and adding 0.5
    // before cutting off rounds to the nearest whole number. With 1000 hit points, a skin of 50,
    // 25 percent in all and a buff value of 20, 1050 becomes 1312.5, then 1332.5, and 1333 is
    // shown.
    const auto valueIn = [&](const ConfActor& row) {
        const float value = (shown ? shown->value(row) : 0) + skin;
        return std::trunc(
            0.5f + value * (1 + (percent + static_cast<float>(buff.addpercentage())) / 100) + static_cast<float>(buff.addvalue()));
    };
    // Both levels are rounded before the subtraction, so the shown value plus the shown gain is
    // exactly what the next level will show.
    const float now = valueIn(*unit);
    showNumber(node, line, getShowAddPropertyStr(attribute->sn, now, valueIn(next) - now, showDelta, false));
    return true;
}

// Returns the number of the first free line, so the caller can go on below: 4 after three used
// lines, and 1 when there is no unit.
int32_t MainCityModel::setupActorPropertyNode(Node* node, Path path, const ConfActor* unit, bool showDelta, bool withExtra,
                                              bool plainValues) const
{
    hideLines(node, path, 12);
    int32_t line = 1;
    if (!unit) return line;
    const std::vector<int32_t> attributes = attributesOf(*unit);
    for (size_t i = 0; i < attributes.size(); ++i) {
        const auto* attribute = getConfActorAttributeInfo(attributes[i], withExtra);
        if (!attribute || !setupActorPropertyValue(node, linePath(path, line), attribute, unit, showDelta, plainValues)) continue;
        // The first six and the last three free their line by different rules, the seventh keeps it.
        const bool stays =
            i < 6 ? !actorPropertyCanShow(unit, attribute) : i == 6 || attribute->sn != AllowedLevels || getActorUpgradeNum(unit) > 0;
        // Without this step the next attribute is written to the same line, where showLine
        // replaces the name and icon. Among the first six, an attribute frees its line when
        // actorPropertyCanShow returns true.
        if (stays) ++line;
    }
    // Weapons come before specials, and the last argument tells the two kinds apart. An empty text
    // takes no line, so the descriptions close up.
    for (const std::string* text : {&unit->weapon1Desc, &unit->weapon2Desc})
        if (!text->empty()) setArmyWeaponOrSpecialDesc(node, linePath(path, line++), *text, true);
    for (const std::string* text : {&unit->special1Desc, &unit->special2Desc, &unit->special3Desc, &unit->special4Desc})
        if (!text->empty()) setArmyWeaponOrSpecialDesc(node, linePath(path, line++), *text, false);
    return line;
}

// ---- Buildings

// The number of a building's line: what stands in the row, raised by buffs, then by everything else in percent.
// Heroes and traits raise both levels by what they add to the present one.
std::string MainCityModel::buildingValueText(int32_t attribute, const ConfBuilding& level, const ConfBuilding& next, int32_t starPercent,
                                             bool showDelta) const
{
    const BuildingLine* shown = lineOf(kBuildingLines, attribute);
    // The power-up is read once from the present level and used for both rows, because powerUpOf
    // would give 0 for the next one and the gain would then compare strengthened with plain
    // damage.
    const auto valueIn = [&, powerUp = powerUpOf(level)](const ConfBuilding& row) {
        if (!shown) return 0.0f;
        if (attribute == Damage) return damageOf(row, powerUp);
        return shown->value ? shown->value(row) : static_cast<float>(getStorageValueById(&row, shown->storedCurrency));
    };
    float now = valueIn(level);
    float then = valueIn(next);
    if (shown) {
        float percent = 0;
        float added = 0;
        // Percentages and flat values are summed over the buffs first, so their order in the table
        // does not matter.
        for (const Buff& buff : shown->buffs) {
            const msg::DBuffInfo info = buffOf(buff);
            percent += static_cast<float>(info.addpercentage());
            added += static_cast<float>(info.addvalue());
        }
        // First of two rounds. With 1000 now, 2000 next, 10 percent and 50 added, these become
        // 1150 and 2250. The second round takes its percentages from those raised numbers, not
        // from the row.
        now += now * percent / 100 + added;
        then += then * percent / 100 + added;

        float both = shown->tech == MilitaryTech::None ? 0 : militaryTechPercent(shown->tech);
        float present = 0;
        // Stars, decorations, heroes and traits count for these two attributes only; the others
        // get just buffs and technology.
        if (attribute == HitPoints || attribute == Damage) {
            const bool health = attribute == HitPoints;
            both += static_cast<float>(
                starPercent + getDecoAddPercent(level.sn, health ? BuffEffect::BuildingHitPoints : BuffEffect::BuildingDamage));
            present = getHeroMemberValue(health ? "defense" : "attack") + getBuildingTraitValue(health ? "hp" : "damage");
        }
        // Must be taken before now changes. Going on with 1150 and 2250, both = 20 and present =
        // 10: the share is 115, now becomes 1150 + 230 + 115 = 1495 and then becomes 2250 + 450 +
        // 115 = 2815, a gain of 1320.
        const float ofPresent = now * present / 100;
        now += now * both / 100 + ofPresent;
        then += then * both / 100 + ofPresent;
    }
    // The gain is measured from the rounded number, so that the two add up. For 10.4 and 12.6 this
    // shows 10 and a gain of 3, which meets the 13 of the next level; rounding the bare difference
    // of 2.2 would give 2.
    now = std::floor(now + 0.5f);
    return getShowAddPropertyStr(attribute, now, std::floor(then - now + 0.5f), showDelta, false);
}

// Looks rows up by level number. With a maximum of 3 at this level and 5 at the next, it gives "3"
// without showDelta and "+2" with it; a level without a row gives "0".
static std::string superWeaponLevels(int32_t level, bool showDelta)
{
    const auto* row = rowOf<ConfBuildSuperWeaponLevel>(level);
    if (!row) return "0";
    const auto* next = showDelta ? rowOf<ConfBuildSuperWeaponLevel>(level + 1) : nullptr;
    const int32_t shown = next ? next->superWeaponLevelMax - row->superWeaponLevelMax : row->superWeaponLevelMax;
    return (showDelta ? "+" : "") + std::to_string(shown);
}

bool MainCityModel::setupBuildingPropertyValue(Node* node, Path line, const ConfBuildAttributeInfo* attribute, const ConfBuilding* level,
                                               bool showDelta, const ConfBuildStarLevel* star) const
{
    if (!level || (!showDelta && attribute->sn == AllowedLevels)) return false;
    showLine(node, line, *attribute);
    DisplayUtil::SetNodeVisible(node, line + ".btn_info", attribute->sn != AllowedLevels); // no sources add up to it
    // Without a star row, or with a negative bonus in it, the percentage is 0. Attributes other
    // than damage get the hit point figure here, but buildingValueText uses it for hit points and
    // damage only.
    const int32_t starPercent = star ? std::max(attribute->sn == Damage ? star->damageAdd : star->hitpointsAdd, 0) : 0;
    const bool starred =
        (attribute->sn == HitPoints || attribute->sn == Damage) && (level->buildingClass == 7 || level->buildingClass == 9);
    const float base = attribute->sn == Damage ? damageOf(*level, powerUpOf(*level)) : static_cast<float>(level->hp);
    // This value is only for the breakdown: 15 percent of a base of 1000 gives 150, and -1 tells
    // breakDownBuilding to leave out the star line. It differs from 0, which still gets a line.
    const auto ofStar = starred ? static_cast<int32_t>(std::floor(base * static_cast<float>(starPercent) / 100 + 0.5f)) : -1;
    constexpr int32_t kBuildingTip = 2;
    DisplayUtil::AddClickEventListener(
        node, line + ".btn_info", [attributeSn = attribute->sn, sn = level->sn.getVal(), starPercent, ofStar](auto*) {
            onPropertyTip(nullptr, attributeSn, sn, kBuildingTip, starPercent, ofStar, false);
        });

    const ConfBuilding& next = nextOf(*level);
    switch (attribute->sn) {
    case Experience: showGain(node, line, true, next.buildExp); break;
    // Returning false when the next level brings no item lets setupBuildingPropertyNode give the
    // line to the following attribute.
    case ItemOfUpgrade: showGain(node, line, next.upgradeGetItemNum != 0, next.upgradeGetItemNum); return next.upgradeGetItemNum != 0;
    case AllowedLevels: {
        const int32_t levels = getBuildingUpgradeNum(level);
        showAllowedLevels(node, line, levels, levels != 0);
        break;
    }
    case SeaGoldStock: showNumber(node, line, std::to_string(getResCurrent(CurrencyType::SeaGold))); break;
    case SeaOilStock: showNumber(node, line, std::to_string(getResCurrent(CurrencyType::SeaOil))); break;
    case SuperWeaponLevels: showNumber(node, line, superWeaponLevels(level->level, showDelta)); break;
    default: showNumber(node, line, buildingValueText(attribute->sn, *level, next, starPercent, showDelta)); break;
    }
    return true;
}

void MainCityModel::setupBuildingPropertyNode(Node* node, Path path, const ConfBuilding* level, bool showDelta, bool withExtra,
                                              const ConfBuildStarLevel* star) const
{
    // Sixteen covers the fullest row: ten attributes, two weapon texts and four special texts.
    hideLines(node, path, 16);
    if (!level) return;
    int32_t line = 1;
    for (const int32_t sn : attributesOf(*level)) {
        const auto* attribute = getConfBuildAttributeInfo(sn, withExtra);
        if (!attribute || !setupBuildingPropertyValue(node, linePath(path, line), attribute, level, showDelta, star)) continue;
        // setupBuildingPropertyValue returns true for AllowedLevels even when it has hidden the
        // line for a count of 0, so the count is asked again here to free that line.
        if (sn != AllowedLevels || getBuildingUpgradeNum(level) != 0) ++line;
    }
    for (const std::string* text : {&level->weapon1Desc, &level->weapon2Desc})
        if (!text->empty()) setWeaponOrSpecialDesc(node, linePath(path, line++), *text, true);
    for (const std::string* text : {&level->special1Desc, &level->special2Desc, &level->special3Desc, &level->special4Desc})
        if (!text->empty()) setWeaponOrSpecialDesc(node, linePath(path, line++), *text, false);
}

// ---- The same numbers by their sources

namespace {

// Collects finished, translated lines in the order they are added, which is the order of the
// breakdown.
class BreakdownLines {
public:
    template <class... Values>
    void add(const char* key, const Values&... values)
    {
        lines.push_back(LangManager::Instance()->getFormatStr(key, values...));
    }
    // So many percent of the base, and a value beside them.
    void addShare(const char* key, double base, double percent, double value = 0)
    {
        // The amount keeps its fraction but the percentage is cut to a whole number: 12.5 percent
        // of 200 passes 25 and 12.
        add(key, base * percent / 100 + value, static_cast<int32_t>(percent));
    }

    std::vector<std::string> lines;
};

// Splits the number of a unit into base, skin, star, technology and VIP lines. It answers for
// damage, hit points and run speed; other attributes, an unknown unit or a unit without a type row
// give an empty list.
std::vector<std::string> breakDownUnit(const PropertyQuestion& asked)
{
    const MainCityModel& city = *MainCityModel::Instance();
    const auto* unit = rowOf<ConfActor>(asked.sn);
    const auto* type = unit ? rowOf<ConfActorType>(unit->category) : nullptr;
    if (!type) return {};
    // Stands in for a missing star row, so the switch can read its fields without a check. It is
    // static, so one empty row serves all calls.
    static const ConfStarLevel kNoStars;
    const ConfStarLevel* stars = city.getStarLevelData(unit->category);
    const ConfStarLevel& star = stars ? *stars : kNoStars;

    const SkinBonus skin = asked.plain ? SkinBonus() : skinBonusOf(*unit);
    struct {
        int32_t skin = 0, star = 0, tech = MilitaryTech::None, effect = 0;
    } sources;
    switch (asked.attribute) {
    case Damage: sources = {skin.damage, star.damageAdd, MilitaryTech::UnitDamage, BuffEffect::UnitDamage}; break;
    case HitPoints: sources = {skin.hitPoints, star.hitpointsAdd, MilitaryTech::UnitHitPoints, BuffEffect::UnitHitPoints}; break;
    case RunSpeed: sources = {skin.speed, star.runSpeedAdd}; break;
    default: return {};
    }
    // Shares are taken from the base with the skin included, as on the panel. With a base of 1000,
    // a skin of 50 and stars of 10 percent, the star line says 105, not 100.
    const double base = lineOf(kActorLines, asked.attribute)->value(*unit), effective = std::trunc(base + sources.skin);
    const msg::DBuffInfo vip = buffOf({BuffClass::Player, sources.effect});

    BreakdownLines out;
    out.add("baseAdd", base);
    if (!asked.plain) out.add("skinAddNum", static_cast<double>(sources.skin));
    out.addShare("starAdd", effective, sources.star);
    if (!asked.plain && type->landSea != 1) out.addShare("technologyAdd", effective, city.militaryTechPercent(sources.tech));
    out.addShare("VIPAddNum", effective, vip.addpercentage(), vip.addvalue());
    return out.lines;
}

// The number before any bonus. Sea stocks and super weapon levels are answered first because they
// have no line in kBuildingLines; an attribute found nowhere gives 0.
double baseOf(const ConfBuilding& row, int32_t attribute)
{
    const MainCityModel& city = *MainCityModel::Instance();
    if (attribute == SeaGoldStock) return city.getResCurrent(CurrencyType::SeaGold);
    if (attribute == SeaOilStock) return city.getResCurrent(CurrencyType::SeaOil);
    if (const auto* reach = attribute == SuperWeaponLevels ? rowOf<ConfBuildSuperWeaponLevel>(row.level) : nullptr)
        return reach->superWeaponLevelMax;
    const BuildingLine* line = lineOf(kBuildingLines, attribute);
    if (!line) return 0;
    if (attribute == Damage) return damageOf(row, powerUpOf(row));
    // For the power attribute a building that produces some is described by its hourly output;
    // only one without output falls through to its storage.
    if (line->storedCurrency == CurrencyType::Power && row.resourcePerHour > 0) return row.resourcePerHour;
    return line->value ? static_cast<double>(line->value(row)) : city.getStorageValueById(&row, line->storedCurrency);
}

// Splits the number of a building by source, gathering buffs into a statue share and a VIP share
// before any line is written. An unknown building gives an empty list.
std::vector<std::string> breakDownBuilding(const PropertyQuestion& asked)
{
    constexpr int32_t kHousing = 16, kReserve = 17;
    const MainCityModel& city = *MainCityModel::Instance();
    const auto* row = rowOf<ConfBuilding>(asked.sn);
    if (!row) return {};
    const BuildingLine* line = lineOf(kBuildingLines, asked.attribute);
    const double base = baseOf(*row, asked.attribute);
    const bool health = asked.attribute == HitPoints, fights = health || asked.attribute == Damage;

    struct Share {
        double percent = 0, value = 0;
    } statues, vip;
    if (fights) statues.percent = city.getDecoAddPercent(asked.sn, health ? BuffEffect::BuildingHitPoints : BuffEffect::BuildingDamage);
    for (const Buff& buff : line ? line->buffs : std::vector<Buff>()) {
        // The value, but not the percentage, of what VIP adds to several currencies at once stands with the statues'.
        const bool ofStatue = buff.buffClass == BuffClass::Statue;
        // A player buff of 10 percent and 50 on AllOutput adds 10 to the VIP percentage but 50 to
        // the statues' value. A player buff on GoldOutput puts both into the VIP share.
        const bool common = buff.effect == BuffEffect::AllOutput || buff.effect == BuffEffect::Storage;
        (ofStatue ? statues : vip).percent += buffOf(buff).addpercentage();
        (ofStatue || common ? statues : vip).value += buffOf(buff).addvalue();
    }
    const float hero = fights ? city.getHeroMemberValue(health ? "defense" : "attack") : 0;
    const float trait = fights ? city.getBuildingTraitValue(health ? "hp" : "damage") : 0;

    BreakdownLines out;
    out.add("baseAdd", base);
    // Changes the line just added, so it has to stay directly after the base line.
    if (asked.attribute == kReserve) out.lines.back() += "%";
    // The amount comes ready-made from the question, as setupBuildingPropertyValue reckoned it; a
    // negative one means the building has no star line.
    if (asked.starValue >= 0) out.add("starAdd", static_cast<double>(asked.starValue), asked.starPercent);
    out.addShare("statueAddNum", base, statues.percent, statues.value);
    out.addShare("technologyAdd", base, line ? city.militaryTechPercent(line->tech) : 0);
    out.addShare("VIPAddNum", base, vip.percent, vip.value);
    if (hero != 0) out.addShare("HEROAddNum", base, hero);
    // Housing shows the hero's two values as they are, cut to whole numbers and not as shares of
    // the base, and only when both differ from 0.
    const float attack = city.getHeroMemberValue("attack"), defence = city.getHeroMemberValue("defense");
    if (asked.attribute == kHousing && attack != 0 && defence != 0) {
        out.add("HEROAddAttackNum", static_cast<int32_t>(attack));
        out.add("HEROAddHealthNum", static_cast<int32_t>(defence));
    }
    if (trait != 0) out.addShare("TraitAddNum", base, trait);
    return out.lines;
}

} // namespace

// Every kind other than OfUnit is treated as a building.
std::vector<std::string> breakDown(const PropertyQuestion& question)
{
    return question.kind == PropertyQuestion::OfUnit ? breakDownUnit(question) : breakDownBuilding(question);
}

} // namespace varn
