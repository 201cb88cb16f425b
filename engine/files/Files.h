// Files by name through an ordered list of folders: an earlier folder's file hides those of the later ones.
// Nothing is remembered, so a file that was just added is found at once. Folders end in "/".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine::files {

std::vector<std::string> searchPaths();
void setSearchPaths(const std::vector<std::string>& folders);
// Where the game's own files lie; the first search path at the start.
std::string packagedRoot();
void setPackagedRoot(const std::string& folder);
// Where the game may write.
std::string writablePath();
void setWritablePath(const std::string& folder);

// "" when there is no such file; an absolute path stays as it is. Any thread.
std::string fullPath(const std::string& name);
bool exists(const std::string& name);
bool isFolder(const std::string& name);

// The whole file; empty when it is missing.
std::string read(const std::string& name);
// In full or not at all: a crash leaves the old file or the new one.
bool write(const std::string& fullPath, std::string_view bytes, int mode = 0644);
// The same in pieces.
class Draft {
public:
    explicit Draft(const std::string& fullPath, int mode = 0644);
    // Drops what was not kept.
    ~Draft();
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    void add(std::string_view bytes);
    // Puts the file in its place. False when a byte could not be written.
    bool keep();

private:
    std::string m_path, m_draft;
    int m_file;
    bool m_complete;
};
bool createFolder(const std::string& fullPath);
// With everything below it; links are removed, not followed.
bool removeAll(const std::string& fullPath);
int64_t size(const std::string& fullPath);

// Other names for files, from a dictionary file; a missing one is empty.
void loadNameDictionary(const std::string& path);

} // namespace engine::files
