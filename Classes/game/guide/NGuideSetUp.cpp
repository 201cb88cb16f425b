// What a step does to the screens when it begins, and the timers, films and replays that carry it on without the player.
#include "engine/base/Log.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/city/CityEvents.h"
#include "game/city/building/HeadquarterUnit.h"
#include "game/city/mainface/BuildingInfoModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/City.h"
#include "game/config/ConfButtonHide.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/guide/MovieCsbPlayer.h"
#include "game/guide/NGuideModule.h"
#include "game/model/Tutorial.h"
#include "game/world/hud/WorldModuleUi.h"

namespace varn {

namespace {

// Seconds until the guided camera move is sent, and also the shortest time a BattleMove step
// lasts.
constexpr float kBattleMoveDelay = 0.5f;

// Null when no city is shown or it has no headquarters, so callers test the result before using
// it.
HeadquarterUnit* headquarters()
{
    return City::shown() ? dynamic_cast<HeadquarterUnit*>(City::shown()->getBuildingByType(BuildingType::Headquarters)) : nullptr;
}

// Null shows all.
void hideOnMainScreen(const ConfButtonHide* row, bool covered)
{
    MainFaceModule* face = MainFaceModule::shown();
    if (!face) return;
    if (auto* buttons = dynamic_cast<BuildingInfoModule*>(face->getBuildingInfoModule())) buttons->updateButtonLayout();
    // With a null row this call stands alone, so the empty list is what shows everything. With a
    // row it clears the last step's choice before the new list is set.
    face->setFaceNodeVisible({});
    // Buttons 9 and 10 are missing here because they belong to hideInWorld. Buttons 11, 18 and 42
    // are in both lists.
    if (row)
        face->setFaceNodeVisible(
            {row->button1,  row->button2,  row->button3,  row->button4,  row->button5,  row->button6,  row->button7,  row->button8,
             row->button11, row->button12, row->button13, row->button14, row->button15, row->button16, row->button17, row->button18,
             row->button19, row->button20, row->button21, row->button22, row->button23, row->button24, row->button25, row->button26,
             row->button27, row->button28, row->button29, row->button30, row->button31, row->button32, row->button33, row->button34,
             row->button35, row->button36, row->button37, row->button38, row->button39, row->button40, row->button41, row->button42});
    face->setBlackNodeVisible(covered);
}

void hideInWorld(const ConfButtonHide* row)
{
    WorldModuleUi* overlay = WorldModuleUi::shown();
    if (!overlay) return;
    overlay->setWorldNodeVisible({});
    if (row) overlay->setWorldNodeVisible({row->button9, row->button10, row->button11, row->button18, row->button42});
}

// BattleMove is left out because startTimers gives it a timer of its own. Counted here, it would
// get two, and with an autoRunTime of 0 stepInstead would skip it altogether.
bool runsByItself(const ConfGuide& step, const StepTarget& about)
{
    return step.autoRun && !about.isFilm() && about.kind() != StepKind::BattleMove && about.kind() != StepKind::Story;
}

} // namespace

void NGuideModule::prepareCity()
{
    // A copy, so that the fields read below remain those of this step whatever the listeners of
    // the dispatch do to m_step.
    const ConfGuide step = *m_step;
    if (step.autoClear) ResponderManager::dispatch(Event::CityDeselectAsked);
    if (City* city = City::shown()) {
        std::vector<int32_t> reborn;
        for (const std::string& confId : StringUtil::Split(step.autoBuild, ";")) reborn.push_back(StringUtil::ParseInt(confId));
        city->showForGuideReborn(reborn);
    }
    if (step.hideBase && headquarters()) headquarters()->hide();
}

// The step that takes this one's place at once.
std::optional<int32_t> NGuideModule::stepInstead() const
{
    // A missing argument reads as 0, so the targets "200" and "200;0" both take no time.
    // startTimers tests for times other than 0, so a step is either replaced here or given a timer
    // there.
    const bool takesNoTime =
        (runsByItself(*m_step, m_about) && m_step->autoRunTime == 0) || (kind() == StepKind::Delay && m_about.number(1) == 0);
    if (takesNoTime && rowOf<ConfGuide>(m_step->nextID)) return m_step->nextID;
    // For "6;A;B" this asks whether the shown city lacks building A; if it does, step B comes
    // instead. With no city on show nothing is judged, and without a row for B the step stays.
    const bool lacksBuilding = kind() == StepKind::Building && City::shown() && !City::shown()->getBuildingByConfId(m_about.number(1));
    if (lacksBuilding && rowOf<ConfGuide>(m_about.number(2))) return m_about.number(2);
    return std::nullopt;
}

void NGuideModule::dressScreens()
{
    // A hide value without a row gives null, which shows every button again.
    const auto* hidden = rowOf<ConfButtonHide>(m_step->hide);
    hideOnMainScreen(hidden, !m_step->showMainCity);
    hideInWorld(hidden);
    setSwallowing(m_step->lockScreen);
    const bool finished = GuideModel::Instance()->getIsType1GuideFinished();
    engine::log("-------------------------getIsType1GuideFinished:%d", finished);
    // Dragging and the building detail panel are taken away only while the type 1 guide is
    // unfinished.
    if (finished) return;
    if (City::shown()) City::shown()->setDragEnable(false);
    ModuleManager::Instance()->removeModule(ModuleId::BuildingDetail);
}

// Undoes what prepareCity, dressScreens and switchBattlePause may have left behind. It does not
// touch dragging or the swallowing of touches.
void NGuideModule::giveScreensBack()
{
    hideOnMainScreen(nullptr, false);
    hideInWorld(nullptr);
    // The headquarters may still be hidden by a step's hideBase. One that is visible is left
    // alone, so it is not shown twice.
    if (HeadquarterUnit* base = headquarters(); base && !base->isVisible()) base->show(nullptr, 0, false);
    BattleManager::Instance()->pause().hold(BattlePause::By::Story, false);
}

// ---- Going on without the player

void NGuideModule::after(float seconds, const char* key, std::function<void()> deed)
{
    // The scheduler passes a float that the deeds have no use for, so it is dropped here.
    scheduleOnce([deed = std::move(deed)](float) { deed(); }, seconds, key);
}

void NGuideModule::startNext() const { Tutorial::start(m_step->nextID); }

void NGuideModule::switchBattlePause()
{
    // "105;1;3000" takes the story's hold on the battle and "105;0;3000" lets it go. Without a
    // second argument nothing changes.
    if (!m_about.text(2).empty()) BattleManager::Instance()->pause().hold(BattlePause::By::Story, m_about.number(1) == 1);
}

void NGuideModule::startTimers()
{
    const auto next = [this] { startNext(); };
    const bool hasBothArguments = !m_about.text(1).empty() && !m_about.text(2).empty();
    if (runsByItself(*m_step, m_about) && m_step->autoRunTime != 0) after(m_step->autoRunTime, "autoRunDelay", next);
    if (kind() == StepKind::Delay && m_about.number(1) != 0) after(static_cast<float>(m_about.number(1)), "runDelay", next);
    if (kind() == StepKind::BattleMove && hasBothArguments) {
        // The cell and the point are worked out now and carried in the closure, so a later change
        // of m_about cannot alter them. "13;12,34;50,50" gives cell 12, 34 and the point for 50
        // per cent both ways.
        after(kBattleMoveDelay, "delayBattleMove1", [this, cell = twoNumbersOf(m_about.text(1), ","), point = m_about.screenPoint(2)] {
            if (Tutorial::leads()) setSwallowing(true);
            ResponderManager::dispatch(Event::GuidedCameraMove, cell.first, cell.second, point);
        });
        // The next step never comes due before the camera move: an autoRunTime of 0 waits 0.5
        // seconds, one of 2 waits 2.
        after(std::max(m_step->autoRunTime, kBattleMoveDelay), "delayBattleMove", next);
    }
    if (kind() == StepKind::BattlePause && hasBothArguments) {
        // Whole seconds only: 2500 milliseconds become 2 seconds, and 999 become 0.
        const int32_t wholeSeconds = m_about.number(2) / 1000;
        after(static_cast<float>(wholeSeconds), "GuideSch", [this] {
            // This reads m_about, so it has to come before startNext, which may put another step
            // in its place.
            switchBattlePause();
            startNext();
        });
    }
}

// Each may be over at once, and have started the next step.
void NGuideModule::startShows()
{
    constexpr int kForGuide = 1;
    if (m_step->sn == GuideModel::HeadquartersMoves && headquarters()) headquarters()->startMove();
    // Without a player for films the step would never end, so it goes on at once. This branch also
    // guarantees m_films to the two below it.
    if (m_about.isFilm() && !m_films) startNext();
    else if (kind() == StepKind::LayoutFilm) m_films->playCsb(engine::format("csd/tutorial/%s.csb", m_about.text(1)));
    else if (kind() == StepKind::Video) m_films->playMp4(engine::format("%s.mp4", m_about.text(1)));
    else if (kind() == StepKind::Replay)
        BattleManager::Instance()->playLocalReport(engine::format("battle_report/%d.br", m_about.number(1)), kForGuide);
}

} // namespace varn
