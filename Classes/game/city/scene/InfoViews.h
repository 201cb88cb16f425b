// The signs that stand beside a selected building and tell about it.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class BuildingData;
class CountdownNode;
class PanelPart;
struct UnitConfig;

// Holds the layout, which is hidden until it is shown. Its lines lie in "node_info".
class InfoView : public engine::Node {
public:
    void showAt(const engine::Vec2& position, bool fade);
    void fadeOut();
    engine::Node* layout() const { return m_layout; }

protected:
    bool load(const char* path);
    PanelPart lines();

private:
    engine::RefPtr<engine::Node> m_layout;
};

// In the player's city: what a statue does for him.
class DecoInfoView : public InfoView {
public:
    ENGINE_CREATE(DecoInfoView)
    bool init() override { return load("csd/building/building_ui_my_city_view.csb"); }
    static bool tellsOf(const BuildingData* record);
    void fill(const BuildingData& record);
};

// In a scouted city: what an attacker wants to know. A dome keeps its secret.
class ScoutInfoView : public InfoView {
public:
    ENGINE_CREATE(ScoutInfoView)
    bool init() override;
    void fill(const BuildingData& record);

private:
    void showName(const UnitConfig& conf);
    void showDamage(const UnitConfig& conf, const BuildingData& record);
    void showEffect(const UnitConfig& conf);
    // False when it has run out since the city was viewed.
    bool countDown(const char* key, int64_t milliseconds);

    engine::WeakPtr<CountdownNode> m_countdown;
    int32_t m_nTimeBase = 0; // the second at which the city was viewed
};

} // namespace varn
