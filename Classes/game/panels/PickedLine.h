// The line of a list that was tapped: one of a ranking, or one of the chat. Who listens takes only his own kind.
#pragma once

namespace varn {

struct ChatData;
struct RankData;

struct PickedLine {
    const RankData* rank = nullptr;
    const ChatData* chat = nullptr;
};

} // namespace varn
