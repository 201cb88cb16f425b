// What the server has been asked for and has not answered yet. A deed is under way from its request until its answer, a
// refusal or the end of the connection, however long that takes; a server may drop a request without a word, so no longer
// than half a minute.
//
// What costs something is not to be asked for again so long: the price that the player agreed to is that of once. So its
// button rests, also in a panel that has only just been opened:
//
//     content.restWhile("btn_buy", [this] { return isUnderWay(MsgId::CSBuyShopItem, m_goods.index()); });
//
// Scripts send what they like; their requests are under way like ours.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace google::protobuf {
class Message;
}

namespace varn {

struct Deed {
    int request;                  // by its message, also when diamonds are to pay for what was missing
    int function;                 // by which the server knows what is paid for; 0 without one
    std::vector<int64_t> numbers; // that the request carries
    std::vector<int64_t> things;  // those of its first field: what it is about
    int64_t since;
    bool answered;
};

class Deeds {
public:
    // Whether it costs something, and the same is under way already: some button does not rest.
    bool isRepeated(const google::protobuf::Message& request) const;
    void sent(int id, std::string_view body);
    // Ends the deed that this message answers, which is at hand until the next one.
    void received(int id, std::string_view body);
    void clear();

    // That request, or one that counts as the same; for that thing, or for any.
    bool isUnderWay(int request, std::optional<int64_t> thing) const;
    // What the message that is being handled answers. Null when it came by itself.
    const Deed* answered() const { return m_answered ? &*m_answered : nullptr; }

private:
    std::vector<Deed> m_deeds; // the oldest first: the server answers in their order
    std::optional<Deed> m_answered;
};

bool isUnderWay(int request, std::optional<int64_t> thing = {});

} // namespace varn
