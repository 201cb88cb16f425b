// The user's settings that the core itself keeps: volumes, resource versions and the saved login. Read them
// here; the store functions write through at once. The login lies in the protected store, apart from the rest.
#pragma once

#include "game/core/base/Singleton.h"

#include <string>

namespace varn {

class LocalStorage : public Singleton<LocalStorage> {
public:
    bool firstRun = false;
    float musicVolume = 1;
    float soundVolume = 1;
    int resMainVersion = 0;
    int resVersion = 0;
    std::string userName;
    std::string password;

    void init();
    void storeVolume(float music, float sound);
    void storeResMainVersion(int version);
    void storeResVersion(int version);
    // An empty text clears the entry. Another account's name and password are stored at once, lest one stay with the old other.
    void storeLogin(const std::string& newName, const std::string& newPassword);
    void storeUserName(const std::string& text);
    void storePassword(const std::string& text);

private:
    void loadLogin();
};

} // namespace varn
