// Stands in for the city on the screen in tests of the models: it shows what the test says, and notes what it is told.
#pragma once

#include "game/city/building/BuildingUnit.h"
#include "game/model/city/CityView.h"

#include <city.pb.h>

#include <functional>
#include <map>

namespace test {

class ShownCity : public varn::CityView {
public:
    // A unit on no map, for the model to select.
    const engine::RefPtr<varn::BuildingUnit> unit = engine::RefPtr<varn::BuildingUnit>::adopt(new varn::BuildingUnit());
    std::function<varn::ShownBuilding()> ofUnit;
    std::map<int32_t, std::vector<varn::ShownBuilding>> ofType;
    std::vector<std::string> told;

    varn::ShownBuilding describe(const varn::BuildingUnit&) const override { return ofUnit ? ofUnit() : varn::ShownBuilding(); }
    std::vector<varn::ShownBuilding> describeAll(int32_t type) const override
    {
        return ofType.contains(type) ? ofType.at(type) : std::vector<varn::ShownBuilding>();
    }
    engine::ScriptObject* functionUnit(int64_t) const override { return nullptr; }
    float zoom() const override { return 1; }

    void updateBuildingPos(const varn::RecordList<varn::msg::DBuildingPositionChange>& places) override
    {
        for (const auto& place : places) told.push_back(place.ShortDebugString());
    }
    void showLevels(bool) override {}
    void showResearch() override {}
    void hideStatueCountdown(int64_t id) override { told.push_back("no statue in " + std::to_string(id)); }
    void showLoot(int64_t, int32_t, int32_t) override {}
    void forgetRecords() override {}
};

} // namespace test
