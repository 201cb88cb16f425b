// One parking place of the city's yard: the truck or plane that stands there, its sign, and the button that takes its load.
#pragma once

#include "engine/base/Object.h"
#include "game/model/Types.h"

#include <optional>

namespace varn {

class ActorUnit;

class ResCollector {
public:
    const std::optional<ResCollectorData>& data() const { return m_data; }
    ActorUnit* truck() const { return m_truck; }

    // Its sign stays hidden until it is shown.
    void setNode(ActorUnit* truck, const ResCollectorData& data);
    void show() const;
    // The load rises and flies to its counters; the place is free.
    void moveToLeave(const ResRemoveCollectorData& load);

private:
    std::optional<ResCollectorData> m_data;
    engine::WeakPtr<ActorUnit> m_truck;
};

} // namespace varn
