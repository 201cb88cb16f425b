// One march on the world map: a line that flows from city to city, and a plane that flies along it under a countdown.
// Once it has landed the line is shown only for a while after a tap. Its times are those of the view of the city that is
// not the own base.
#pragma once

#include "engine/node/Node.h"
#include "game/core/event/EventListeners.h"

namespace varn {

class PanelPart;
class PlaneActorAnimation;
class SpriteEx;
class WorldCityUi;

class WorldPathNode : public Listening<engine::Node> {
public:
    ENGINE_CREATE(WorldPathNode)
    bool init() override;

    void setData(WorldCityUi* from, WorldCityUi* to);
    void onTimeUpdate(float secondsLeft);
    void onArrive();
    void onClick(engine::Node* sender);
    // While its menu is open.
    bool isSelected() const { return m_selected; }
    void setSelected(bool selected);

private:
    void drawLine(const char* picture);
    void makePlane(int32_t actor);
    PanelPart marks();
    void fly();
    void askForMenu();
    void showLine(bool shown);
    void hideLineSoon();
    void onMenusClosed();
    void onBaseTapped();

    engine::WeakPtr<SpriteEx> m_line;
    engine::WeakPtr<PlaneActorAnimation> m_plane;
    engine::WeakPtr<engine::Node> m_marks; // countdown, button and selection, on the plane
    engine::WeakPtr<WorldCityUi> m_target;
    engine::Vec2 m_start, m_end, m_landingShift;
    float m_totalSeconds = 0;
    int64_t m_shownSeconds = -1;
    bool m_arrived = false;
    bool m_selected = false;
};

} // namespace varn
