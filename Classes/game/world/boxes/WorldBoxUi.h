// A box that lies on the world map. A tap opens it when it is plain or the player has its key; else it flies to the store,
// and when that is full, diamonds are asked for. It belongs to the map and is no node; its node goes with it.
#pragma once

#include "engine/node/Node.h"
#include "game/model/WorldBoxModel.h"

namespace varn {

class ConfBoxType;

class WorldBoxUi : public engine::ScriptObject {
public:
    static constexpr const char* kLayout = "csd/world/world_city_ui_box.csb";

    ~WorldBoxUi() override;
    // The node is one of kLayout that stands in the map. The box is the model's.
    void setData(engine::Node* node, WorldBoxModel::Box box);
    const WorldBox* getData() const { return m_box.get(); }
    engine::Node* getNode() const { return m_node; }

    void onBtnShow();
    void playOpenEffect(int32_t index);
    void playGetBoxEffect();

private:
    const ConfBoxType* kind() const;

    engine::WeakPtr<engine::Node> m_node;
    WorldBoxModel::Box m_box;
};

} // namespace varn
