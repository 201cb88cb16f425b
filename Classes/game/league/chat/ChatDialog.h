// The chat bar at the lower edge of the screen, with the three newest lines, and the panel that chooses its channels.
// The bar is made once; it is only hidden while something else takes its place, and follows the chat meanwhile. Scripts show
// and hide it too.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class ChatDialog : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    // With all panels that are cleared away; it alone comes back by itself.
    void remove() override;
    // As scripts remove it: until the place that the screen leaves it changes.
    void hide();
    void updateView();
    // Up to the first character that is beyond a row's width, and "..." then.
    std::string stringCut(const std::string& text);
    // The number of a channel's icon.
    static int getImgId(int32_t channel);

protected:
    Frame frame() const override { return Frame::None; }

private:
    void followScreen();
    void onBtnChat();

    std::optional<bool> m_hadRoom;
    bool m_isShown = false;
};

class ChatSetView : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    void onBtnSelect(int box);
    void onBtnSave();
};

} // namespace varn
