// Boxes that lie on the world map, and those that the player has picked up.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"
#include "game/model/ModelUtil.h"

namespace varn::msg {
class DBox;
class DBoxStore;
class SCBoxInfo;
class SCBoxInfoChange;
} // namespace varn::msg

namespace varn {

class WorldBoxModel : public Singleton<WorldBoxModel>, public IProcess {
public:
    // A view keeps its box while it shows it; a box that the server no longer lists has 10 ms left.
    using Box = std::shared_ptr<msg::DBox>;

    WorldBoxModel();
    ~WorldBoxModel() override;
    void process(float dt) override;

    void saveDatas(const msg::SCBoxInfo& message);
    // The scripts handle it.
    void updateDatas(const msg::SCBoxInfoChange&) {}
    // By their positions.
    const RecordMap<int32_t, msg::DBox>& getBoxes() const { return m_boxes; }
    // How many of that kind the player holds.
    int32_t getStored(int32_t type) const;
    // Whether the player holds any.
    bool getStoreNum() const;

private:
    RecordMap<int32_t, msg::DBox> m_boxes;
    std::vector<std::shared_ptr<msg::DBoxStore>> m_store;
    PassedTime m_passed;
};

} // namespace varn
