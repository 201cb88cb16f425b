/*
 * Finds files by name in an ordered list of folders and replaces files as a whole through a draft
 * beside them. The folders and other names are shared by all threads in one Places object under a
 * mutex; a lookup copies what it needs and goes to the disk without the lock. Reading searches the
 * folders, while writing, removing and asking for a size take the path as it is. setPackagedRoot
 * replaces the whole search list, so it has to come before setSearchPaths.
 */
#include "engine/files/Files.h"

#include "engine/base/Log.h"
#include "engine/files/Plist.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>

#include <fcntl.h>
#include <unistd.h>

namespace engine::files {

namespace fs = std::filesystem;

namespace {

// The preloader's worker asks for files while scripts change the list.
struct Places {
    std::mutex mutex;
    std::vector<std::string> search;
    std::string packaged;
    std::string writable;
    // From the name that is asked for to the one that is looked up.
    std::map<std::string, std::string> names;
};

Places& places()
{
    // Never deleted, so a thread that still runs while the process ends can go on using it.
    static auto* instance = new Places();
    return *instance;
}

// "res" becomes "res/". An empty path stays empty, as a lone "/" would turn a relative name into
// one below the file system's root.
std::string asFolder(const std::string& path) { return path.empty() || path.ends_with('/') ? path : path + '/'; }

// The game's own places, also when the host names them from where it was started: a path found below them is
// looked up again as a full one.
std::string asPlace(const std::string& path) { return path.empty() ? path : asFolder(fs::absolute(path)); }

bool isThere(const std::string& path)
{
    // With the error code, a folder that can't be looked into counts as not there instead of
    // throwing.
    std::error_code error;
    return fs::exists(path, error);
}

} // namespace

std::vector<std::string> searchPaths()
{
    const std::lock_guard lock(places().mutex);
    return places().search;
}

void setSearchPaths(const std::vector<std::string>& folders)
{
    const std::lock_guard lock(places().mutex);
    places().search.clear();
    for (const std::string& folder : folders) places().search.push_back(asFolder(folder));
}

std::string packagedRoot()
{
    const std::lock_guard lock(places().mutex);
    return places().packaged;
}

void setPackagedRoot(const std::string& folder)
{
    const std::lock_guard lock(places().mutex);
    places().packaged = asPlace(folder);
    places().search = {places().packaged};
}

std::string writablePath()
{
    const std::lock_guard lock(places().mutex);
    return places().writable;
}

void setWritablePath(const std::string& folder)
{
    createFolder(folder);
    const std::lock_guard lock(places().mutex);
    places().writable = asPlace(folder);
}

std::string fullPath(const std::string& name)
{
    if (name.empty()) return {};
    if (name.starts_with('/')) return isThere(name) ? name : std::string();
    std::vector<std::string> search;
    std::string wanted = name;
    {
        const std::lock_guard lock(places().mutex);
        search = places().search;
        // The other name replaces the asked one: with "a.png" listed as "b.png", only "b.png" is
        // looked for, even where an "a.png" exists.
        if (const auto it = places().names.find(name); it != places().names.end()) wanted = it->second;
    }
    for (const std::string& folder : search)
        if (isThere(folder + wanted)) return folder + wanted;
    return {};
}

bool exists(const std::string& name) { return !fullPath(name).empty(); }

bool isFolder(const std::string& name)
{
    std::error_code error;
    const std::string full = fullPath(name);
    return !full.empty() && fs::is_directory(full, error);
}

std::string read(const std::string& name)
{
    const std::string full = fullPath(name);
    std::error_code error;
    if (full.empty() || !fs::is_regular_file(full, error)) return {};
    std::ifstream file(full, std::ios::binary);
    // The size is -1 if the file has just vanished, which would become a huge length without the
    // lower bound. If it has shrunk, fewer bytes arrive and the string is cut to those.
    std::string bytes(static_cast<size_t>(std::max<int64_t>(size(full), 0)), '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    bytes.resize(static_cast<size_t>(file.gcount()));
    return bytes;
}

bool write(const std::string& path, std::string_view bytes, int mode)
{
    Draft draft(path, mode);
    draft.add(bytes);
    return draft.keep();
}

// The draft lies in the same folder as its target, because a rename replaces a file in one step
// only within one file system.
Draft::Draft(const std::string& path, int mode) : m_path(path), m_draft(path + ".new")
{
    ::unlink(m_draft.c_str());
    // O_EXCL insists on a new file. So the mode takes effect, which it would not on a leftover
    // draft, and a link of that name is not written through.
    m_file = ::open(m_draft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    m_complete = m_file >= 0;
}

Draft::~Draft()
{
    if (m_file >= 0) ::close(m_file);
    ::unlink(m_draft.c_str());
}

void Draft::add(std::string_view bytes)
{
    while (m_complete && !bytes.empty()) {
        // The system may take only a part: of 10 bytes with 4 written, the loop goes on with the
        // other 6. After one failure further pieces are passed over and keep returns false.
        const ssize_t written = ::write(m_file, bytes.data(), bytes.size());
        m_complete = written > 0;
        if (m_complete) bytes.remove_prefix(static_cast<size_t>(written));
    }
}

bool Draft::keep()
{
    // The bytes must reach the disk before the rename, or a power loss could leave the new name
    // with an incomplete file.
    m_complete = m_complete && ::fsync(m_file) == 0;
    // Closes the file even after a failure, and the -1 stops the destructor from closing it twice.
    // A second call of keep therefore returns false.
    m_complete = m_file >= 0 && ::close(std::exchange(m_file, -1)) == 0 && m_complete;
    return m_complete && ::rename(m_draft.c_str(), m_path.c_str()) == 0;
}

bool createFolder(const std::string& path)
{
    std::error_code error;
    fs::create_directories(path, error);
    // Asks for the result, since creating a folder that already exists reports that nothing was
    // created.
    return fs::is_directory(path, error);
}

bool removeAll(const std::string& path)
{
    // With a slash at its end, a link would name the folder behind it.
    std::error_code error;
    // "a/b/" becomes "a/b". A path of slashes alone becomes empty, so nothing is removed. A
    // missing path counts as success.
    fs::remove_all(path.substr(0, path.find_last_not_of('/') + 1), error);
    return !error;
}

int64_t size(const std::string& path)
{
    std::error_code error;
    const auto bytes = fs::file_size(path, error);
    return error ? -1 : static_cast<int64_t>(bytes);
}

void loadNameDictionary(const std::string& path)
{
    const PlistDict root = readPlist(path);
    std::map<std::string, std::string> names;
    if (const auto it = root.find("filenames"); it != root.end())
        for (const auto& [name, value] : it->second.asDict()) names[name] = value.asText();
    // The list is built before the lock is taken and swapped in whole, so a lookup sees the old
    // names or the new ones. A file without "filenames" clears them.
    const std::lock_guard lock(places().mutex);
    places().names = std::move(names);
}

} // namespace engine::files
