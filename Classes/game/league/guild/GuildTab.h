// A page of the league window. The scripts make it when the window asks for its name, and fill it when the window or
// the page itself asks them to; see GuildModule.
#pragma once

#include "engine/widget/ScrollView.h"
#include "game/core/event/ProcessManager.h"
#include "game/ui/PanelModule.h"

namespace varn {

class GuildTab : public PanelModule {
public:
    // It hears its events from here on, also while another page is shown.
    bool init() override;
    // Asks the scripts for a refresh.
    void show() override;
    // Only rests: the window calls it before every refresh, and keeps the page.
    void remove() override;
    virtual void updateView() = 0;
    // Of its class, under which the scripts know it.
    virtual const char* tabName() const = 0;

protected:
    Frame frame() const override { return Frame::None; }
    // The scroll view for its list; null without one.
    engine::ScrollView* listPlace(const char* logName = "GuildListModule");
    // What it does every frame until its next records.
    virtual IProcess* listProcess() const { return nullptr; }
};

} // namespace varn

#define GUILD_TAB_CLASS(Class) \
    PANEL_CLASS                \
public:                        \
    ENGINE_CREATE(Class)       \
    const char* tabName() const override { return #Class; }
