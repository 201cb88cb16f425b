// Boxes that lie on the world map, and those that the player has picked up.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"

#include <world.fwd.h>

#include <map>
#include <memory>
#include <vector>

namespace varn {

struct WorldBox {
    int32_t type = 0; // row of ConfBoxType
    int32_t position = 0;
    RunningTime time; // until it vanishes
};

class WorldBoxModel : public Singleton<WorldBoxModel> {
public:
    // A view keeps its box while it shows it; a box that the server no longer lists has no time left.
    using Box = std::shared_ptr<WorldBox>;

    WorldBoxModel();
    ~WorldBoxModel() override;

    void saveDatas(const msg::SCBoxInfo& message);
    void forgetPlayer();
    // The scripts handle it.
    void updateDatas(const msg::SCBoxInfoChange&) {}
    // By their positions.
    const std::map<int32_t, Box>& getBoxes() const { return m_boxes; }
    // How many of that kind the player holds.
    int32_t getStored(int32_t type) const;
    // Whether the player holds any.
    bool getStoreNum() const;

private:
    std::map<int32_t, Box> m_boxes;
    std::vector<std::shared_ptr<msg::DBoxStore>> m_store;
};

} // namespace varn
