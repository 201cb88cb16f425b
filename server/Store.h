// What the server keeps, as rows of bytes in one SQLite file: what it has written outlasts a kill at any moment.
// A file that is damaged is told of and put aside under a name of its own, and a new one begins.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct sqlite3;

namespace server {

class Store {
public:
    struct Row {
        std::string kind;
        std::string key;
        std::optional<std::string> bytes; // nothing: the row is to go
    };

    // An empty path keeps them in memory only.
    explicit Store(std::string path);
    ~Store();
    Store(const Store&) = delete;

    // In the order in which they were first written.
    std::vector<Row> rowsOf(const std::string& kind);
    std::optional<std::string> read(const std::string& kind, const std::string& key);
    // All of them or none. A failure is told, once until a write works again.
    bool write(const std::vector<Row>& rows);
    // For who finds damage inside the rows.
    void beginAnew();

    static void putAside(const std::string& path);

private:
    using Reader = std::function<void(std::string first, std::string second)>;
    bool open();
    // The first two values are texts, a third is bytes.
    bool run(const char* statement, const std::vector<std::string_view>& values = {}, const Reader& reader = {});

    std::string m_path;
    sqlite3* m_database = nullptr;
    bool m_failing = false;
};

} // namespace server
