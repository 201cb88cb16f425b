// One step of the tutorial on the screen, above everything else. It prepares the step, asks ten times a second for its
// target, points at that, lets no other touch through, and tells the manager when the player has passed.
//
//     setData() -> Waiting -> Ready -> Passed or Forced -> GuideManager::endGuide()
//
// Another step may take its place at any moment, also from within a call that it makes: turn() tells. So that no step
// holds the screen for good, a target that goes is searched for again, and a player who gets nowhere is offered to skip.
//
// Its files: NGuideModule (life and tick), NGuideSetUp (what a step does when it begins), NGuideArrow and NGuideTouches.
#pragma once

#include "game/config/ConfGuide.h"
#include "game/guide/StepTarget.h"
#include "game/ui/PanelModule.h"

#include <optional>

namespace varn {

class BuildingUnit;
class MovieCsbPlayer;

class NGuideModule : public PanelModule {
    PANEL_CLASS
public:
    static constexpr int kArrowTag = 9500001;

    ENGINE_CREATE(NGuideModule)
    void show() override {}
    void updateView() {}
    void remove() override;
    // What keeps touches from the screens keeps the back key too.
    bool goBack() override { return takesTouches(); }

    void setData(int32_t sn);
    // Null before the first.
    const ConfGuide* step() const { return m_step ? &*m_step : nullptr; }
    const StepTarget& about() const { return m_about; }
    StepKind kind() const { return m_about.kind(); }
    // Changes with every step, and when the overlay is removed.
    uint32_t turn() const { return m_turn; }
    bool isPassed() const { return m_state == State::Passed; }

    engine::Node* target() const { return m_target; }
    bool takesTouches() const { return claimsTouches() && m_listener->swallow; }
    // It has found its target, or keeps the player until it has. One that waits for its moment leaves him alone.
    bool isGuiding() const { return m_state == State::Ready || takesTouches(); }
    void setTarget(engine::Node* target);
    // A dialog is open, and the step does not point into it.
    bool isBelowDialog() const;
    bool hasLostTarget() const;
    static engine::Rect getTargetRect(const ConfGuide& step);

    // It is shown for true.
    void hideArrow(bool visible);
    void ClearView();
    void setSwallowing(bool swallows) { m_listener->swallow = swallows; }
    void letTouchesThrough();
    // Undoes what steps have hidden, covered and paused.
    void giveScreensBack();

protected:
    ~NGuideModule() override;
    Frame frame() const override { return Frame::None; }

private:
    enum class State { Waiting, Ready, Passed, Forced };

    void updateCustom();
    void doReady();
    void pass();
    void onStoryOver();
    void watchForDeadEnd(float seconds);
    void takePlace();

    void dropLastStep();
    std::optional<int32_t> stepInstead() const;
    void prepareCity();
    void dressScreens();
    void startTimers();
    void startShows();
    void after(float seconds, const char* key, std::function<void()> deed);
    void startNext() const;
    void switchBattlePause();

    void showArrow();
    void updateArrowPos();
    void showHint();

    void listenToTouches();
    bool claimsTouches() const { return m_state == State::Ready || !m_step || !m_step->isWait; }
    bool onSceneTouchBegan(engine::Touch* touch, engine::Event* event);
    void onSceneTouchMoved(engine::Touch* touch, engine::Event* event);
    void onSceneTouchEnded(engine::Touch* touch, engine::Event* event);
    void onSceneTouchCancelled(engine::Touch* touch, engine::Event* event);
    void onBtn1(engine::Touch* touch, engine::Event* event);
    bool checkClick(engine::Touch* touch, engine::Event* event);
    bool usesTarget(engine::Touch* touch, engine::Event* event);
    bool usesBattleButton(const engine::Vec2& point);
    bool tapsRectangle(const engine::Vec2& point);
    bool clicks(engine::Widget& widget, engine::Touch* touch, engine::Event* event);
    void releaseWidget();

    std::optional<ConfGuide> m_step; // a copy: the scripts may load the tables anew
    StepTarget m_about;
    State m_state = State::Waiting;
    uint32_t m_turn = 0;
    int m_stepsAtOnce = 0;    // how many are starting one another right now
    float m_secondsStuck = 0; // since the player last got on

    engine::WeakPtr<engine::Node> m_target;
    bool m_hadTarget = false;
    engine::RefPtr<engine::Node> m_arrow;
    bool m_arrowWanted = true;
    engine::WeakPtr<MovieCsbPlayer> m_films;

    engine::RefPtr<engine::TouchListener> m_listener;
    engine::RefPtr<engine::Touch> m_finger;    // the one that counts
    engine::WeakPtr<engine::Widget> m_pressed; // has been told that the finger is on it
    bool m_beganOnTarget = false;
};

} // namespace varn
