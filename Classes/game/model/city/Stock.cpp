// Builders, storage and stocks of the city, the titanium factory, and the gifts of the shop.
#include "game/config/ConfBuilding.h"
#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/FuncRef.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/BufferModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"

#include <city.pb.h>
#include <payment.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

using engine::RefPtr;

// ---- Builders

void MainCityModel::initBuildingQueue(const msg::SCBuildingQueue& message)
{
    for (const msg::DBuildingWorker& worker : message.workers()) {
        // A worker already held is skipped together with his times; changes to known workers come
        // through updateBuildingWorker.
        if (!add(m_workers, worker.id(), worker)) continue;
        m_workTimes[worker.id()] = RunningTime(worker.lefttime());
        // A lifetime above 0 marks a hired builder. There is one contract time for the whole city,
        // so the last hired worker in the message sets it.
        if (worker.lifetime() > 0) m_contractTime = RunningTime(worker.leftlifetime());
    }
    ResponderManager::dispatch(Event::WorkersReceived);
}

void MainCityModel::updateBuildingWorker(const msg::SCBuildingWorker& message)
{
    const msg::DBuildingWorker& worker = message.workers();
    // A new worker is stored whole. A known one is changed field by field, because some steps
    // compare the old state with the new one.
    if (!add(m_workers, worker.id(), worker)) {
        msg::DBuildingWorker& held = *recordOf(m_workers, worker.id());
        constexpr int32_t kIdle = 0;
        // The building is taken over only when an idle worker starts. Later messages, the one that
        // makes him idle included, leave it, so the last place of work stays known.
        if (held.status() == kIdle && worker.status() != kIdle) held.set_buildingid(worker.buildingid());
        held.set_lefttime(worker.lefttime());
        held.set_status(worker.status());
        held.set_leftlifetime(worker.leftlifetime());
        held.set_lifetime(worker.lifetime());
        // Shows the notice once, when the flag turns from false to true. It has to come before the
        // held flag is overwritten below.
        if (!held.hasspeedup() && worker.hasspeedup())
            Screens::get().showNotice(LangManager::Instance()->getStr("league_cd_request_com"), {});
        held.set_hasspeedup(worker.hasspeedup());
    }
    m_workTimes[worker.id()] = RunningTime(worker.lefttime());
    if (worker.lifetime() > 0) m_contractTime = RunningTime(worker.leftlifetime());
    // The copy of the shared pointer keeps the record alive during the dispatch, even if a
    // listener removes this worker.
    const std::shared_ptr<msg::DBuildingWorker> held = m_workers[worker.id()];
    ResponderManager::dispatch(Event::WorkerChanged, held.get());
}

int64_t MainCityModel::getWorkLeftTime(int64_t workerId) const
{
    const auto time = m_workTimes.find(workerId);
    // An unknown worker has no time left, the same answer as for finished work.
    return time == m_workTimes.end() ? 0 : time->second.untilToldOver();
}

// Goes through the list version with a single id, so both ways of removal clear the same maps and
// send the same event.
void MainCityModel::RemoveBuildingWorker(int64_t id) { removeBuildingWorkers(NumberList<int64_t>(&id, &id + 1)); }

void MainCityModel::removeBuildingWorkers(const NumberList<int64_t>& ids)
{
    // No ids, no event. Otherwise one event follows for the whole list, after the last removal,
    // and it is sent even if none of the ids was known.
    if (ids.empty()) return;
    for (const int64_t id : ids) {
        m_workTimes.erase(id);
        m_workers.erase(id);
    }
    ResponderManager::dispatch(Event::WorkerRemoved);
}

template <class Wanted>
static const msg::DBuildingWorker* firstWorker(const RecordMap<int64_t, msg::DBuildingWorker>& workers, Wanted wanted)
{
    const auto it = std::find_if(workers.begin(), workers.end(), [&](const auto& entry) { return wanted(*entry.second); });
    return it == workers.end() ? nullptr : it->second.get();
}

const msg::DBuildingWorker* MainCityModel::getBuildingWorkerBuy() const
{
    // Where an ended contract rests: 0 would be a builder for good.
    constexpr int64_t kContractOver = 1;
    const auto hired = std::ranges::find_if(m_workers, [](const auto& entry) { return entry.second->lifetime() > 0; });
    if (hired == m_workers.end()) return nullptr;
    // The held record is as old as the last message, so its time is refreshed from the running
    // contract on each call. The method is const, yet it changes the record behind the pointer.
    hired->second->set_leftlifetime(std::max(kContractOver, m_contractTime.left()));
    return hired->second.get();
}

const msg::DBuildingWorker* MainCityModel::GetBuildingWorkerOwer() const
{
    // A lifetime of 0 marks a builder without a contract, who stays for good.
    return firstWorker(m_workers, [](const msg::DBuildingWorker& worker) { return worker.lifetime() == 0; });
}

const msg::DBuildingWorker* MainCityModel::getBuildingWorkerExpect(int64_t id) const
{
    return firstWorker(m_workers, [&](const msg::DBuildingWorker& worker) { return worker.id() != id; });
}

const msg::DBuildingWorker* MainCityModel::GetBuildingWorkerWithBuildingId(int64_t id) const
{
    // An idle one is still noted where he worked last.
    return firstWorker(m_workers, [&](const msg::DBuildingWorker& worker) { return worker.status() != 0 && worker.buildingid() == id; });
}

int32_t MainCityModel::GetCanBuildingWorker() const
{
    return static_cast<int32_t>(
        std::count_if(m_workers.begin(), m_workers.end(), [](const auto& entry) { return entry.second->status() == 0; }));
}

