// A long text that scrolls: the news that the login screens fetch.
#pragma once

#include "game/ui/dialogs/DialogModule.h"

namespace varn {

class TipsNoticeModule : public DialogModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsNoticeModule)
    TipsNoticeModule() : DialogModule(800) {}
    // The layout has a title and a label of its own.
    void setContentText(Text title, Text text, Text buttonLabel, Callback callback);
    void show() override;
    bool goBack() override { return onYesClick(nullptr), true; }

protected:
    Frame frame() const override { return Frame::Standard; }
};

} // namespace varn
