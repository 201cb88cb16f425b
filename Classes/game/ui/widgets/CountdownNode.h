// Shows in a text how long something still takes, with a bar and a button that appears as soon as the player may
// finish it for free. It is unseen itself, and ticks until it is stopped. For a text alone: countDown() in PanelKit.h.
#pragma once

#include "engine/widget/Controls.h"
#include "game/core/event/ProcessManager.h"

#include <functional>
#include <string>

namespace varn {

class CountdownNode : public engine::Node, public IProcess {
public:
    enum class ECountdownFormatType { None = 0, HoursMinutesSeconds = 1, MinutesSeconds = 2, Words = 3 };
    // Remaining and total seconds, whenever the former change.
    using Update = std::function<void(float remaining, float total)>;

    ENGINE_CREATE(CountdownNode)

    // The format takes the numbers, or the words. Start and duration are seconds of the game's own clock; the type says
    // which buff gives free time, by its bits.
    void start(engine::Node* text, engine::Node* bar, engine::Button* button, int type, const std::string& format,
               ECountdownFormatType formatType, int32_t start, int32_t duration);
    void start(engine::Node* text, engine::Button* button, int type, const std::string& format, ECountdownFormatType formatType,
               int32_t start, int32_t duration)
    {
        this->start(text, nullptr, button, type, format, formatType, start, duration);
    }
    void stop();

    // How much of a countdown of that type the player may skip for free; -1 for one that he never may.
    static int32_t freeSeconds(int type);
    int32_t getLeftTime() const { return m_remaining == -1 ? 0 : m_remaining; }
    bool isRunning() const { return m_text && m_bar && m_remaining > 0; }
    int32_t getDuration() const { return m_duration; }
    int getCdType() const { return m_type; }
    void setUpdataCallBack(Update update) { m_update = std::move(update); }
    void process(float dt) override;

private:
    void updateView();

    Update m_update;
    engine::WeakPtr<engine::Node> m_text, m_bar;
    engine::WeakPtr<engine::Button> m_button;
    std::string m_format;
    ECountdownFormatType m_formatType = ECountdownFormatType::None;
    int32_t m_start = 0, m_duration = 0, m_remaining = 0;
    int m_type = 0;
};

} // namespace varn
