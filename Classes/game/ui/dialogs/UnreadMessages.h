// What the player has been told and has not read yet. The info dialog shows the first of it: who hides that dialog or takes
// it away loses nothing.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"

#include <deque>
#include <functional>
#include <string>

namespace varn {

class TipsPanelInfoModule;

class UnreadMessages : public Singleton<UnreadMessages>, public IProcess {
public:
    struct Message {
        std::string title, text, button;
        std::function<void()> onRead;
        // When it has become pointless it goes unread. Null = never.
        std::function<bool()> stands{};
    };
    // Null when no dialog can be shown; then it is lost.
    TipsPanelInfoModule* add(Message message);
    void process(float) override;

private:
    TipsPanelInfoModule* showFirst();
    void read();

    std::deque<Message> m_messages;
};

} // namespace varn
