/*
 * Leads the player from one tutorial step to the next. Screen events and scripts ask startGuide()
 * for a step, which the overlay then shows; setupGuide() finds the node that step points at, and
 * endGuide() records the step as passed, saves, and goes on to nextID or closes the chain. All of
 * it shares the overlay, held by a weak pointer, and the progress in GuideModel, whose type-1 flag
 * tells whether the main chain still runs. init() has to fill the finders and tryToGuide() has to
 * set the started flag before a step can start and find its target.
 */
#include "game/guide/GuideManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/City.h"
#include "game/config/ModuleId.h"
#include "game/core/app/Managers.h"
#include "game/core/layer/LayerManager.h"
#include "game/guide/GuideEvents.h"
#include "game/guide/NGuideModule.h"
#include "game/login/LoginEvents.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/UiEvents.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"
#include "game/world/WorldEvents.h"

namespace varn {

MANAGER(GuideManager)

namespace {

// Expects the model to exist; tryToGuide(), reset() and endGuide() test Instance() before they
// come here.
GuideModel& progress() { return *GuideModel::Instance(); }
bool mainChainRuns() { return !progress().getIsType1GuideFinished(); }

// Null unless the player stands in the middle of the main chain.
const ConfGuide* lastOfMainChain()
{
    // The ids stand in the order of finishing, so only the last one counts: if that is a triggered
    // step, or its row is gone from the table, there is no place in the main chain to go on from.
    const std::vector<int32_t>& finished = progress().getFinishedIds();
    const auto* last = finished.empty() ? nullptr : rowOf<ConfGuide>(finished.back());
    return last && last->type == GuideModel::MainChain && mainChainRuns() ? last : nullptr;
}

// Besides the finished ids, the types other than the main chain have lists of open guides, from
// which the step must go too.
void markFinished(const ConfGuide& step)
{
    progress().addFinishId(step.sn);
    if (step.type == GuideModel::Triggered) progress().removeType2Guide(step.sn);
    if (step.type == GuideModel::ThirdType) progress().removeType3Guide(step.sn);
    if (step.type == GuideModel::FourthType) progress().removeType4Guide(step.sn);
}

// Only the show: the server pays.
void showRewards(const ConfGuide& step)
{
    const engine::Vec2 from(static_cast<float>(step.pointX), static_cast<float>(step.pointY));
    // A step has two reward slots; currency 0 marks an empty one, so it shows none, one or two
    // effects.
    for (const auto& [currency, amount] :
         {std::pair{step.getResourceType1, step.getResourceValue1}, std::pair{step.getResourceType2, step.getResourceValue2}})
        if (currency != 0) ReceiveResEffectMgr::Instance()->show(currency, amount, from);
}

enum Trigger { UnlessCancelled = 4, Always = 6, Once = 7, OnceInWorld = 8 };

// Once and OnceInWorld are judged alike here, by whether the guide is already finished;
// onTrigger() and teachMissed() are what single out Once. A trigger value outside the enum is
// never due.
bool isDue(const ConfGuide& guide)
{
    constexpr int32_t kSecondYardAllowed = 4;
    switch (guide.trigger) {
    case UnlessCancelled:
        // Only cancel 4 sets a limit: such a guide is due while at most one yard is allowed and
        // falls away at two. With another cancel value it is due each time.
        return guide.cancel != kSecondYardAllowed || MainCityModel::Instance()->getBuildingMaxNum(BuildingType::Troops) <= 1;
    case Always: return true;
    case Once:
    case OnceInWorld: return !progress().isFinished(guide.sn);
    default: return false;
    }
}

} // namespace

GuideManager::GuideManager()
{
    listen(Event::RoleNameChanged, [this] { startGuide(GuideModel::StepOfRoleName); });
    listen(Event::RolePanelClosed, [this] { startGuide(GuideModel::StepOfRolePanel); });
    listen(Event::WorldShown, this, &GuideManager::onWorldShown);
    listen(Event::GuideTriggered, this, &GuideManager::onTrigger);
    listen(Event::HeadquartersStand, this, &GuideManager::startNext);
    listen(Event::FilmOver, this, &GuideManager::startNext);
    // Outside the main chain the event is passed over, or leaving a report would push a triggered
    // guide one step on.
    listen(Event::BattleReportLeft, [this] {
        if (mainChainRuns()) startNext();
    });
    listen(Event::PlacingCancelled, this, &GuideManager::onPlacingCancelled);
    listen(Event::CitySelectionChanged, this, &GuideManager::onSelectionChanged);
    listen(Event::StoryOver, this, &GuideManager::onStoryOver);
    listen(Event::BattleLeft, this, &GuideManager::onBattleLeft);
    listen(Event::BattleResultArrived, [this] {
        if (m_overlay) m_overlay->letTouchesThrough();
    });
    listen(Event::WorldCloseAsked, this, &GuideManager::onWorldClosed);
    listen(Event::GuideSceneReady, [] {});
    listen(Event::ProductionEnded, [] {});
}

GuideManager::~GuideManager() = default;

void GuideManager::init()
{
    // Filled once and kept through reset(). While the table is empty, setupGuide() takes every
    // step for one that needs no target.
    if (m_finders.empty()) m_finders = targetFinders();
}

// It leaves the bus, since the buildings of the next login come before the progress and would trigger their guides.
void GuideManager::reset()
{
    // Leaving comes first, so that no event can start a step while the overlay and the progress
    // are being cleared.
    leave();
    dropOverlay();
    if (GuideModel::Instance()) progress().reset();
}

// ---- From step to step

void GuideManager::tryToGuide()
{
    if (!GuideModel::Instance() || isStarted()) return; // the server may confirm each step by telling the progress anew
    engine::log("[GuideManager::tryToGuide]");
    progress().initDatas();
    join();
    progress().forgetIfLast(GuideModel::SpecialStep);
    // Must precede doGuide(), since startGuide() and reversGuide() return at once while the flag
    // is not set.
    progress().setStarted(true);
    showGuide();
    doGuide();
    // Asked only after doGuide(), which may just have declared the main chain over.
    if (MainFaceModule* face = mainChainRuns() ? nullptr : MainFaceModule::shown()) face->setBlackNodeVisible(false);
}

void GuideManager::doGuide()
{
    engine::log("fids size:%d", static_cast<int>(progress().getFinishedIds().size()));
    const ConfGuide* last = lastOfMainChain();
    if (last) engine::log("[recover guide->id = %d]", last->sn);
    // With a last finished step the chain resumes behind it; FirstStep is only for a player who
    // has finished nothing at all. In both cases success shows in currentStep() being set.
    if (last) reversGuide();
    else if (progress().getFinishedIds().empty() && mainChainRuns()) startGuide(GuideModel::FirstStep);
    // Also a chain that leads nowhere ends here: an overlay without a step would take every touch.
    if (currentStep()) return;

    if (mainChainRuns()) {
        progress().setIsType1GuideFinished(true);
        progress().saveData();
    }
    removeGuide();
    ResponderManager::dispatch(Event::NothingToGuide);
    // Comes last, because it may start a guide with a new overlay, which removeGuide() would take
    // away again.
    teachMissed();
}

// Of a building that was finished while the player was away nobody has told, and in the midst of the main chain nobody listened.
void GuideManager::teachMissed()
{
    const auto stands = [](int32_t confId) {
        return std::ranges::any_of(MainCityModel::Instance()->getBuildingList(), [=](const auto& entry) {
            return entry.second->confid == confId && entry.second->status != BuildingStatus::UnderConstruction;
        });
    };
    // For a Once guide parameter1 is the config id of a building. Only the first match starts;
    // further ones stay unfinished and can be found by a later call.
    for (const ConfGuide* guide : progress().getType2Guides())
        if (guide->trigger == Once && isDue(*guide) && stands(guide->parameter1)) return startGuide(guide->sn);
}

void GuideManager::reversGuide()
{
    const ConfGuide* last = isStarted() ? lastOfMainChain() : nullptr;
    // Some steps can't be resumed in the middle, so restartID wins if it has a row. With nextID 12
    // and restartID 10 the player resumes at 10; if 10 has no row, at 12. Without a row for nextID
    // nothing starts.
    if (last && rowOf<ConfGuide>(last->nextID)) startGuide(rowOf<ConfGuide>(last->restartID) ? last->restartID : last->nextID);
}

void GuideManager::startGuide(int32_t sn)
{
    if (!isStarted()) return;
    engine::log("[GuideManager::startGuide:sn:%d]", sn);
    const auto* step = rowOf<ConfGuide>(sn);
    if (!step) return;
    // A triggered guide closes the main chain for good, which is why onTrigger() holds some of
    // them back.
    if (step->type == GuideModel::Triggered) progress().setIsType1GuideFinished(true);
    showGuide();
    // m_overlay is weak; the strong pointer keeps the overlay alive should setData() lead to its
    // removal.
    if (const engine::RefPtr<NGuideModule> overlay = m_overlay.get()) overlay->setData(sn);
}

// The current step is neither marked nor saved. If nextID has no row, startGuide() returns and the
// step stays on screen.
void GuideManager::startNext()
{
    if (const ConfGuide* step = currentStep()) startGuide(step->nextID);
}

void GuideManager::endGuide(int32_t sn, bool force)
{
    const auto* row = rowOf<ConfGuide>(sn);
    if (!row || !GuideModel::Instance()) return;
    const ConfGuide step = *row;
    // Marked before the next step starts, because reversGuide() takes its place in the chain from
    // the last finished id.
    markFinished(step);
    showRewards(step);
    if (force || !rowOf<ConfGuide>(step.nextID)) endChain(step);
    else goOnAfter(step);
    // Saved after the branch above, so that a change of the type-1 flag is stored along with the
    // finished id.
    progress().saveData();
    if (City* city = mainChainRuns() ? nullptr : City::shown()) city->setDragEnable(true);
}

void GuideManager::goOnAfter(const ConfGuide& finished)
{
    // Relies on endGuide() having checked that nextID has a row.
    const bool leavesMainChain = rowOf<ConfGuide>(finished.nextID)->type != GuideModel::MainChain;
    // After a step with isWait nothing starts here. The overlay is left in place, so that an event
    // can later reach nextID through startNext().
    if (!finished.isWait) startGuide(finished.nextID);
    // Set after startGuide(), which may touch the same flag. When the next step is of another
    // type, the main chain is over at once without isWait, but with it still counts as running.
    if (leavesMainChain) progress().setIsType1GuideFinished(!finished.isWait);
}

// The chain only rests while the player thinks of a name.
void GuideManager::endChain(const ConfGuide& last)
{
    if (last.type == GuideModel::MainChain && last.sn != GuideModel::SpecialStep && mainChainRuns())
        progress().setIsType1GuideFinished(true);
    // While the chain merely rests, only the overlay goes and the screens are not given back.
    if (mainChainRuns()) dropOverlay();
    else removeGuide();
    engine::log("---------------GUIDE_IS_OVER--END-------------");
    ResponderManager::dispatch(Event::GuideChainOver);
    if (last.type == GuideModel::MainChain && !mainChainRuns()) teachMissed();
}

bool GuideManager::setupGuide(NGuideModule* overlay)
{
    if (!overlay || !overlay->step()) return false;
    const engine::RefPtr<NGuideModule> held = overlay;
    // A finder may itself start another step on this overlay, as unlessBuilt() does. The turn has
    // then changed, and the node found for the old step must not become the new one's target.
    const uint32_t turn = overlay->turn();
    const auto finder = m_finders.find(overlay->kind());
    const FoundTarget found = finder == m_finders.end() ? FoundTarget::nothingNeeded() : finder->second(*overlay);
    if (overlay->turn() != turn) return false;
    overlay->setTarget(found.node);
    // The target is set even when it is not ready, so a caller has to go by the result and not by
    // the node.
    return found.ready;
}

// ---- The overlay

void GuideManager::showGuide()
{
    if (!m_overlay && LayerManager::Instance()) {
        m_overlay = NGuideModule::create();
        DisplayUtil::AddChild(LayerManager::Instance()->getGuideLayer(), m_overlay);
    }
    if (!m_overlay) return;
    m_overlay->setVisible(true);
    m_overlay->setSwallowing(true);
}

void GuideManager::removeGuide()
{
    if (currentStep()) m_overlay->giveScreensBack();
    dropOverlay();
}

void GuideManager::dropOverlay()
{
    // The member is emptied before remove() runs, so that code called from there sees no overlay
    // and showGuide() would make a new one.
    if (const engine::RefPtr<NGuideModule> overlay = std::exchange(m_overlay, nullptr).get()) overlay->remove();
}

NGuideModule* GuideManager::getNGuideModule() const { return m_overlay && m_overlay->isVisible() ? m_overlay.get() : nullptr; }
const ConfGuide* GuideManager::currentStep() const { return m_overlay ? m_overlay->step() : nullptr; }
// Unlike currentStep(), which also answers for a hidden overlay. A result other than null implies
// that m_overlay exists, on which the two methods below rely.
const ConfGuide* GuideManager::shownStep() const { return getNGuideModule() ? currentStep() : nullptr; }
bool GuideManager::holdsScreen() const { return shownStep() && m_overlay->takesTouches(); }
bool GuideManager::isGuiding() const { return shownStep() && m_overlay->isGuiding(); }

// A slow frame may let the army list ask before the tick has ended the step that opened it.
bool GuideManager::isOutOfStep() const
{
    const ConfGuide* step = shownStep();
    // A passed step is judged by its successor: if nextID is ArmyListStep, the player is out of
    // step before passing it and in step afterwards. ArmyListStep itself is in step either way.
    return step && (m_overlay->isPassed() ? step->nextID : step->sn) != GuideModel::ArmyListStep && step->sn != GuideModel::ArmyListStep;
}

const BuildingUnit* GuideManager::targetBuilding() const { return m_overlay ? dynamic_cast<BuildingUnit*>(m_overlay->target()) : nullptr; }

// ---- What the screens tell

void GuideManager::onWorldShown()
{
    if (!MainCityModel::Instance()->getBuildingDataByType(BuildingType::Radar)) startGuide(GuideModel::StepOfWorldShown);
}

// It would end the main chain. One that comes only once is given after it, the others may be what the chain waits for.
void GuideManager::onTrigger(int32_t value)
{
    const ConfGuide* guide = progress().getType2GuideByValue(value);
    const ConfGuide* step = mainChainRuns() ? currentStep() : nullptr;
    // A step with isWait counts as a pause in the chain, so even a Once guide may come in there.
    // One held back here is left to teachMissed().
    const auto* next = step && !step->isWait ? rowOf<ConfGuide>(step->nextID) : nullptr;
    const bool isAmidMainChain = next && next->type == GuideModel::MainChain;
    if (guide && isDue(*guide) && !(guide->trigger == Once && isAmidMainChain)) startGuide(guide->sn);
}

void GuideManager::onPlacingCancelled()
{
    if (const ConfGuide* step = currentStep(); step && mainChainRuns()) startGuide(step->cancelRestartID);
}

void GuideManager::onSelectionChanged()
{
    if (!currentStep() || currentStep()->sn != GuideModel::ArrowOfSelection) return;
    const BuildingUnit* selected = MainCityModel::Instance()->getCurrentSelectBuilding();
    const bool isYard = selected && selected->type() == BuildingType::Troops;
    m_overlay->hideArrow(isYard);
    // Without a selected yard the arrow's step makes no sense, so the chain goes back to where its
    // last finished step leads.
    if (!isYard) reversGuide();
}

void GuideManager::onStoryOver()
{
    if (!currentStep() || currentStep()->sn != GuideModel::StepOfRolePanel) return;
    if (BaseUIModule* panel = ModuleManager::Instance()->getModule(ModuleId::CreateRole)) panel->setVisible(true);
}

void GuideManager::onBattleLeft()
{
    enum Action { Start = 1, End = 2 };
    if (!currentStep()) return;
    // battleSkipID holds an action and a step. With 1 and 30, step 30 starts and the current one
    // stays unfinished; with 2 and 30, step 30 is marked as finished and its successor follows.
    // Other actions do nothing.
    const auto [action, sn] = twoNumbersOf(currentStep()->battleSkipID);
    if (action == Start) startGuide(sn);
    if (action == End) endGuide(sn, false);
}

void GuideManager::onWorldClosed()
{
    if (currentStep() && currentStep()->sn == GuideModel::StepOfWorld) endGuide(GuideModel::StepOfWorld, false);
}

// A static object, so the class is bound during static initialisation. Scripts may leave out
// `force`, which then is false, and know isStarted() as getIsTryGuide.
static const auto binding =
    engine::ScriptClass<GuideManager>("varnmamager", "varn.GuideManager")
        .constructor()
        .fn<&GuideManager::Instance>("Instance")
        .fn<&GuideManager::init>("init")
        .fn<&GuideManager::tryToGuide>("tryToGuide")
        .fn<&GuideManager::startGuide>("startGuide")
        .fn<[](GuideManager& self, int32_t sn, std::optional<bool> force) { self.endGuide(sn, force.value_or(false)); }>("endGuide")
        .fn<&GuideManager::reversGuide>("reversGuide")
        .fn<&GuideManager::setupGuide>("setupGuide")
        .fn<&GuideManager::showGuide>("showGuide")
        .fn<&GuideManager::removeGuide>("removeGuide")
        .fn<&GuideManager::reset>("reset")
        .fn<&GuideManager::isStarted>("getIsTryGuide");

} // namespace varn
