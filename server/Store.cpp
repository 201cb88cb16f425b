/*
 * Keeps rows of bytes in one SQLite table, addressed by kind and key. Every statement goes through
 * run, which binds the values, hands result rows to a reader and reports success. The constructor
 * opens and checks the file; when open finds damage, beginAnew closes the handle, puts the file
 * aside and opens the old path again. write puts its rows into one transaction, and m_failing
 * lasts from one write to the next, so that a lasting failure is printed once.
 */
#include "server/Store.h"

#include <sqlite3.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <utility>

namespace server {

namespace fs = std::filesystem;

static constexpr const char* kTable = "CREATE TABLE IF NOT EXISTS kept (kind TEXT, key TEXT, bytes BLOB, PRIMARY KEY (kind, key))";

Store::Store(std::string path) : m_path(std::move(path))
{
    std::error_code missing;
    // SQLite would take a file of zero bytes for a new database, and the loss would go unnoticed.
    // For a missing file file_size gives the largest value, not 0, so open may simply create it.
    const bool emptied = fs::file_size(m_path, missing) == 0;
    if (emptied || !open()) beginAnew();
}

Store::~Store() { sqlite3_close(m_database); }

// False for a damaged file. One that cannot be read for another reason is no empty one: the server does not start.
bool Store::open()
{
    constexpr int kPatience = 5000; // with whoever else holds it, in milliseconds
    sqlite3_open(m_path.empty() ? ":memory:" : m_path.c_str(), &m_database);
    sqlite3_busy_timeout(m_database, kPatience);
    std::string verdict;
    if (!run("PRAGMA integrity_check(1)", {}, [&](std::string text, std::string) { verdict = std::move(text); })) {
        const int error = sqlite3_errcode(m_database);
        if (error == SQLITE_CORRUPT || error == SQLITE_NOTADB) return false;
        const std::string reason = sqlite3_errmsg(m_database);
        // The message was copied because it belongs to the handle. The handle is closed here
        // because a constructor that throws gets no destructor call.
        sqlite3_close(m_database);
        throw std::runtime_error(m_path + " cannot be read: " + reason);
    }
    if (verdict != "ok") return false;
    // The library reads the lost end of a last page as zeros.
    std::error_code missing;
    const uintmax_t size = fs::file_size(m_path, missing);
    bool wholePages = true;
    // With pages of 4096 bytes a file of 10000 leaves 1808 over and counts as damaged. A database
    // in memory has no file size: missing is set and the test passes.
    run("PRAGMA page_size", {}, [&](std::string page, std::string) { wholePages = missing || size % std::stoul(page) == 0; });
    if (!wholePages) return false;
    run(kTable);
    return true;
}

void Store::beginAnew()
{
    sqlite3_close(std::exchange(m_database, nullptr));
    putAside(m_path);
    open();
}

void Store::putAside(const std::string& path)
{
    std::string aside = path + ".broken";
    // Tries .broken, .broken2, .broken3 and so on, so an earlier damaged file keeps its name.
    for (int number = 2; fs::exists(aside); ++number) aside = path + ".broken" + std::to_string(number);
    std::error_code error;
    fs::rename(path, aside, error);
    std::fprintf(stderr, "%s is damaged; %s\n", path.c_str(), (error ? error.message() : "it is kept as " + aside).c_str());
}

bool Store::run(const char* statement, const std::vector<std::string_view>& values, const Reader& reader)
{
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(m_database, statement, -1, &prepared, nullptr) != SQLITE_OK) return false;
    int place = 0;
    for (const std::string_view value : values) {
        // SQLITE_STATIC makes no copy: the values must live until finalize, which comes before run
        // returns.
        if (++place <= 2) sqlite3_bind_text64(prepared, place, value.data(), value.size(), SQLITE_STATIC, SQLITE_UTF8);
        else sqlite3_bind_blob64(prepared, place, value.data(), value.size(), SQLITE_STATIC);
    }
    const auto column = [prepared](int number) {
        const auto* bytes = static_cast<const char*>(sqlite3_column_blob(prepared, number));
        return bytes ? std::string(bytes, static_cast<size_t>(sqlite3_column_bytes(prepared, number))) : std::string();
    };
    while (sqlite3_step(prepared) == SQLITE_ROW)
        if (reader) reader(column(0), sqlite3_column_count(prepared) > 1 ? column(1) : std::string());
    // The loop ends on an error as well as after the last row; finalize returns the last step's
    // error and so tells them apart.
    return sqlite3_finalize(prepared) == SQLITE_OK;
}

std::vector<Store::Row> Store::rowsOf(const std::string& kind)
{
    std::vector<Row> rows;
    // An update keeps the rowid, so a rewritten row holds its place.
    run("SELECT key, bytes FROM kept WHERE kind = ? ORDER BY rowid", {kind},
        [&](std::string key, std::string bytes) { rows.push_back({kind, std::move(key), std::move(bytes)}); });
    return rows;
}

std::optional<std::string> Store::read(const std::string& kind, const std::string& key)
{
    std::optional<std::string> found;
    run("SELECT bytes FROM kept WHERE kind = ? AND key = ?", {kind, key},
        [&](std::string bytes, std::string) { found = std::move(bytes); });
    return found;
}

bool Store::write(const std::vector<Row>& rows)
{
    const auto writeRow = [this](const Row& row) {
        if (!row.bytes) return run("DELETE FROM kept WHERE kind = ? AND key = ?", {row.kind, row.key});
        return run("INSERT INTO kept VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET bytes = excluded.bytes", {row.kind, row.key, *row.bytes});
    };
    // On a full disk there was no room for the table either.
    const bool written = run("BEGIN") && run(kTable) && std::all_of(rows.begin(), rows.end(), writeRow) && run("COMMIT");
    if (!written && !m_failing) std::fprintf(stderr, "%s cannot be written: %s\n", m_path.c_str(), sqlite3_errmsg(m_database));
    // Comes after the message, which another statement would replace. A failed COMMIT can leave
    // the transaction open, and the next BEGIN would then fail.
    if (!written) run("ROLLBACK");
    m_failing = !written;
    return written;
}

} // namespace server
