// Every panel and dialog of the game with something in it, for the gallery and for the tests that walk through all of them.
// A module type that nobody fills here is shown as it opens, so a new panel appears by itself.
#pragma once

#include "game/ui/BaseUIModule.h"
#include "server/Server.h"

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

namespace visit {
class LocalGame;
}

namespace gallery {

struct Exhibit {
    std::string name;
    varn::ModuleType type; // of the module that it shows; kNoType for what is none
    // A panel that asks the server when it opens shows that answer, whatever has been filled in here: its records belong
    // into grownBase().
    std::function<void()> show;
    float seconds = 0.2f;   // until it looks as it is meant to
    bool needsBase = false; // as all of the features do
};

// A feature's exhibits stand in a file of their own in this folder:
//
//     static const Exhibits mail{{"mail_empty", ModuleId::MailView, showEmpty}, {"mail_full", ModuleId::MailView, showFull}};
struct Exhibits {
    Exhibits(std::initializer_list<Exhibit> more);
};

// The exhibits stand over a grown base of the local server, whose answers they get: a game with these options is launched
// and logged in by settle().
server::Options grownBase();
bool settle(visit::LocalGame& game, const engine::Size& screen = {});
// For tests of the kit, in a running game: only a backdrop in place of its first screen, and a player with some stocks.
void setUp();
// What an exhibit stands on, by the content or by the base; it throws Lacking when that is not there.
struct Lacking : std::runtime_error {
    Lacking() : std::runtime_error("an exhibit lacks what it shows") {}
};
template <class T>
T& needed(T* what)
{
    if (!what) throw Lacking();
    return *what;
}
// Selects the first building of that type in the base, as a tap would.
void select(int32_t buildingType);
std::vector<Exhibit> exhibits();
// Battles and other players' cities, with what lies over them, are nothing without what the server sends for them.
bool needsServer(varn::ModuleType type);
// Takes away whatever exhibits have put on the screen.
void clear();

} // namespace gallery
