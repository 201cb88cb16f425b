#include "game/ui/PanelPart.h"

#include "engine/text/Label.h"

namespace varn {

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

} // namespace varn
