// A new folder for this process alone. It goes with the process, however that ends.
#pragma once

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <system_error>

inline std::filesystem::path newFolder()
{
    std::string path = std::filesystem::temp_directory_path() / "game-XXXXXX";
    // Removes what it has read when we close its input by ending. No Ctrl+C reaches it.
    FILE* remover = mkdtemp(path.data()) ? popen("exec setsid xargs -0 rm -rf", "we") : nullptr;
    if (!remover) throw std::system_error(errno, std::generic_category(), path);
    std::fputs(path.c_str(), remover);
    std::fflush(remover);
    return path;
}
