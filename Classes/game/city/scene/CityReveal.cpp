// The tutorial begins on an empty base, and lets the buildings appear as its story goes on.
#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/City.h"
#include "game/config/ConfGuide.h"

namespace varn {

namespace {

// Steps: from the first on the base stands, but for the three buildings that the second brings.
constexpr int32_t kBaseStands = 12001, kLastBuildingsCome = 14001;

bool isStillToCome(int32_t confId, int32_t step)
{
    if (step < kBaseStands) return true;
    const auto* last = step <= kLastBuildingsCome ? rowOf<ConfGuide>(kLastBuildingsCome) : nullptr;
    return last && (confId == last->building2 || confId == last->building3 || confId == last->building4);
}

} // namespace

void City::hideForGuide(const ConfGuide& guide)
{
    for (BuildingUnit* unit : getBuildings()) {
        if (unit->type() == BuildingType::Obstacle) continue;
        m_guideIds.push_back(unit->getSn());
        if (isStillToCome(unit->getSn(), guide.sn)) unit->hide();
    }
}

void City::showForGuide(std::deque<int32_t> confIds, std::function<void()> done)
{
    m_guideIds = std::move(confIds);
    m_guideDone = std::move(done);
    showForGuide();
}

// Of several buildings of one row, one that is still hidden.
void City::showForGuide()
{
    if (m_guideIds.empty()) {
        if (const auto done = m_guideDone) done();
        return;
    }
    const int32_t confId = m_guideIds.front();
    m_guideIds.pop_front();
    const Buildings units = getBuildings();
    const auto hidden =
        std::ranges::find_if(units, [confId](const BuildingUnit* unit) { return unit->getSn() == confId && !unit->isVisible(); });
    if (BuildingUnit* unit = hidden != units.end() ? *hidden : getBuildingByConfId(confId)) unit->show([this] { showForGuide(); }, 0, true);
}

void City::showForGuideReborn(const std::vector<int32_t>& confIds)
{
    for (const int32_t confId : confIds)
        if (BuildingUnit* unit = getBuildingByConfId(confId)) unit->showBloodbar();
}

} // namespace varn
