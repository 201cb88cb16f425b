// An officer buys an advertisement for his league, or changes the words of the one that runs.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class GuildRecommendModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void showOffer();

private:
    void onBtn1();
    void onBtn2();
    void onAnswer(bool good, bool closes, const char* noticeKey);
    void showTimeLeft();
};

} // namespace varn
