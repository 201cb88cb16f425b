// The scene of the world. It is made once after the login and kept: show() and remove() only reveal and hide it. The map
// itself comes from the scripts; over it lies the cover of clouds through which the camera dives when the player enters.
#pragma once

#include "game/config/ModuleId.h"
#include "game/model/WorldView.h"
#include "game/ui/BaseUIModule.h"

namespace varn {

class WorldMap;

class WorldModule : public BaseUIModule, public WorldView {
public:
    ENGINE_CREATE(WorldModule)
    WorldModule() : BaseUIModule(ModuleId::World) {}
    bool init() override;

    // The map of the one world module, seen or not; null without either.
    static WorldMap* map();
    // While the camera moves by itself, and without a map.
    static bool isMapInAction();
    // What every way home does: the city comes back, and all hear that the world is closed.
    static void leave();

    WorldMap* getMap() const;

    void show() override;
    void remove() override;
    void destory() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;
    bool moveTo(int32_t cityId, std::function<void()> arrived) override;

private:
    void setShown(bool shown);
    void hideCover();
    void playCover();

    engine::WeakPtr<WorldMap> m_map;
};

} // namespace varn
