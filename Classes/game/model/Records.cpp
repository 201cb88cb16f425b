#include "game/model/Bounds.h"
#include "game/model/Records.h"

#include "game/core/base/TimeUtil.h"
#include "game/model/Types.h"
#include "game/model/city/MainCityModel.h"
#include "game/model/city/CityView.h"

#include <arena.pb.h>
#include <city.pb.h>

#include <algorithm>

namespace varn {

namespace {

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

// The server's own time stamp is exact, the time left is not; a new line has the latter only.
int64_t endOf(int64_t left, int64_t stamp)
{
    if (left == 0) return 0;
    return stamp > 0 ? boundedAmount(stamp) : TimeUtil::getTimeFromCurTime(left);
}

void fill(ResearchWorker& line, const msg::DResearchWorker& message, bool stamps)
{
    line.techId = message.techid();
    line.leftTime = boundedAmount(message.lefttime());
    line.permanent = message.lifetime() == 0;
    line.hasSpeedUp = message.hasspeedup();
    line.golden = message.type() == ResearchWorker::Golden;
    line.lifeEnd = endOf(message.leftlifetime(), stamps ? message.leftlifetimestamp() : 0);
    line.leftEnd = endOf(message.lefttime(), stamps ? message.lefttimestamp() : 0);
}

template <class Value, class Line>
Value of(const Line* line, Value ResearchWorker::*member)
{
    return line ? line->*member : Value{-1};
}

} // namespace

void BuildingData::fromCommonBuilding(const msg::DCommonBuilding& message) { copyCommon(*this, message); }
void BuildingData::fromCommonSeaBuilding(const msg::DCommonSeaBuilding& message) { copyCommon(*this, message); }

int64_t StoreData::getResource(int32_t currency) const
{
    const auto it = m_store.find(currency);
    return it == m_store.end() ? 0 : it->second;
}

ResearchWorker::ResearchWorker(const msg::DResearchWorker& message) : id(message.id()), type(message.type())
{
    fill(*this, message, false);
}

const ResearchWorker* ResearchData::getResearchWorkerByType(int32_t wanted) const
{
    const auto it = std::find_if(workers.begin(), workers.end(), [&](const ResearchWorker& line) { return line.type == wanted; });
    return it == workers.end() ? nullptr : &*it;
}

int32_t ResearchData::getTechId1() const { return of(getNormalWorker(), &ResearchWorker::techId); }
int32_t ResearchData::getTechId2() const { return of(getGolderWorker(), &ResearchWorker::techId); }
int32_t ResearchData::getTechId3() const { return of(getResearchWorkerByType(ResearchWorker::Third), &ResearchWorker::techId); }
int64_t ResearchData::getLeftTime1() const { return of(getNormalWorker(), &ResearchWorker::leftTime); }
int64_t ResearchData::getLeftTime2() const { return of(getGolderWorker(), &ResearchWorker::leftTime); }
int64_t ResearchData::getLeftTime3() const { return of(getResearchWorkerByType(ResearchWorker::Third), &ResearchWorker::leftTime); }
int64_t ResearchData::getLineLifeTime1() const { return of(getNormalWorker(), &ResearchWorker::lifeEnd); }
int64_t ResearchData::getLineLifeTime2() const { return of(getGolderWorker(), &ResearchWorker::lifeEnd); }
int64_t ResearchData::getLineLifeTime3() const { return of(getResearchWorkerByType(ResearchWorker::Third), &ResearchWorker::lifeEnd); }
int32_t ResearchData::getCountTime1() const { return MainCityModel::getTechCountTime1(); }
int32_t ResearchData::getCountTime2() const { return MainCityModel::getTechCountTime2(); }

int32_t ResearchData::getCountTime3() const
{
    const ResearchWorker* line = getResearchWorkerByType(ResearchWorker::Third);
    return line && line->leftEnd != 0 ? saturated(line->leftEnd - TimeUtil::getCurTime()) : -1;
}

void ResearchData::addWorker(const msg::SCResearchWorker& message)
{
    const msg::DResearchWorker& worker = message.worker();
    const auto known = std::find_if(workers.begin(), workers.end(), [&](const ResearchWorker& line) { return line.id == worker.id(); });
    if (known == workers.end()) return void(workers.emplace_back(worker));

    fill(*known, worker, true);
    known->type = worker.type();
    if (worker.type() != ResearchWorker::Normal && worker.type() != ResearchWorker::Golden) return;
    if (CityView* city = CityView::shown()) city->showResearchCountdown(known->leftTime, known->golden);
}

void ResearchData::removeWorker(const msg::SCRemoveResearchWorker& message) { removeEach(workers, message.ids(), &ResearchWorker::id); }

} // namespace varn
