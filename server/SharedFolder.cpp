/*
 * Settles which program keeps a folder by binding a local socket whose name is derived from that
 * folder. Whoever binds it is the keeper; the others connect and wait for his words. Both sides
 * then hold the connection open, and its end tells each that the other has gone.
 */
#include "server/SharedFolder.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <stdexcept>

namespace server {

// A name that the system forgets with its owner, however he ends.
static sockaddr_un addressOf(const std::string& folder)
{
    // Device and inode name the folder itself, so different paths to it give the same address. It
    // must exist by now.
    struct stat found{};
    ::stat(folder.c_str(), &found);
    sockaddr_un address{AF_UNIX, {}};
    // The first byte stays zero, which puts the name outside the file system. The zeros behind the
    // text belong to the name too, so bind and connect must pass the same size.
    std::snprintf(address.sun_path + 1, sizeof address.sun_path - 1, "game_server %ju %ju", uintmax_t{found.st_dev},
                  uintmax_t{found.st_ino});
    return address;
}

// Anybody on this machine can take the name.
static bool isOwn(int socket)
{
    ucred keeper{};
    socklen_t size = sizeof keeper;
    return ::getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &keeper, &size) == 0 && keeper.uid == ::geteuid();
}

SharedFolder::SharedFolder(const std::string& folder)
{
    if (folder.empty()) return;
    std::filesystem::create_directories(folder);
    const sockaddr_un address = addressOf(folder);
    const auto* name = reinterpret_cast<const sockaddr*>(&address);
    // Connecting fails while a keeper has bound but does not listen yet, or has just ended. Then,
    // or when he closes without a word, everything starts again after 5 ms, and this program may
    // become the keeper itself.
    for (;; ::usleep(5000)) {
        m_socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (::bind(m_socket, name, sizeof address) == 0) break;
        char words[4096];
        const bool isTaken = ::connect(m_socket, name, sizeof address) == 0;
        if (isTaken && !isOwn(m_socket)) throw std::runtime_error("another user plays in " + folder);
        // Blocks until the keeper next calls hasGuests().
        const ssize_t length = isTaken ? ::recv(m_socket, words, sizeof words, 0) : 0;
        if (length > 0) {
            m_told.assign(words, static_cast<size_t>(length));
            return;
        }
        ::close(m_socket);
    }
    ::listen(m_socket, SOMAXCONN);
    ::fcntl(m_socket, F_SETFL, O_NONBLOCK);
}

SharedFolder::~SharedFolder()
{
    for (const int guest : m_guests) ::close(guest);
    ::close(m_socket);
}

bool SharedFolder::isOpen(int socket)
{
    char byte;
    // Zero means that the other side has closed; -1, as when nothing has come, counts as open.
    return ::recv(socket, &byte, 1, MSG_DONTWAIT) != 0;
}

bool SharedFolder::hasGuests(const std::string& words)
{
    // MSG_NOSIGNAL keeps a guest who has already left from ending the keeper with SIGPIPE.
    for (int guest; (guest = ::accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)) >= 0; m_guests.push_back(guest))
        ::send(guest, words.data(), words.size(), MSG_NOSIGNAL);
    // The && closes only those who have gone, in the same pass that erases them.
    std::erase_if(m_guests, [](int guest) { return !isOpen(guest) && ::close(guest) == 0; });
    return !m_guests.empty();
}

} // namespace server
