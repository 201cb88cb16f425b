// A story of the tutorial: lines of ConfPlot, each with a speaker, his box and up to three parts of text, which the
// scripts type out. A tap completes the part that is being typed, or brings the next. At its end it raises
// Event::StoryOver and goes.
#pragma once

#include "engine/script/ScriptEngine.h"
#include "game/config/ConfPlot.h"
#include "game/ui/PanelModule.h"

namespace varn {

class PlotModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override {}
    void remove() override;
    bool goBack() override { return true; }
    virtual void updateView() {}

    void setData(const std::vector<const ConfPlot*>& lines);
    // Unless the player taps, the whole story ends after so many seconds; never for 0.
    void setAutoRunTime(float seconds);
    // Shows the line that is due, or ends.
    void doPlot();

    // It is called with "extendPlotTxt" to type a text and with "extendPlotWholeTxt" to show all of it, each with
    // {chatNode, txt}, and answers with setRunningAction(false) when the text stands.
    void setLuaHandler(engine::ScriptFunction handler) { m_handler = std::move(handler); }
    void setRunningAction(bool typing) { m_typing = typing; }
    void extendPlotTxt(engine::Node* box, const std::string& text);
    void extendPlotWholeTxt(engine::Node* box, const std::string& text);

protected:
    Frame frame() const override { return Frame::None; }

private:
    enum class State { Entering, Reading, Leaving, Closing };
    using Step = void (PlotModule::*)();

    void showPlot(const ConfPlot& line);
    void seatSpeaker(const ConfPlot& line, engine::Node* box);
    void onBtn();
    bool goOnWithText();
    void hurry(Step step);
    void play(const char* animation, Step then);
    void OnInAniOver();
    void OnOutAniOver();
    void runOverAction();
    void onOverAction();
    void end();
    void tellScripts(const char* deed, engine::Node* box, const std::string& text);

    std::vector<ConfPlot> m_lines;
    size_t m_line = 0;
    size_t m_part = 0;
    State m_state = State::Entering;
    bool m_typing = false;
    engine::ScriptFunction m_handler;
    engine::WeakPtr<engine::Node> m_speaker;
};

} // namespace varn
