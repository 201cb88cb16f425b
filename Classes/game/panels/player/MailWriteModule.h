// Writes a mail to the receiver that the mail model names: one player, or else the whole league.
#pragma once

#include "engine/widget/EditBox.h"
#include "game/ui/PanelModule.h"

namespace varn {

class MailWriteModule : public PanelModule {
    PANEL_CLASS
public:
    static void writeTo(int64_t playerId, const std::string& name);
    static void writeToLeague();

    void setTitle(const std::string& title);

private:
    void onSender();

    engine::WeakPtr<engine::EditBox> m_title;
};

} // namespace varn
