// The account service: asks it to start, check a name, register, and tells the answers on the event bus. Keeps the
// saved login of the game's own accounts, and for this run that of a platform account.
#pragma once

#include "engine/files/CredentialStore.h"

#include <cstdint>
#include <optional>
#include <string>

namespace varn {

class LoginHelper {
public:
    static std::string getStartString();
    static std::string getUserVerifyString(const std::string& userName);
    static std::string getRegString(const std::string& userName, const std::string& password);
    static std::string getGameCenterRegString(const std::string& account);
    static std::string getAndroidRegString(const std::string& account, const std::string& backinfo, const std::string& f);

    // Only until the service has answered once.
    static void sendStartRequest();
    static void sendUserVerifyRequest(const std::string& userName);
    static void sendRegisterRequest(const std::string& userName, const std::string& password);
    static void sendRegGameCenterRequest(const std::string& account);
    static void sendAndroidRequest(const std::string& account, const std::string& backinfo, const std::string& f);
    // Of the requests for a platform account only the last is heard, until it is dropped.
    static bool isPlatformAsked() { return m_platformAsked != 0; }
    static void dropPlatformRequest() { m_platformAsked = 0; }
    static bool isLoginStarted() { return m_bLoginStarted; }

    // The login that is being tried, else the saved one.
    static std::string getUserName();
    static std::string getPassword();
    static void saveUserPassword(const std::string& userName, const std::string& password);
    // What is typed may be wrong: it takes the saved login's place only when a server has let it in.
    static void tryLogin(const std::string& userName, const std::string& password);
    static bool isTrying() { return m_tried.has_value(); }
    static void endTry(bool letIn);
    // The name stays.
    static void clearUserPassword();
    static std::string getSdkUserName() { return m_sdk_username; }
    static std::string getSdkPassword() { return m_sdk_password; }

    static std::string getServerListUrl();
    static std::string getServerListNotice();

    // How the services know this device.
    static std::string macDigest();
    // Only an encrypted connection may; any other address is logged.
    static bool mayCarryPassword(const std::string& url);

private:
    static void sendPlatformRequest(const std::string& url);

    inline static bool m_bLoginStarted = false;
    inline static int m_platformAsked = 0; // the number of the request that is waited for
    inline static std::string m_sdk_username, m_sdk_password;
    inline static std::optional<engine::SavedLogin> m_tried;
};

class PaymentHelper {
public:
    // The scripts run the purchase.
    static bool requestPayment(int32_t sn, const std::string& extraInfo);
};

} // namespace varn
