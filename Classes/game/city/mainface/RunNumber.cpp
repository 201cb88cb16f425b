/*
 * Rolls a label's number towards a target with a timer that is scheduled on the label itself.
 * SetRunTextString() picks the step once through stepOf(), and the timer then adds it until the
 * target is reached and unschedules itself. The number shown last is shared between object and
 * timer, so a new target continues from wherever the roll has got to.
 */
#include "game/city/mainface/RunNumber.h"

#include "game/core/node/DisplayUtil.h"

#include <span>

namespace varn {

namespace {

struct Step {
    int64_t fromDistance;
    int64_t size;
};
// The last entry whose distance is reached gives the step. Over a distance of 1200, rising takes
// steps of 11 and 110 frames, falling steps of 61 and 20 frames.
constexpr Step kRising[] = {{0, 1}, {500, 11}, {5'000, 111}, {50'000, 1'111}, {500'000, 11'111}};
constexpr Step kFalling[] = {{0, 1}, {100, 11}, {1'000, 61}, {5'000, 461}, {50'000, 4'461}, {500'000, 44'461}};
// Beyond the tables' reach a roll would take minutes.
constexpr int64_t kMostFrames = 500;

} // namespace

RunNumber::RunNumber(std::string key, bool kFormat) : m_key(std::move(key)), m_kFormat(kFormat) {}

int64_t RunNumber::stepOf(int64_t from, int64_t to)
{
    const int64_t distance = to > from ? to - from : from - to;
    int64_t size = 1;
    for (const Step& step : to > from ? std::span<const Step>(kRising) : std::span<const Step>(kFalling))
        if (distance >= step.fromDistance) size = step.size;
    // For a distance of 50,000,000 this gives 100,000 instead of the table's step, and so 500
    // frames.
    size = std::max(size, distance / kMostFrames);
    return to > from ? size : -size;
}

std::string RunNumber::wordsOf(int64_t value, bool kFormat)
{
    constexpr int64_t kLongestPlain = 99'999;
    // 99999 stays as it is and 123456 becomes "123k", the rest being cut off. Negative numbers are
    // written in full.
    return kFormat && value > kLongestPlain ? std::to_string(value / 1000) + "k" : std::to_string(value);
}

void RunNumber::SetRunTextString(engine::Node* root, const std::string& path, int64_t value)
{
    // Far from the ends of its type, whatever a server says.
    constexpr int64_t kLargest = INT64_MAX / 4;
    // The difference of two such values still fits into int64_t, which stepOf() relies on.
    value = std::clamp(value, -kLargest, kLargest);
    engine::Node* label = DisplayUtil::GetChildByName(root, path);
    if (!label) return;
    if (m_label.get() != label) {
        m_label = label;
        *m_shown = value;
    }
    label->unschedule(m_key);
    // Also the way of a label's first value, since m_shown has just been set to it.
    if (*m_shown == value) return DisplayUtil::SetTextString(label, getStringFormat(value));
    // The timer works on copies and the shared number, never on this object. The last step is cut
    // to land on the target exactly, which the test for the end needs.
    label->schedule(
        [label, value, step = stepOf(*m_shown, value), shown = m_shown, key = m_key, kFormat = m_kFormat](float) {
            *shown = step > 0 ? std::min(*shown + step, value) : std::max(*shown + step, value);
            DisplayUtil::SetTextString(label, wordsOf(*shown, kFormat));
            if (*shown == value) label->unschedule(key);
        },
        m_key);
}

} // namespace varn
