/*
 * Plays the lines of a story one after another, each with an "in" animation, a time for reading
 * and an "out" animation. setData and the script handler have to be set before doPlot starts the
 * first line; when an "out" ends, the line index moves on and doPlot shows the next or ends the
 * story. m_state decides what a tap may do, and m_typing, shared with the scripts, tells whether a
 * text is still being typed. An optional timer closes the whole story by a separate path, which
 * raises the same closing event.
 */
#include "game/guide/PlotModule.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "engine/node/Skeleton.h"
#include "engine/script/Binder.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/guide/GuideEvents.h"
#include "game/guide/GuideManager.h"
#include "game/guide/NGuideModule.h"
#include "game/ui/ModuleManager.h"

namespace varn {

namespace {

constexpr const char* kAutoRun = "plotAutoRun";
constexpr const char* kFallback = "plotFallback";

enum Seat { LeftSeat = 1, RightSeat = 2 };
constexpr float kLeftSpeakerX = -88, kRightSpeakerX = 143;

constexpr const char* kLeftBox = "node_left.node_1";
constexpr const char* kRightBox = "node_right.node_3";
constexpr const char* kOtherLeftBox = "node_left.node_4";
constexpr const char* kOtherRightBox = "node_right.node_4";

// Colours 6 and 7 outrank the seat: colour 6 with seat 2 still takes the left box. For other
// colours any seat but 1 means the right box.
const char* boxOf(const ConfPlot& line)
{
    enum Color { OtherLeft = 6, OtherRight = 7 };
    if (line.color == OtherLeft) return kOtherLeftBox;
    if (line.color == OtherRight) return kOtherRightBox;
    return line.seat == LeftSeat ? kLeftBox : kRightBox;
}

// A figure number chooses a layout with a looping "idle"; 0 chooses the skeleton named by the
// line. If the skeleton cannot be made, an empty holder is returned.
engine::Node* makeSpeaker(const ConfPlot& line)
{
    if (line.figure != 0) {
        engine::Node* figure = DisplayUtil::CsbnodeByName(engine::format("csd/tutorial/tutorial_dialog_%d.csb", line.figure));
        DisplayUtil::PlayNodeAnimationByName(figure, "idle", true);
        return figure;
    }
    engine::Node* holder = engine::Node::create();
    if (auto* skeleton = engine::Skeleton::create(line.filename + ".json", line.filename + ".atlas", 1.0f)) {
        // A missing coordinate counts as 0, so an offset of {30} places the skeleton at 30, 0.
        const auto offset = [&](size_t axis) { return axis < line.offset.size() ? static_cast<float>(line.offset[axis]) : 0; };
        skeleton->setAnimation(0, "animation", true);
        skeleton->setPosition(offset(0), offset(1));
        holder->addChild(skeleton);
    }
    return holder;
}

} // namespace

MODULE(PlotModule, ModuleId::Plot)
PANEL(PlotModule, "csd/tutorial/tutorial_dialog_IO.csb")
{
    ViewSizeManager::DoLayout(root.node());
    DisplayUtil::PauseNodeAnimation(root.node(), 0);
    root.click("panel_stop", &PlotModule::onBtn);
    for (const char* unused : {"node_1", "node_2", "node_3"}) root.visible(unused, false);
}

void PlotModule::remove()
{
    stopAllActions();
    removeFromParent();
}

// Copies the rows, so the pointers need to be valid only during this call. Starting in Entering
// makes taps do nothing until the first "in" is over.
void PlotModule::setData(const std::vector<const ConfPlot*>& lines)
{
    m_lines.clear();
    for (const ConfPlot* line : lines) m_lines.push_back(*line);
    m_line = 0;
    m_state = State::Entering;
}

void PlotModule::setAutoRunTime(float seconds)
{
    if (seconds == 0) return;
    const auto over = [this](float) {
        engine::log("[PLOT_MODULE]  plotAutoRun ------------------");
        runOverAction();
    };
    scheduleOnce(over, seconds, kAutoRun);
}

// ---- Line after line

void PlotModule::doPlot()
{
    // An empty story fails this test at once and ends without showing a box.
    if (m_line < m_lines.size()) return showPlot(m_lines[m_line]);
    engine::log("[PlotModule]REMOVE!!");
    end();
}

void PlotModule::showPlot(const ConfPlot& line)
{
    const engine::RefPtr<PlotModule> held = this;
    m_state = State::Entering;
    m_part = 0;
    // Lines may use different boxes, so all are hidden before the one for this line is shown.
    for (const char* box : {kLeftBox, "node_left.node_2", kRightBox, kOtherLeftBox, kOtherRightBox}) root().visible(box, false);
    if (m_speaker) m_speaker->removeFromParent();
    // Without a box the line has no speaker or text, but its animations still run and the story
    // can go on.
    if (engine::Node* box = root().node(boxOf(line))) {
        box->setVisible(true);
        seatSpeaker(line, box);
        DisplayUtil::SetTextString(box, "kuang.txt_name", line.name);
        extendPlotTxt(box, line.content1);
    }
    play("in", &PlotModule::OnInAniOver);
    ModuleManager::Instance()->showBuildingInfoModule(false);
}

void PlotModule::seatSpeaker(const ConfPlot& line, engine::Node* box)
{
    m_speaker = makeSpeaker(line);
    if (!m_speaker) return;
    // m_speaker is only a weak pointer; the box is what keeps the node alive.
    DisplayUtil::AddChild(box, m_speaker);
    if (line.seat == LeftSeat) m_speaker->setPositionX(kLeftSpeakerX);
    if (line.seat == RightSeat) m_speaker->setPositionX(kRightSpeakerX);
}

// What the layout does not have is over at once.
void PlotModule::play(const char* animation, Step then)
{
    engine::Timeline* timeline = m_pCSBNode ? engine::LayoutLoader::runningTimeline(m_pCSBNode) : nullptr;
    // Here the next step runs inside this call, not on a later frame, so callers set m_state
    // before they call play.
    if (!timeline || !timeline->play(animation, false)) return (this->*then)();
    timeline->setLastFrameCallback([this, then] { (this->*then)(); });
}

void PlotModule::OnInAniOver()
{
    m_state = State::Reading;
    if (engine::Timeline* timeline = m_pCSBNode ? engine::LayoutLoader::runningTimeline(m_pCSBNode) : nullptr) {
        // Without this the last frame of the looping "idle" would call OnInAniOver again.
        timeline->setLastFrameCallback(nullptr);
        timeline->play("idle", true);
    }
}

void PlotModule::OnOutAniOver()
{
    // If the animation ends before the fallback timer, the timer must go, or it would skip a
    // further line.
    unschedule(kFallback);
    ++m_line;
    doPlot();
}

// Closes the story from whatever line it has reached; lines not yet shown are dropped.
void PlotModule::runOverAction()
{
    m_state = State::Closing;
    play("out", &PlotModule::onOverAction);
}

void PlotModule::onOverAction()
{
    engine::log("[PlotModule]!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!REMOVE!!");
    end();
}

// The reference keeps the panel alive while listeners react to the event, since remove still has
// to run. Timers are stopped first so that none can end the story a second time.
void PlotModule::end()
{
    const engine::RefPtr<PlotModule> held = this;
    unscheduleAll();
    ResponderManager::dispatch(Event::StoryOver);
    remove();
}

// ---- Taps

void PlotModule::onBtn()
{
    // While an "out" is running a tap cannot skip it; it can only arm the fallback timer. In
    // Entering, taps are ignored.
    if (m_state == State::Leaving) return hurry(&PlotModule::OnOutAniOver);
    if (m_state == State::Closing) return hurry(&PlotModule::onOverAction);
    if (m_state != State::Reading) return;
    // The first tap during reading shows that somebody is there, so the story no longer closes by
    // itself.
    unschedule(kAutoRun);
    if (goOnWithText()) return;
    m_state = State::Leaving;
    if (NGuideModule* overlay = GuideManager::Instance()->getNGuideModule()) overlay->setSwallowing(true);
    play("out", &PlotModule::OnOutAniOver);
}

// False when the whole line has been read.
bool PlotModule::goOnWithText()
{
    if (m_line >= m_lines.size()) return false;
    const ConfPlot& line = m_lines[m_line];
    // The empty fourth entry lets m_part + 1 be read even at the last part. With two texts the
    // taps run: complete the first, type the second, complete it, leave. An empty content2 ends
    // the line even if content3 has text.
    const std::string parts[] = {line.content1, line.content2, line.content3, {}};
    engine::Node* box = root().node(boxOf(line));
    if (m_typing && !parts[m_part].empty()) extendPlotWholeTxt(box, parts[m_part]);
    else if (!parts[m_part + 1].empty()) extendPlotTxt(box, parts[++m_part]);
    else return false;
    return true;
}

// For devices on which the end of "out" is never heard: the server says whether there are such.
void PlotModule::hurry(Step step)
{
    constexpr int32_t kUsualSeconds = 5;
    // Further taps do not restart a timer that is already running.
    if (isScheduled(kFallback) || !ServerConfig::Instance()->getSwitchBool("guide_delay", false)) return;
    const int32_t seconds = ConstantsModel::Instance()->getConstantInt("GUIDE_DELAY_TIME", kUsualSeconds);
    // A configured 0 is replaced by 5 seconds.
    scheduleOnce([this, step](float) { (this->*step)(); }, static_cast<float>(seconds != 0 ? seconds : kUsualSeconds), kFallback);
}

// ---- The scripts' typing

void PlotModule::extendPlotTxt(engine::Node* box, const std::string& text)
{
    // The exchange comes last, so m_typing turns true only when there are a handler and a box to
    // type with. A text that arrives during typing is ignored.
    if (m_handler && box && !std::exchange(m_typing, true)) tellScripts("extendPlotTxt", box, text);
}

void PlotModule::extendPlotWholeTxt(engine::Node* box, const std::string& text)
{
    if (m_handler) tellScripts("extendPlotWholeTxt", box, text);
}

void PlotModule::tellScripts(const char* deed, engine::Node* box, const std::string& text)
{
    // A copy, so the function stays alive if the script sets another handler during the call.
    const engine::ScriptFunction handler = m_handler;
    handler(std::string(deed), engine::ScriptValue(engine::ScriptDict{{"chatNode", box}, {"txt", text}}));
}

static const auto binding =
    engine::ScriptClass<PlotModule>("varnmanual", "varn.PlotModule")
        .base<BaseUIModule>()
        .fn<&PlotModule::setLuaHandler>("setLuaHandler")
        .fn<&PlotModule::setRunningAction>("setRunningAction")
        .fn<&PlotModule::extendPlotTxt>("extendPlotTxt");

} // namespace varn
