// A peer who is in the game, with a new account of his name or with the one that he had.
#pragma once

#include "server/Reply.h"
#include "tests/support/Peer.h"

#include <account.pb.h>
#include <session.pb.h>

namespace test {

struct PeerPlayer : Peer {
    PeerPlayer(server::Server& host, const std::string& name) : Peer(host)
    {
        host.addAccount(name, "pw");
        id = enter(name, "pw", name);
        kept = host.world().players.find(id);
    }

    template <class M>
    bool gets()
    {
        M message;
        return receive(message);
    }
    // Until the server has answered all that he sent, which he forgets.
    void settle() { gets<varn::msg::CSLogin>(); }
    // Empty when the server does it.
    template <class M>
    std::string refusalOf(const std::string& fields)
    {
        settle();
        say<M>(fields);
        varn::msg::SCErrorNotice notice;
        receive(notice);
        return notice.content();
    }

    int64_t id;
    server::saved::Player* kept;
};

} // namespace test
