// Runs the tutorial: which step is shown, what follows it, and where an interrupted player goes on. The steps are rows
// of ConfGuide, the progress is the GuideModel's, and a step's life on the screen is that of NGuideModule.
//
// Only a step that the player has passed is ended, and so saved. Timers, films and events just start the next one.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/guide/GuideTargets.h"
#include "game/model/Tutorial.h"

namespace varn {

class NGuideModule;

class GuideManager : public Tutorial, public EventListeners {
public:
    GuideManager();
    ~GuideManager() override;
    static GuideManager* Instance() { return static_cast<GuideManager*>(Tutorial::Instance()); }

    void init();
    // After a disconnect: the next tryToGuide() begins anew with what the server tells.
    void reset();

    // Until it is called, no step starts.
    void tryToGuide() override;
    void doGuide();
    void startGuide(int32_t sn) override;
    // With `force` its chain ends here.
    void endGuide(int32_t sn, bool force);
    // Goes on with the main chain after its last finished step.
    void reversGuide() override;
    // Looks for the target of the overlay's step. False while it is not ready, or when the search has started another.
    bool setupGuide(NGuideModule* overlay);

    void showGuide();
    // The screens are the player's again.
    void removeGuide();
    // Null unless it is visible.
    NGuideModule* getNGuideModule() const;

    bool isStarted() const override { return GuideModel::Instance() && GuideModel::Instance()->isStarted(); }
    const ConfGuide* shownStep() const override;
    bool holdsScreen() const override;
    bool isGuiding() const override;
    bool isOutOfStep() const override;
    const BuildingUnit* targetBuilding() const override;

private:
    void dropOverlay();
    const ConfGuide* currentStep() const;
    void goOnAfter(const ConfGuide& finished);
    void endChain(const ConfGuide& last);
    void startNext();
    void teachMissed();

    void onWorldShown();
    void onTrigger(int32_t value);
    void onPlacingCancelled();
    void onSelectionChanged();
    void onStoryOver();
    void onBattleLeft();
    void onWorldClosed();

    TargetFinders m_finders;
    engine::WeakPtr<NGuideModule> m_overlay;
};

} // namespace varn
