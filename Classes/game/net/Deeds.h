// What the server has been asked for and has not dealt with yet.
//
// Requests have no numbers, but a server answers one connection in order. So each request takes a question along, for the
// server's time: when that word comes, all before it has been dealt with. The request is under way until then, whatever came
// or did not, and what arrives meanwhile is its answer. The time is asked for twice, since a server also tells it by itself:
// two such words at once can only be the answer.
//
// What costs something is not to be asked for again so long: the price that the player agreed to is that of once. So its
// button rests, also in a panel that has only just been opened:
//
//     content.restWhile("btn_buy", [this] { return isUnderWay(MsgId::CSBuyShopItem, m_goods.index()); });
//
// Scripts send what they like; their requests are under way like ours.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace google::protobuf {
class Message;
}

namespace varn {

struct Deed {
    int request = 0;                // by its message, also when diamonds are to pay for what was missing
    int function = 0;               // by which the server knows what is paid for; 0 without one
    std::vector<int64_t> numbers{}; // that the request carries
    std::vector<int64_t> things{};  // those of its first field: what it is about
    int64_t since = 0;
    int view = 0;            // the number of the view that it brings; 0 for none
    bool isPromised = false; // what it brings is still to come, maybe after the answer
    bool isDealtWith = false;
};

class Deeds {
public:
    // What follows a request in the same write.
    static std::string questionAfter(int request);
    // Whether it costs something, and the same is under way already: some button does not rest.
    bool isRepeated(const google::protobuf::Message& request) const;
    void sent(int id, std::string_view body);
    void received(int id, std::string_view body);
    void clear();

    // That request, or one that counts as the same; for that thing, or for any.
    bool isUnderWay(int request, std::optional<int64_t> thing) const;
    // Another one behind the one that is being answered: what the server says now is older than it.
    bool isAskedAgain(int request, std::optional<int64_t> thing) const;
    // Whether the stocks may be less than they seem, since something is being paid for.
    bool isPaying() const;
    // Whose answer the server gives now. Null when it speaks by itself.
    const Deed* answered() const;
    // A server may say that something costs too much without saying what: then it is what it answers.
    std::string complete(std::string_view alert) const;

    // What is being answered has been accepted, if it is that request or one like it; its battle comes later.
    void promise(int request);
    // The battle is there, or it will not come any more.
    void settle(int request);

    // ---- Views: somebody's base, the player's own land, a replay. He waits for the last that he has asked for, until he turns
    // to something else.
    // For a replay that does not come over the line. Its number.
    int awaitView() { return m_awaited = ++m_views; }
    bool isAwaited(int view) const { return view == m_awaited; }
    // Whose view has come. Null when nobody has asked for one: the server means it to be seen. A late one may come while the
    // next is being answered; then the view tells whose it is, as far as that can be seen.
    const Deed* bringer(const std::function<bool(const Deed&)>& fits = [](const Deed&) { return true; });
    bool isAwaited(const Deed* bringer) const { return !bringer || isAwaited(bringer->view); }
    // Or only from what that request brings.
    void turnAway(std::optional<int> request = {});

private:
    Deed* current();
    bool isUnderWay(std::vector<Deed>::const_iterator from, int request, std::optional<int64_t> thing) const;

    std::vector<Deed> m_deeds;     // the oldest first: the server answers in their order
    std::optional<int64_t> m_word; // the time that the server has told once
    int m_views = 0;
    int m_awaited = 0;
};

bool isUnderWay(int request, std::optional<int64_t> thing = {});
bool isAskedAgain(int request, std::optional<int64_t> thing = {});
// The player has turned to something else: a base or a replay that he has asked for does not open any more.
void turnAway(std::optional<int> request = {});

} // namespace varn
