// The saved login, apart from all other settings and never logged.
#pragma once

#include <memory>
#include <string>

namespace engine {

class CredentialStore {
public:
    // The platform's own.
    static CredentialStore& instance();
    virtual ~CredentialStore() = default;

    // Entries are "username" and "password". What cannot be read is empty; what cannot be written is kept
    // until the process ends.
    virtual std::string get(const std::string& entry) = 0;
    virtual void set(const std::string& entry, const std::string& value) = 0;
    virtual void clear(const std::string& entry) = 0;
};

// Two files that only their owner may read: one with a random key, one with the entries sealed by it. This is
// weaker than a phone's key store, which never gives its key away: whoever can read the user's files can open it.
// It keeps the login out of backups and copies of the settings, and shows when somebody changed it.
std::unique_ptr<CredentialStore> makeFileCredentialStore(const std::string& folder);

} // namespace engine
