// A box that lies on the world map. A tap opens it when it is plain or the player has its key; else it flies to the store,
// and when that is full, diamonds are asked for. It belongs to the map and is no node; its node goes with it.
#pragma once

#include "engine/node/Node.h"

#include <memory>

namespace varn::msg {
class DBox;
} // namespace varn::msg

namespace varn {

class ConfBoxType;

class WorldBoxUi : public engine::ScriptObject {
public:
    static constexpr const char* kLayout = "csd/world/world_city_ui_box.csb";

    ~WorldBoxUi() override;
    // The node is one of kLayout that stands in the map. The record is the model's, which counts its time down.
    void setData(engine::Node* node, std::shared_ptr<msg::DBox> box);
    const msg::DBox* getData() const { return m_box.get(); }
    engine::Node* getNode() const { return m_node; }

    void onBtnShow();
    void playOpenEffect(int32_t index);
    void playGetBoxEffect();

private:
    const ConfBoxType* kind() const;

    engine::WeakPtr<engine::Node> m_node;
    std::shared_ptr<msg::DBox> m_box;
};

} // namespace varn
