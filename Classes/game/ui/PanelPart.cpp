/*
 * Turns taps on a layout's widgets into calls of the owner's handlers. The click() and tap()
 * templates pass a handler through heard(), which picks its sound by the widget's name, and pair
 * it with a condition from restFor(); bindClick() then ties both to the owner's life. The rest are
 * small helpers for bars, check boxes and text that must fit.
 */
#include "game/ui/PanelPart.h"

#include "engine/text/Label.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/Tutorial.h"
#include "game/net/Deeds.h"

#include <algorithm>

namespace varn {

float percentOf(int64_t part, int64_t whole)
{
    // 1 of 4 gives 25, and 5 of 4 is held at 100. The product is formed in double, so large counts
    // can't overflow an integer.
    return whole > 0 ? static_cast<float>(std::clamp(100.0 * static_cast<double>(part) / static_cast<double>(whole), 0.0, 100.0)) : 0;
}

bool isTap(engine::Node* sender) { return Tutorial::takesTouch() || DisplayUtil::ClickCheck(sender); }

bool PanelPart::isChecked(const std::string& path) const
{
    const auto* box = find<engine::CheckBox>(path);
    return box && box->isSelected();
}

void PanelPart::onCheck(const std::string& path, std::function<void(bool)> handler) const
{
    auto* box = find<engine::CheckBox>(path);
    if (!box) return;
    box->setEnabled(true);
    box->onChange(engine::whileAlive(&m_owner, [handler = std::move(handler)](engine::CheckBox*, bool checked) {
        AudioManager::press(&AudioManager::playConfirmBtn, [&] { handler(checked); });
    }));
}

// All layouts use these names. An area that closes a panel or keeps touches from it is no button, and silent.
PanelPart::Callback PanelPart::heard(const std::string& path, Callback callback)
{
    // Without a dot rfind() gives npos, and npos + 1 is 0, so the whole path is the name.
    const std::string name = path.substr(path.rfind('.') + 1);
    if (name.starts_with("panel_"))
        return [callback = std::move(callback)](engine::Widget* sender) {
            if (!sender->isTouchSpent()) callback(sender);
        };
    const auto cue = name == "btn_close" || name == "btn_back" ? &AudioManager::playBackBtn : &AudioManager::playConfirmBtn;
    return [callback = std::move(callback), cue](engine::Widget* sender) { AudioManager::press(cue, [&] { callback(sender); }); };
}

PanelPart::Rest PanelPart::restFor(int request, std::optional<int64_t> thing)
{
    return [request, thing] { return isUnderWay(request, thing); };
}

PanelPart::Rest PanelPart::restFor(int request, std::function<int64_t()> thing)
{
    return [request, thing = std::move(thing)] { return isUnderWay(request, thing()); };
}

// A button asks in every frame whether it rests, and so waits for the end of that. Anything else begins to wait with its tap.
void PanelPart::bindClick(engine::Widget* widget, Callback callback, Rest rest) const
{
    if (!widget) return;
    // An empty condition stays empty, so that the test after the tap still skips it.
    if (rest) rest = engine::whileAlive(&m_owner, std::move(rest));
    widget->onClick(engine::whileAlive(&m_owner, [callback = std::move(callback), rest](engine::Widget* sender) {
        callback(sender);
        if (rest) rest();
    }));
    // The click handler took its own copy above, so only here may `rest` be moved away.
    widget->restWhile(std::move(rest));
}

engine::Widget* PanelPart::transparent(const std::string& path) const
{
    auto* widget = find<engine::Widget>(path);
    if (!widget) return nullptr;
    widget->setTouchEnabled(true);
    // tapAlone() turns swallowing on after tap() has come through here; the other order would undo
    // it.
    widget->setSwallowTouches(false);
    return widget;
}

void PanelPart::fitted(const std::string& path, const std::string& words) const
{
    plain(path, words);
    if (auto* label = find<engine::Label>(path)) label->setShrinks(true);
}

float PanelPart::scaleToFit(const std::string& path, float width) const
{
    const engine::Node* place = node(path);
    const float room = place ? place->contentSize().width : 0;
    // A row of 300 in a node of 200 gets 2/3, one of 150 stays at 1. A missing node counts as no
    // room, and also gives 1.
    return room > 0 && width > room ? room / width : 1;
}

} // namespace varn
