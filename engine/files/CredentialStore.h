// The saved login, apart from all other settings and never logged. On a phone it lies in the platform's protected storage, to
// which the app's Java side has the way.
//
// Where there is none, or as long as it refuses, it lies in two files that only their owner may read: one with a random key, one
// with the login sealed by it. This is weaker than a phone's key store, which never gives its key away: whoever can read the
// user's files can open it. It keeps the login out of backups and copies of the settings, and shows when somebody changed it.
#pragma once

#include <string>

namespace engine {

struct SavedLogin {
    std::string userName, password;
    bool operator==(const SavedLogin&) const = default;
};

// Empty when it cannot be read.
SavedLogin loadLogin();
// Both texts at once: a name never stands beside another's password, whenever the process ends. False when that can't be done
// now: it is tried again whenever the settings are written.
bool saveLogin(const SavedLogin& login);
bool saveLoginAgain();

} // namespace engine
