// What a cleared obstacle leaves: it flies to its counter, and its amount rises from where the obstacle stood.
#include "engine/node/Actions.h"
#include "engine/text/Label.h"
#include "game/core/app/Upcalls.h"
#include "game/model/Types.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"

namespace varn {

namespace {

constexpr int kAmountTag = 800202;
constexpr float kFontSize = 22, kRise = 80, kSeconds = 0.8f;

void showLoot(BuildingUnit* unit, int currency, int amount)
{
    engine::Node* from = Upcalls::nodeOfUnit(unit);
    engine::Node* city = ModuleManager::Instance() ? ModuleManager::Instance()->getModule(ModuleId::MainCity) : nullptr;
    // The place is reckoned through the parent, so a unit whose node hangs nowhere shows neither
    // icons nor amount; the same holds without the city module, which carries the label.
    if (!from || !from->parent() || !city) return;
    ReceiveResEffectMgr::Instance()->show(currency, amount, from);

    auto* label = engine::Label::create("+" + std::to_string(amount), "Arial", kFontSize);
    label->setTextColor({255, 255, 0, 255});
    label->setTag(kAmountTag);
    label->setPosition(from->parent()->toWorld(from->position()));
    city->addChild(label);
    using namespace engine::actions;
    // Rising and fading run side by side for the same 0.8 seconds; then the label removes itself,
    // so nobody has to keep it.
    label->runAction(sequence({spawn({moveTo(kSeconds, label->position() + engine::Vec2(0, kRise)), fadeOut(kSeconds)}), removeSelf()}));
}

// Runs during static initialisation and hooks showLoot() into Upcalls. The comma only gives the
// constant a value.
const bool set = (Upcalls::showLoot = &showLoot, true);

} // namespace

} // namespace varn
