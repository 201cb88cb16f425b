#include "game/city/mainface/MainFaceModule.h"

#include "game/model/Types.h"
#include "game/ui/ModuleManager.h"

namespace varn {

MainFaceModule* MainFaceModule::shown() { return ModuleManager::Instance()->get<MainFaceModule>(ModuleId::MainFace); }

void MainFaceModule::showBuildingModule(bool) {}
void MainFaceModule::showBuildingInfoModule(bool) {}
void MainFaceModule::setBlackNodeVisible(bool) {}
engine::Vec2 MainFaceModule::getBagPosition() const { return {}; }

} // namespace varn
