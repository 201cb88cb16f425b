// The signs that stand beside a selected building and tell about it. Their layouts are children of the city itself, where
// scripts look for them.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class BuildingData;
class CountdownNode;
class PanelPart;
struct UnitConfig;

// Its layout is hidden until it is shown, and null when it is missing. Its lines lie in "node_info".
class InfoView {
public:
    void showAt(const engine::Vec2& position, bool fade);
    void fadeOut();
    engine::Node* layout() const { return m_layout; }

protected:
    InfoView(engine::Node& city, const char* path);
    PanelPart lines() const;

private:
    engine::RefPtr<engine::Node> m_layout;
};

// In the player's city: what a statue does for him.
class DecoInfoView : public InfoView {
public:
    explicit DecoInfoView(engine::Node& city) : InfoView(city, "csd/building/building_ui_my_city_view.csb") {}
    static bool tellsOf(const BuildingData* record);
    void fill(const BuildingData& record);
};

// In a scouted city: what an attacker wants to know. A dome keeps its secret.
class ScoutInfoView : public InfoView {
public:
    explicit ScoutInfoView(engine::Node& city);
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
