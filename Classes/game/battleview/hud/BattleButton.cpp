/*
 * Loads the layout of a battle button and draws the two things such buttons have in common, the
 * frame and the buff icons.
 */
#include "game/battleview/hud/BattleButton.h"

namespace varn {

bool BattleButton::loadLayout(const std::string& path)
{
    m_root = DisplayUtil::CsbnodeByName(path);
    if (m_root) addChild(m_root);
    return m_root != nullptr;
}

void BattleButton::showFrame(const PanelPart& part, const std::string& button, bool selected, const std::string& atRest)
{
    DisplayUtil::SetButtonImgs(part.node(), button, selected ? "fight_btn_down.png" : atRest, "fight_btn_down.png", "fight_btn_gray.png");
}

void BattleButton::showBuffIcons(const std::vector<std::string>& images)
{
    constexpr size_t kSlots = 4;
    // Slots without an image are hidden, so icons of an earlier call do not linger: two images
    // fill slots 0 and 1 and hide 2 and 3. Images after the fourth are ignored.
    root().visible("node_buff", true);
    for (size_t slot = 0; slot < kSlots; ++slot) {
        const std::string path = engine::format("node_buff.img_buf_%d", slot);
        root().visible(path, slot < images.size());
        if (slot < images.size()) root().image(path, images[slot]);
    }
}

} // namespace varn
