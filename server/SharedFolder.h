// Whoever plays in a folder plays on one server. The first one keeps it; later ones are told where that listens, and it goes on
// for as long as one of them is there.
#pragma once

#include <string>
#include <vector>

namespace server {

class SharedFolder {
public:
    // Waits while a keeper starts or ends. Without a folder there is nothing to share.
    explicit SharedFolder(const std::string& folder);
    ~SharedFolder();
    SharedFolder(const SharedFolder&) = delete;

    // What the keeper has told; empty when it is this program.
    const std::string& told() const { return m_told; }
    // For a guest: whether the keeper is there.
    bool isKept() const { return isOpen(m_socket); }
    // For the keeper: whether a guest is there. New ones are told this.
    bool hasGuests(const std::string& words);

private:
    static bool isOpen(int socket);

    int m_socket = -1; // where the keeper takes guests, or a guest's line to him
    std::string m_told;
    std::vector<int> m_guests;
};

} // namespace server
