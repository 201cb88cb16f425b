#include "game/ui/PanelPart.h"

#include "engine/text/Label.h"

#include <algorithm>

namespace varn {

float percentOf(int64_t part, int64_t whole)
{
    return whole > 0 ? static_cast<float>(std::clamp(100.0 * static_cast<double>(part) / static_cast<double>(whole), 0.0, 100.0)) : 0;
}

bool PanelPart::isChecked(const std::string& path) const
{
    const auto* box = find<engine::CheckBox>(path);
    return box && box->isSelected();
}

void PanelPart::onCheck(const std::string& path, std::function<void(bool)> handler) const
{
    if (auto* box = find<engine::CheckBox>(path))
        box->onChange([handler = std::move(handler)](engine::CheckBox*, bool checked) { handler(checked); });
}

void PanelPart::bindTap(const std::string& path, Callback callback) const
{
    constexpr float kLongestTap = 8;
    auto* widget = find<engine::Widget>(path);
    if (!widget) return;
    widget->setTouchEnabled(true);
    widget->setSwallowTouches(false);
    widget->onClick([callback = std::move(callback)](engine::Widget* sender) {
        if (DisplayUtil::ClickCheck(sender, kLongestTap)) callback(sender);
    });
}

// Scaled, not set in a smaller font: the label keeps its place and area, and the next words start from the layout's size.
void PanelPart::fitted(const std::string& path, const std::string& words) const
{
    constexpr float kScales[] = {1, 0.9f, 0.8f, 0.7f, 0.6f, 0.5f};
    plain(path, words);
    auto* label = find<engine::Label>(path);
    if (!label) return;
    const engine::Size area = label->dimensions() * label->scale();
    if (area.width <= 0 || area.height <= 0) return;
    for (const float scale : kScales) {
        label->setScale(scale);
        label->setDimensions({area.width / scale, 0});
        if (label->contentSize().height * scale <= area.height) break;
    }
    label->setDimensions(area * (1 / label->scale()));
}

float PanelPart::scaleToFit(const std::string& path, float width) const
{
    const engine::Node* place = node(path);
    const float room = place ? place->contentSize().width : 0;
    return room > 0 && width > room ? room / width : 1;
}

} // namespace varn
