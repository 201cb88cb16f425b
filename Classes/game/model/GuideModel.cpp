/*
 * Tracks finished tutorial steps and answers which guides, story lines and tips apply. The lists
 * hold row keys in table order, and each query looks the rows up again. Loading the progress
 * document fills the finished steps and strikes them from the three lists of triggered guides;
 * saving writes the document back to the server. Changes to the finished steps or the main chain
 * stay local until saveData is called.
 */
#include "game/model/GuideModel.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfGuideTips.h"
#include "game/config/ConfPlot.h"
#include "game/core/base/JsonField.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommonCSHelper.h"

#include <rapidjson/writer.h>

#include <algorithm>

namespace varn {

namespace {

// Both keys are part of the stored progress; after a rename loadData would pass over what was
// saved under the old one.
constexpr const char* kFinishedSteps = "ids";
constexpr const char* kMainChainDone = "tfgf";

// Keys whose row no longer exists are skipped. The pointers lead into the config tables, so
// callers should not keep them across a reload.
template <class Row>
std::vector<const Row*> rowsOf(const std::vector<int32_t>& keys)
{
    std::vector<const Row*> rows;
    for (const int32_t sn : keys)
        if (const Row* row = rowOf<Row>(sn)) rows.push_back(row);
    return rows;
}

// The result points to a config row and not into the list, so a temporary list may be passed.
template <class Fits>
const ConfGuide* firstGuide(const GuideModel::Guides& guides, Fits fits)
{
    const auto it = std::find_if(guides.begin(), guides.end(), fits);
    return it == guides.end() ? nullptr : *it;
}

} // namespace

// The main chain flag has to be cleared here, since loadData leaves it alone when the text is
// empty.
void GuideModel::reset()
{
    m_Started = false;
    m_progressKnown = false;
    m_mainChainFinished = false;
}

const ConfGuide* GuideModel::getGuideConfig(int32_t sn) const { return rowOf<ConfGuide>(sn); }

// Order matters: saveData reports the last entry as the newest step.
void GuideModel::addFinishId(int32_t sn)
{
    if (!isFinished(sn)) m_finished.push_back(sn);
}

bool GuideModel::isFinished(int32_t sn) const { return std::ranges::count(m_finished, sn) > 0; }

// Takes a step back only while it is the newest; an earlier one stays finished.
void GuideModel::forgetIfLast(int32_t sn)
{
    if (!m_finished.empty() && m_finished.back() == sn) m_finished.erase(std::ranges::find(m_finished, sn));
}

void GuideModel::setIsType1GuideFinished(bool finished)
{
    m_mainChainFinished = finished;
    if (finished) ResponderManager::dispatch(Event::MainChainFinished);
}

// ---- The progress document

void GuideModel::loadData(const std::string& text)
{
    engine::log("GuideModel::loadData:%s", text);
    // Set before the check for empty text: a player without stored progress counts as known, with
    // no finished steps.
    m_progressKnown = true;
    m_finished.clear();
    if (text.empty()) return;

    const rapidjson::Document progress = parseJson(text);
    if (progress.IsObject()) {
        const auto steps = progress.FindMember(kFinishedSteps);
        if (steps != progress.MemberEnd() && steps->value.IsArray())
            for (const auto& step : steps->value.GetArray())
                if (step.IsInt()) m_finished.push_back(step.GetInt());
        if (readField(progress, kMainChainDone, m_mainChainFinished) && m_mainChainFinished)
            ResponderManager::dispatch(Event::MainChainFinished);
    }
    engine::log("GuideModel::isType1GuideFinished = %d", m_mainChainFinished);

    // Works on the lists as they stand. A later initDatas fills them from the tables again,
    // finished guides included.
    for (Keys* guides : {&m_type2, &m_type3, &m_type4})
        for (const int32_t sn : m_finished) std::erase(*guides, sn);
}

void GuideModel::saveData() const
{
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer> progress(text);
    progress.StartObject();
    progress.Key(kFinishedSteps);
    progress.StartArray();
    for (const int32_t sn : m_finished) progress.Int(sn);
    progress.EndArray();
    progress.Key(kMainChainDone);
    progress.Bool(m_mainChainFinished);
    progress.EndObject();

    engine::log("save data:%s", text.GetString());
    // With steps 10001 and 10002 finished, 10002 goes along with the text; without finished steps
    // it is 0.
    CommonCSHelper::CSSetHumanGuide(text.GetString(), m_finished.empty() ? 0 : m_finished.back());
}

// ---- Steps that something triggers

void GuideModel::initDatas()
{
    // Emptied first, so that a repeated call does not enter guides twice. Steps of the main chain
    // go into none of these lists.
    for (Keys* guides : {&m_type2, &m_type3, &m_type4}) guides->clear();
    for (const auto& [sn, guide] : ConfGuide::m_rows) {
        if (guide.type == Triggered) m_type2.push_back(sn);
        if (guide.type == ThirdType) m_type3.push_back(sn);
        if (guide.type == FourthType) m_type4.push_back(sn);
    }
    initPlots();
}

// Null also for a guide that was struck from the list, where getGuideConfig would still find its
// row.
const ConfGuide* GuideModel::getType2Guide(int32_t sn) const
{
    return firstGuide(getType2Guides(), [&](const ConfGuide* guide) { return guide->sn == sn; });
}

// If several guides share the value, the first in table order wins.
const ConfGuide* GuideModel::getType2GuideByValue(int32_t value) const
{
    return firstGuide(getType2Guides(), [&](const ConfGuide* guide) { return guide->parameter1 == value; });
}

GuideModel::Guides GuideModel::getType2Guides() const { return rowsOf<ConfGuide>(m_type2); }
GuideModel::Guides GuideModel::getType3Guides() const { return rowsOf<ConfGuide>(m_type3); }
GuideModel::Guides GuideModel::getType4Guides() const { return rowsOf<ConfGuide>(m_type4); }

// ---- Story dialogs and tips

void GuideModel::initPlots()
{
    m_plots.clear();
    // Groups the lines by dialog; within one they keep the order of their row keys.
    for (const auto& [sn, line] : ConfPlot::m_rows) m_plots[line.plotID].push_back(sn);
}

std::vector<const ConfPlot*> GuideModel::getPlotGuides(int32_t plotId) const
{
    const auto it = m_plots.find(plotId);
    return it == m_plots.end() ? std::vector<const ConfPlot*>() : rowsOf<ConfPlot>(it->second);
}

std::vector<const ConfGuideTips*> GuideModel::getGuideTips(int32_t headquartersLevel) const
{
    std::vector<const ConfGuideTips*> tips;
    // Both bounds count: a tip for levels 3 to 5 fits at 3 and at 5.
    for (const auto& [sn, tip] : ConfGuideTips::m_rows)
        if (tip.hqMinLevel <= headquartersLevel && headquartersLevel <= tip.hqMaxlevel && checkGuideTips(tip)) tips.push_back(&tip);
    return tips;
}

// A tip goes when the player has the building that it leads to.
bool GuideModel::checkGuideTips(const ConfGuideTips& tip) const
{
    const auto* goal = rowOf<ConfBuilding>(tip.cancel);
    const BuildingData* building = goal ? MainCityModel::Instance()->getBuildingDataByType(goal->buildingType1) : nullptr;
    const auto* reached = building ? rowOf<ConfBuilding>(building->confid) : nullptr;
    // A tip whose goal is level 5 stays at level 4 and goes at 5. It also stays when a row or the
    // building is missing. The goal is read only if reached is set, which implies that the goal
    // exists.
    return !reached || reached->level < goal->level;
}

static const auto binding =
    engine::ScriptClass<GuideModel>("varnmodel", "varn.GuideModel")
        .fn<&GuideModel::Instance>("Instance")
        .fn<&GuideModel::getFinishedIds>("getFinishedIds");

} // namespace varn
