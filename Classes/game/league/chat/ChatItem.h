// One line of the chat window: what a player has said, perhaps with a battle that he shares, or what the league tells.
#pragma once

#include "game/model/ChatModel.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

class ConfUnionMessage;

// "infoType" of a row of ConfUnionMessage.
namespace LeagueLine {
enum : int32_t { Message = 1, Alert = 2, Notice = 4 };
} // namespace LeagueLine

// The row that a line of the league itself names as its sender; null for a player's line.
const ConfUnionMessage* leagueLineOf(const ChatData& line);

class ChatItem : public IGridItem<DataGridSuper<ChatItem, ChatData>, ChatData> {
public:
    using Grid = DataGridSuper<ChatItem, ChatData>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const ChatData& line) override;

private:
    void showLeagueLine(const ConfUnionMessage& row);
    void setDataSend();
    // The player's own private line, which names its receiver.
    void setDataCeive();
    void showName(const std::string& name, float x, int32_t vipLevel);
    void showBattle();
    bool isOfAnotherPlayer() const;
    void onBtnClick();
    void reportBtnClick();

    engine::WeakPtr<engine::Node> m_notice, m_alert, m_message;
};

} // namespace varn
