#include "game/ui/widgets/CountdownNode.h"

#include "engine/base/Format.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/Time.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/BufferModel.h"

#include <city.pb.h>

namespace varn {

namespace {

constexpr int kHour = 3600, kMinute = 60;

// Which effect of the player's buffs gives free seconds, by the countdown's bits.
struct FreeTime {
    int types;
    int effect;
};
constexpr FreeTime kFreeTimes[] = {{1, BuffEffect::FreeBuildingSeconds}, {4 | 128, BuffEffect::FreeResearchSeconds}};

int32_t secondsLeft(int64_t start, int64_t duration) { return saturated(start + duration - Time::Instance()->getSeconds()); }

} // namespace

int32_t CountdownNode::freeSeconds(int type)
{
    for (const FreeTime& time : kFreeTimes)
        if (type & time.types) return BufferModel::Instance()->getBuffInfoByType(BuffClass::Player, time.effect).addvalue();
    return -1;
}

void CountdownNode::start(engine::Node* text, engine::Node* bar, engine::Button* button, int type, const std::string& format,
                          ECountdownFormatType formatType, int32_t start, int32_t duration)
{
    if (formatType == ECountdownFormatType::None) return;
    m_text = text;
    m_bar = bar;
    m_button = button;
    m_type = type;
    m_format = format;
    m_formatType = formatType;
    m_start = start;
    m_duration = duration;
    m_remaining = secondsLeft(start, duration);
    setVisible(false);
    ProcessManager::add(this);
    updateView();
}

void CountdownNode::stop()
{
    ProcessManager::remove(this);
    m_remaining = 0;
}

void CountdownNode::process(float)
{
    const int32_t remaining = std::max(0, secondsLeft(m_start, m_duration));
    if (remaining == m_remaining) return;
    m_remaining = remaining;
    updateView();
    const Update update = m_update;
    if (update) update(static_cast<float>(remaining), static_cast<float>(m_duration));
}

void CountdownNode::updateView()
{
    const int s = m_remaining;
    switch (m_formatType) {
    case ECountdownFormatType::HoursMinutesSeconds:
        DisplayUtil::SetTextString(m_text, engine::format(m_format, s / kHour, s % kHour / kMinute, s % kMinute));
        break;
    case ECountdownFormatType::MinutesSeconds:
        DisplayUtil::SetTextString(m_text, engine::format(m_format, s / kMinute, s % kMinute));
        break;
    case ECountdownFormatType::Words:
        DisplayUtil::SetTextString(m_text, engine::format(m_format, TimeUtil::GetFormatStrOfSecondsChar(s)));
        break;
    case ECountdownFormatType::None: break;
    }
    DisplayUtil::SetLoadingBarValue(m_bar, m_duration > 0 ? static_cast<float>(s) / static_cast<float>(m_duration) * 100 : 0);
    if (m_button) m_button->setVisible(freeSeconds(m_type) >= s);
}

} // namespace varn
