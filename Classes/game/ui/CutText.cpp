/*
 * Shortens words until they fit the lines a label has room for, and ends them with dots if
 * anything was lost. The label itself does the measuring: each trial is set as its text and its
 * lines are counted.
 */
#include "game/ui/CutText.h"

#include "engine/text/Font.h"
#include "engine/text/Label.h"
#include "game/ui/PanelPart.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace varn {

std::string oneLine(std::string text)
{
    std::ranges::replace_if(text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

size_t fittingPart(const std::string& text, const std::function<bool(const std::string&)>& fits)
{
    constexpr size_t kMostBytes = 4000;
    if (text.size() <= kMostBytes && fits(text)) return text.size();
    std::vector<size_t> ends;
    // A cut may only fall where a new character begins, so none is split.
    for (size_t end = 1; end < std::min(text.size(), kMostBytes); ++end)
        if (!continuesCharacter(text[end])) ends.push_back(end);
    // A binary search, which needs `fits` to stay false once a longer start has failed.
    const auto tooLong = std::ranges::partition_point(ends, [&](size_t end) { return fits(text.substr(0, end)); });
    return tooLong == ends.begin() ? 0 : *(tooLong - 1);
}

void showCut(const PanelPart& part, const std::string& path, std::string words)
{
    words = oneLine(std::move(words));
    auto* label = part.find<engine::Label>(path);
    if (!label) return;
    const float lineHeight = engine::Font::get(label->fontName(), label->fontSize()).lineHeight();
    const float height = label->dimensions().height;
    // Height 50 with lines of 20 gives 2 lines, height 15 still gives 1, and height 0 sets no
    // limit.
    const int lines = height > 0 ? std::max(1, static_cast<int>(height / lineHeight)) : std::numeric_limits<int>::max();
    const auto ended = [&words](const std::string& start) { return start.size() < words.size() ? start + "..." : start; };
    const size_t length = fittingPart(words, [&](const std::string& start) {
        label->setText(ended(start));
        return label->lineCount() <= lines;
    });
    // Needed because the last trial may have left a text that was too long.
    label->setText(ended(words.substr(0, length)));
}

} // namespace varn
