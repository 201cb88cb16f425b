/*
 * Fills building records from server messages and answers questions about stored resources and
 * research lines. ResearchData keeps its lines in one vector; the numbered getters look a line up
 * by type and turn a missing one into -1. Changes to the lines come by line id, or by tech id when
 * research ends, and then refresh the city view if one is shown.
 */
#include "game/model/Bounds.h"
#include "game/model/Records.h"

#include "game/model/Types.h"
#include "game/model/city/MainCityModel.h"
#include "game/model/city/CityView.h"

#include <sea.pb.h>
#include <shared.pb.h>
#include <tech.pb.h>

#include <algorithm>

namespace varn {

namespace {

// One body serves land and sea messages, as both offer the same accessors. The serial number isn't
// set here and keeps its value.
template <class Message>
void copyCommon(BuildingData& record, const Message& message)
{
    record.id = message.id();
    record.confid = message.confid();
    record.x = boundedCell(message.x());
    record.y = boundedCell(message.y());
    record.status = message.status();
    record.extra = message.extra();
    record.type = message.type();
}

// Tells a missing line from an idle one, whose tech id is 0 after endResearch().
constexpr int32_t kNoLine = -1;

int32_t techOf(const ResearchWorker* line) { return line ? line->techId : kNoLine; }
int64_t timeOf(const ResearchWorker* line) { return line ? line->researchTime.told() : kNoLine; }
int64_t rentOf(const ResearchWorker* line) { return line ? line->rentTime.end() : kNoLine; }

} // namespace

void BuildingData::fromCommonBuilding(const msg::DCommonBuilding& message) { copyCommon(*this, message); }
void BuildingData::fromCommonSeaBuilding(const msg::DCommonSeaBuilding& message) { copyCommon(*this, message); }

// Uses find rather than the index operator, so asking for an absent currency gives 0 without
// adding an entry.
int64_t StoreData::getResource(int32_t currency) const
{
    const auto it = m_store.find(currency);
    return it == m_store.end() ? 0 : it->second;
}

// A total lifetime of 0 marks a line that doesn't expire; the rent countdown starts from the time
// left, not from the total.
ResearchWorker::ResearchWorker(const msg::DResearchWorker& message)
    : id(message.id()), techId(message.techid()), researchTime(message.lefttime()), rentTime(message.leftlifetime()),
      permanent(message.lifetime() == 0), hasSpeedUp(message.hasspeedup()), golden(message.type() == Golden), type(message.type())
{}

// The first line of that type, or null. The pointer leads into the vector, so don't keep it across
// addWorker() or removeWorker().
const ResearchWorker* ResearchData::getResearchWorkerByType(int32_t wanted) const
{
    const auto it = std::find_if(workers.begin(), workers.end(), [&](const ResearchWorker& line) { return line.type == wanted; });
    return it == workers.end() ? nullptr : &*it;
}

int32_t ResearchData::getTechId1() const { return techOf(getNormalWorker()); }
int32_t ResearchData::getTechId2() const { return techOf(getGolderWorker()); }
int32_t ResearchData::getTechId3() const { return techOf(getResearchWorkerByType(ResearchWorker::Third)); }
int64_t ResearchData::getLeftTime1() const { return timeOf(getNormalWorker()); }
int64_t ResearchData::getLeftTime2() const { return timeOf(getGolderWorker()); }
int64_t ResearchData::getLeftTime3() const { return timeOf(getResearchWorkerByType(ResearchWorker::Third)); }
int64_t ResearchData::getLineLifeTime1() const { return rentOf(getNormalWorker()); }
int64_t ResearchData::getLineLifeTime2() const { return rentOf(getGolderWorker()); }
int64_t ResearchData::getLineLifeTime3() const { return rentOf(getResearchWorkerByType(ResearchWorker::Third)); }
// The first two countdowns come from MainCityModel, not from this record's lines; only the third
// is worked out here.
int32_t ResearchData::getCountTime1() const { return MainCityModel::getTechCountTime1(); }
int32_t ResearchData::getCountTime2() const { return MainCityModel::getTechCountTime2(); }

int32_t ResearchData::getCountTime3() const
{
    const ResearchWorker* line = getResearchWorkerByType(ResearchWorker::Third);
    // A line whose told time is 0 is treated like a missing one and gives -1.
    return line && line->researchTime.told() != 0 ? saturated(line->researchTime.left()) : kNoLine;
}

void ResearchData::addWorker(const msg::SCResearchWorker& message)
{
    const msg::DResearchWorker& worker = message.worker();
    // Matched by id, not by type: a known line is overwritten in place, an unknown one is
    // appended.
    const auto known = std::find_if(workers.begin(), workers.end(), [&](const ResearchWorker& line) { return line.id == worker.id(); });
    if (known == workers.end()) workers.emplace_back(worker);
    else *known = ResearchWorker(worker);
    if (CityView* city = CityView::shown()) city->showResearch();
}

void ResearchData::removeWorker(const msg::SCRemoveResearchWorker& message)
{
    removeEach(workers, message.ids(), &ResearchWorker::id);
    if (CityView* city = CityView::shown()) city->showResearch();
}

// Only the work is cleared; the line itself stays with its id, type and rent. The loop doesn't
// stop at the first match, so every line with that tech becomes idle. The list of held techs is
// not touched.
void ResearchData::endResearch(int32_t techId)
{
    for (ResearchWorker& line : workers) {
        if (line.techId != techId) continue;
        line.techId = 0;
        line.researchTime = {};
        line.hasSpeedUp = false;
    }
    if (CityView* city = CityView::shown()) city->showResearch();
}

} // namespace varn
