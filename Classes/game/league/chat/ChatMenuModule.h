// What can be done with the sender of a chat line. It belongs to the chat window, and is hidden until a line is tapped.
#pragma once

#include "game/model/ChatModel.h"
#include "game/ui/popups/TouchPopup.h"

namespace varn {

class ChatMenuModule : public TouchPopup {
public:
    enum Type { WithInvite = 1, WithoutInvite = 2 };
    ENGINE_CREATE(ChatMenuModule)

    bool init() override;
    using TouchPopup::show;
    // It hangs below its position, and moves up when that is too low.
    void show(const ChatData& line, int type);
    void remove() override;

private:
    void fit(bool withInvite);
    void updateShieldState();
    void onBtnInfo();
    void onBtnCheck();
    void onBtnZ();
    void onBtnChat();
    void onBtnShield();
    void onBtnUnShield();
    void onBtnSendMail();

    ChatData m_line;
    float m_fullHeight = 0;
};

} // namespace varn
