// The views that hold a resource city and a scouted city, each with its own screen over it.
#pragma once

#include "game/ui/BaseUIModule.h"

namespace varn {

class ResCity;
class ScoutCity;

class OtherCityModule : public BaseUIModule {
public:
    using BaseUIModule::BaseUIModule;
    void show() override;
    void remove() override;
    void onExit() override;

private:
    void setActive(bool active);
};

// Its screen, ModuleId::ResourceCityUi, is shown after it and finds the city here.
class ResCityModule : public OtherCityModule {
public:
    ResCityModule();
    bool init() override;
    void show() override;
    ResCity* getCity() const { return m_pCity; }

private:
    engine::WeakPtr<ResCity> m_pCity;
};

class ScoutCityModule : public OtherCityModule {
public:
    ScoutCityModule();
    ENGINE_CREATE(ScoutCityModule)
    bool init() override;
    void show() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;
    void onExit() override;
    ScoutCity* getCity() const { return m_pCity; }

private:
    engine::WeakPtr<ScoutCity> m_pCity;
};

} // namespace varn
