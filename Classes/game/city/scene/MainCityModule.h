// The scene that holds the player's city. It opens the main screen over it, and the panels that tell what a new level
// of headquarters or weapon command has brought.
#pragma once

#include "game/ui/BaseUIModule.h"

namespace varn {

class City;

class MainCityModule : public BaseUIModule {
public:
    MainCityModule();
    ENGINE_CREATE(MainCityModule)
    bool init() override;
    void show() override;
    void remove() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    City* getCity() const { return m_pCity; }
    // Covers the city until the main screen or the tutorial is ready.
    void setBlackNodeVisible(bool visible);
    // Once the player is at home and everything is known.
    static void startGuide();

private:
    void enterStage();
    void onGuideProgress();

    engine::WeakPtr<City> m_pCity;
    engine::WeakPtr<engine::Node> m_pBlackNode;
    bool m_bFirstShow = true;
};

} // namespace varn
