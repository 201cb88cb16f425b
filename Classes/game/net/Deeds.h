// What the server has been asked for and has not dealt with yet.
//
// Requests have no numbers, but a server answers one connection in order. So behind a request that somebody waits for the game
// asks for the server's time: when that word comes, all before it has been dealt with. Until then the request is under way,
// whatever came or did not. Whoever asks isUnderWay waits for it; a button that names its request beside its handler does:
//
//     content.click("btn_buy", &SportModule::onBuyBattleTime, MsgId::CSBuyChallengeTimes);
//
// A word may be lost, come late, or before the answer that it stands in for. So it only closes what is open: no message is
// refused for coming after it. After a lost one each button rests until the next word, and the last one for ten seconds; such a
// pause puts the game in step again. A word too many wakes none that pays before anything else has come.
//
// Scripts send what they like; their requests are under way like ours.
#pragma once

#include "game/net/Views.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace varn {

struct Deed {
    int request = 0;                // by its message, also when diamonds are to pay for what was missing
    int function = 0;               // by which the server knows what is paid for; 0 without one
    std::vector<int64_t> numbers{}; // that the request carries
    std::vector<int64_t> things{};  // those of its first field: what it is about
    int64_t since = 0;
    int brings = 0;          // the message with a battle or a view that has not come yet; 0 for none
    int view = 0;            // the number of that view
    int64_t promised = 0;    // when the server has agreed to that battle
    bool isWordDue = false;  // of the server's time, which was asked for behind this one
    bool isAnswered = false; // something else has come before that, and no mere talk
    bool isDealtWith = false;
};

class Deeds {
public:
    // What follows the request in the same write.
    std::string sent(int id, std::string_view body);
    // Behind all that was sent, since somebody has begun to wait for it. Mostly empty.
    std::string askIfWanted();
    // Whether the scripts are to hear of the message: of the time when they have asked, or nobody has.
    bool received(int id, std::string_view body);
    void clear();

    // That request, or one that counts as the same; for that thing, or for any.
    bool isUnderWay(int request, std::optional<int64_t> thing);
    // Another one behind the one that is being answered: what the server says now is older than it.
    bool isAskedAgain(int request, std::optional<int64_t> thing);
    // Whether the stocks may be less than they seem, since something is being paid for.
    bool isPaying() const;
    // Whose answer a message is, by what it says: of what fits, the oldest that is open, else the last of all. It is dealt with.
    using Fits = std::function<bool(const Deed&)>;
    const Deed* whose(const Fits& fits);
    // A server may say that something costs too much without saying what. Null when that could be several things.
    std::optional<std::string> complete(std::string_view alert);

    // A battle has been agreed to, and comes later.
    void promise();
    // It is there, or will not come any more.
    void settleBattles();
    // Whose view that message is; it has come now. Null when nobody has asked for one: the server means it to be seen.
    const Deed* takeView(int message, const Fits& fits = [](const Deed&) { return true; });
    bool isAwaited(const Deed* view) const { return !view || views.isAwaited(view->view); }
    // One is to come, and he has not turned to anything else.
    bool isViewAwaited() const;
    Views views;

private:
    using Iterator = std::vector<Deed>::iterator;

    std::string ask();
    bool hearTime(std::string_view word);
    bool isAnswer(std::string_view word);
    Deed* match(const Fits& fits);
    Iterator turn();
    Iterator find(Iterator from, int request, std::optional<int64_t> thing);
    void dealWith(Iterator end);
    bool isWordLost(const Deed& deed) const;
    bool isOpen(const Deed& deed) const;

    std::vector<Deed> m_deeds; // in their order, which is that of the answers
    struct Line {
        int64_t heardAt = 0;     // when the server has said the last thing, by the game's clock
        int64_t speaksSince = 0; // the end of its last long silence
        int64_t toldTime = 0;    // by the server's clock, while a second word may follow
        int asked = 0;           // times that the game or its scripts wanted to know the time, and have not heard it
        bool isWordWanted = false;
    } m_line;
    bool m_tellsItself = false; // the server tells its time unasked
};

bool isUnderWay(int request, std::optional<int64_t> thing = {});
bool isAskedAgain(int request, std::optional<int64_t> thing = {});

} // namespace varn
