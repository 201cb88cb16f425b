// Every panel and dialog of the game with something in it, for the gallery and for the tests that walk through all of them.
// A module type that nobody fills here is shown as it opens, so a new panel appears by itself.
#pragma once

#include "game/ui/BaseUIModule.h"

#include <functional>
#include <string>
#include <vector>

namespace gallery {

struct Exhibit {
    std::string name;
    varn::ModuleType type; // of the module that it shows; kNoType for what is none
    std::function<void()> show;
    float seconds = 0.2f; // until it looks as it is meant to
};

// A feature's exhibits stand in a file of their own in this folder:
//
//     static const Exhibits mail{{"mail_empty", ModuleId::MailView, showEmpty}, {"mail_full", ModuleId::MailView, showFull}};
struct Exhibits {
    Exhibits(std::initializer_list<Exhibit> more);
};

// In a running game: a backdrop in place of its first screen, and a player with some stocks.
void setUp();
std::vector<Exhibit> exhibits();
// Takes away whatever exhibits have put on the screen.
void clear();

} // namespace gallery