std::string MainCityModel::getWorkerQueueString() const
{
    const int32_t idle = GetCanBuildingWorker();
    const auto all = static_cast<int32_t>(m_workers.size());
    // Asking for the text also sends an event. With 2 of 2 idle it is "2/2" and 1, with 1 of 2 it
    // is "1/2" and 0. A listener that asks for the text again would start an endless loop.
    ResponderManager::dispatch(Event::WorkersCounted, idle == all ? 1 : 0);
    return std::to_string(idle) + "/" + std::to_string(all);
}

void MainCityModel::checkWorker(const std::function<void()>& callback) const
{
    engine::ScriptDict data;
    // The entry is left out for an empty callback, so a receiver must be ready for data without
    // it.
    if (callback) data["yesFuncRef"] = FuncRef::value(callback);
    ScriptEventManager::Instance()->dispatchEvent("LUA_CHECK_WORKER", data);
}

// ---- Stocks

void MainCityModel::processStockBuildingData(const msg::SCBuildingStockpile& message)
{
    // adopt takes over the reference that new created, so it must not be released by hand.
    const auto record = RefPtr<StorageData>::adopt(new StorageData());
    record->fromCommonBuilding(message.building());
    record->amount = message.amount();
    record->currency = message.currency();
    // The event carries the record that processBuildingData returns, which need not be the one
    // built here.
    ResponderManager::dispatch(Event::BuildingDetailsChanged, processBuildingData(record).get());
    // Has to follow the storing of the record, as the capacities are summed from m_buildings.
    updateResMaxValues();
}

void MainCityModel::updateResMaxValues()
{
    // The storage buff counts once for every building, whatever it stores.
    const msg::DBuffInfo buff = BufferModel::Instance()->getBuffInfoByType(BuffClass::Player, BuffEffect::Storage);
    // The sums are built anew each time; without the clear every call would add all buildings once
    // more.
    m_capacities.clear();
    for (const auto& [id, record] : m_buildings) {
        const auto* row = rowOf<ConfBuilding>(record->confid);
        // A building under construction adds neither storage nor its share of the buff.
        if (!row || record->status == BuildingStatus::UnderConstruction) continue;
        for (const int32_t currency : {CurrencyType::Gold, CurrencyType::Oil, CurrencyType::Steel}) {
            const int64_t stored = getStorageValueById(row, currency);
            // With a buff of 100 and 10 percent, a store of 2000 adds 100 + 2000 + 200 = 2300, and
            // a building that stores nothing still adds 100.
            m_capacities[currency] += buff.addvalue() + stored + buff.addpercentage() * stored / 100;
        }
        // These four currencies get the plain storage of the rows, without the buff.
        for (const int32_t currency : {CurrencyType::Crystal, CurrencyType::Power, CurrencyType::SeaGold, CurrencyType::SeaOil})
            m_capacities[currency] += getStorageValueById(row, currency);
    }
}

int32_t MainCityModel::getResMax(int32_t currency) const
{
    const auto it = m_capacities.find(currency);
    // A currency that has not been summed has a capacity of 0.
    return it == m_capacities.end() ? 0 : saturated(it->second);
}

int32_t MainCityModel::getResCurrent(int32_t currency) const
{
    const PlayerModel* player = PlayerModel::Instance();
    // Load is kept with the player's own data and not among the stocks, so it is read from there.
    // A stock the player model does not know counts as 0.
    if (currency == CurrencyType::Load) return saturated(player->getHuman().load());
    if (currency == CurrencyType::Challenge) return 0;
    return saturated(player->getStock(currency).value_or(0));
}

bool MainCityModel::isResFull(int32_t currency) const
{
    switch (currency) {
    case CurrencyType::Gold:
    case CurrencyType::Oil:
    case CurrencyType::Steel:
    // Reaching the capacity is enough. A capacity of 0 counts as full even with an empty stock.
    case CurrencyType::Power: return getResCurrent(currency) >= getResMax(currency);
    default: return false;
    }
}

// ---- Titanium factory

void MainCityModel::processTitaniumData(const msg::SCBuildingTitaniumFactory& message)
{
    const auto record = RefPtr<TitaniumData>::adopt(new TitaniumData());
    record->fromCommonBuilding(message.building());
    record->monumentId = message.monumentid();
    record->attributeId = message.attributeid();
    record->place = message.place();
    record->monumentTime = RunningTime(message.monumentlefttime());
    // The record must be stored before the next call, which looks the factory up by its id and
    // then sends the event about the time.
    processBuildingData(record);
    updateTitaniumStatueTime(message);
}

void MainCityModel::updateTitaniumStatueTime(const msg::SCBuildingTitaniumFactory& message)
{
    auto* factory = buildingAs<TitaniumData>(message.building().id());
    // A message for a building that is unknown, or is no titanium factory, is dropped without an
    // event.
    if (!factory) return;
    factory->monumentTime = RunningTime(message.monumentlefttime());
    ResponderManager::dispatch(Event::StatueTimeChanged, factory);
}

// ---- Gifts

void MainCityModel::savePaymentGiftList(const msg::SCPaymentGiftList& message)
{
    m_paymentGifts.clear();
    m_chargeGrades.clear();
    // Gifts and their times are two lists with the same order, so entry i of one belongs to entry
    // i of the other. Both must be rebuilt from the same message.
    for (const auto& gift : message.gifts()) m_paymentGifts.push_back(std::make_shared<msg::DPaymentGift>(gift));
    m_paymentGiftTimes.clear();
    for (const auto& gift : message.gifts()) m_paymentGiftTimes.emplace_back(gift.lefttime());
    for (const auto& grade : message.chargegrades()) m_chargeGrades.push_back(std::make_shared<msg::DChargeGrade>(grade));
    // Sent last, when the gifts, times and grades all come from the new message.
    ResponderManager::dispatch(Event::PaymentGiftsReceived);
}

} // namespace varn
