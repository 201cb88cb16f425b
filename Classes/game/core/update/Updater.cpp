/*
 * Downloads files on a worker thread, unpacks archives and tells a script function about it in
 * small JSON texts. update() just queues a task, while getUpdateInfo() and uncompress() work in
 * the calling thread. Every text is posted to the main thread and joins one list there, from which
 * a scheduled tick takes one at a time for the handler. The list is touched on the main thread
 * alone and needs no lock.
 */
#include "game/core/update/Updater.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/base/Thread.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/net/Transfer.h"
#include "engine/script/Binder.h"
#include "game/core/base/StringUtil.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>

#include <fcntl.h>
#include <unistd.h>

namespace varn {

namespace {

// Indexed by the value of StateCode, so the order has to follow that enum; kErrors follows
// ErrorCode in the same way.
constexpr const char* kStates[] = {
    "downloadStart", "kDownProgress", "downloadDone", "uncompressStart", "kUncompressProgress", "uncompressDone"};
constexpr const char* kErrors[] = {"errorCreateFile", "errorNetwork", "errorUncompress"};

// The text goes in without escaping, so it must hold no quotes or backslashes. The callers here
// pass nothing, a percentage or a progress text.
std::string stateText(Updater::StateCode state, const std::string& text)
{
    return engine::format(R"({"state":"%s","obj":"%s"})", kStates[static_cast<int>(state)], text);
}

std::string errorText(Updater::ErrorCode error)
{
    return engine::format(R"({"error":"%s", "obj":"error"})", kErrors[static_cast<int>(error)]);
}

// Progress calls since the last report, of all updaters together.
std::atomic<int> progressCalls = 0;

constexpr long kLongestSilence = 60; // seconds
// Nothing moves while the update information is fetched.
constexpr long kLongestSilenceOfInfo = 5;
constexpr size_t kLongestInfo = 16 << 20;

} // namespace

// ---- Downloads -----------------------------------------------------------------------------------------

class Updater::Worker {
public:
    explicit Worker(const std::shared_ptr<Messages>& messages) : m_messages(messages) {}

    // Tasks still in the queue are dropped: run() looks at the stop before it looks at them.
    ~Worker()
    {
        {
            // Under the mutex, so the stop cannot fall between the worker's test and its wait,
            // where the wake-up would be lost.
            const std::lock_guard lock(m_mutex);
            m_runner.stop();
        }
        m_wake.notify_one();
        if (m_thread.joinable()) m_thread.join();
    }

    void push(const std::string& url, const std::string& path, int64_t size)
    {
        // The thread starts with the first task. m_thread is not under the mutex, so push() must
        // not run in two threads at once.
        if (!m_thread.joinable()) m_thread = engine::startThread([this] { run(); });
        if (!m_thread.joinable()) return send(errorText(ErrorCode::Network));
        {
            const std::lock_guard lock(m_mutex);
            m_tasks.push_back({url, path, size});
        }
        m_wake.notify_one();
    }

    // Atomic, because it may be set while the worker reads it during a download.
    std::atomic<int> sendPercentSpeed = 100;

private:
    struct Task {
        std::string url, path;
        int64_t size;
    };

    // What is left in the file: all of it, a part to resume from, bytes that cannot be told from
    // another page, or nothing new because the server refused the range.
    enum class End { Whole, Part, Foreign, NoSuchRange };

    // One answer of the server on its way into the file.
    struct Download {
        Worker& worker;
        CURL* curl;
        int file;
        int64_t offset;         // bytes that the file had before
        int64_t wanted;         // length of the whole file; 0 = any
        int64_t received = 0;   // bytes that were appended
        bool begun = false;     // the first bytes have been let in
        bool isForeign = false; // perhaps no part of the file

        // Only the missing rest may be appended, only the whole file may take the place of what is there. The page of a
        // network that wants a login first, or of a host in trouble, may come with a good status.
        bool begin()
        {
            // Called for every piece, but the answer is judged once it has been let in.
            if (begun) return true;
            const bool isWhole = engine::statusOf(curl) == 200;
            // For "bytes 400-999/1000" the start has to equal the offset, and the text behind the
            // slash is the length of the whole file.
            const std::string_view range = header("Content-Range");
            // With status 200 the server sends everything, even if a range was asked for, so
            // counting starts over at 0.
            if (isWhole) offset = 0;
            else if (engine::statusOf(curl) != 206 || !range.starts_with(engine::format("bytes %d-", offset))) return false;
            const std::string_view length = isWhole ? header("Content-Length") : range.substr(range.rfind('/') + 1);
            const bool isTold = !length.empty() && length != "*";
            if (isTold && wanted > 0 && StringUtil::ParseI64(length) != wanted) return false;
            // A whole answer without a length could be anything. If it then fails to match, its
            // bytes must not serve as a start to resume from.
            isForeign = isWhole && !isTold;
            // Drops the old bytes when the whole file comes; for a range the size stays as it is.
            // The file is open for appending, so the next write lands at the new end.
            return begun = ::ftruncate(file, offset) == 0;
        }

        bool append(const char* bytes, size_t count)
        {
            // With 1000 bytes wanted, 400 there before and 500 received, a piece of 200 would make
            // 1100 and is refused before it is written.
            if (!begin() || (wanted > 0 && offset + received + static_cast<int64_t>(count) > wanted)) return false;
            received += static_cast<int64_t>(count);
            return ::write(file, bytes, count) == static_cast<ssize_t>(count);
        }

        // An empty file comes without a single byte.
        End end(bool answered)
        {
            // begin() runs here for an answer without a body, which never reached append(); an
            // empty file is checked and accepted this way.
            if (answered && begin() && (wanted <= 0 || offset + received == wanted)) return End::Whole;
            return engine::statusOf(curl) == 416 ? End::NoSuchRange : isForeign ? End::Foreign : End::Part;
        }

        std::string_view header(const char* name) const
        {
            // The -1 asks for the last request, so headers of redirects before it do not count.
            // The view points into memory that belongs to the curl handle. A missing header gives
            // an empty text.
            curl_header* found = nullptr;
            return curl_easy_header(curl, name, 0, CURLH_HEADER, -1, &found) == CURLHE_OK ? found->value : "";
        }
    };

    void run()
    {
        for (;;) {
            std::unique_lock lock(m_mutex);
            m_wake.wait(lock, [this] { return m_runner.isStopped() || !m_tasks.empty(); });
            // Looked at before the tasks, so the thread ends even with a full queue.
            if (m_runner.isStopped()) return;
            const Task task = std::move(m_tasks.front());
            m_tasks.pop_front();
            // Released for the whole download; otherwise push() and the destructor would wait for
            // it.
            lock.unlock();
            download(task);
        }
    }

    void download(const Task& task)
    {
        // Neither truncated nor required to be new: what an earlier try left is the start of this
        // one.
        const int file = ::open(task.path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
        if (file < 0) return send(errorText(ErrorCode::CreateFile));
        const int64_t length = ::lseek(file, 0, SEEK_END);
        End end = End::Whole;
        // A file of the right length counts as finished without a look at its content.
        // DownloadDone then comes without a DownloadStart.
        if (length != task.size) {
            send(stateText(StateCode::DownloadStart, {}));
            // A file that is already too long is no part of the wanted one.
            const bool resume = length < task.size;
            // With 1000 bytes wanted, a file of 400 asks for the range from 400 on, and one of
            // 1200 asks for everything from 0.
            end = transfer(task, file, resume ? length : 0, resume);
            // The server may have no bytes from that offset on, so the whole file is asked for
            // once, without a range.
            if (end == End::NoSuchRange && resume) end = transfer(task, file, 0, false);
        }
        // A part is gone on with next time. An empty file would only hide the packaged one.
        if (end == End::Foreign || (end != End::Whole && ::lseek(file, 0, SEEK_END) == 0)) ::unlink(task.path.c_str());
        // close() stands first so that it runs whatever the result was. Its failure counts too, as
        // a late write error may show up there.
        const bool done = ::close(file) == 0 && end == End::Whole;
        send(done ? stateText(StateCode::DownloadDone, {}) : errorText(ErrorCode::Network));
    }

    End transfer(const Task& task, int file, int64_t offset, bool ranged)
    {
        const engine::Transfer curl = engine::newTransfer(task.url);
        if (!curl) return End::Part;
        // Lives on the stack while curl holds its address, which works because run() comes back
        // after the transfer has ended.
        Download download{*this, curl.get(), file, offset, task.size};
        if (ranged) curl_easy_setopt(curl.get(), CURLOPT_RANGE, engine::format("%d-", offset).c_str());
        curl_easy_setopt(curl.get(), CURLOPT_FRESH_CONNECT, 1L);
        curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, &Worker::receive);
        curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &download);
        curl_easy_setopt(curl.get(), CURLOPT_XFERINFOFUNCTION, &Worker::downloadProgressFunc);
        curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &download);
        // Without this curl does not call the progress function.
        curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);
        engine::limitSilence(curl.get(), kLongestSilence);
        return download.end(m_runner.run(curl.get()) == CURLE_OK);
    }

    static size_t receive(const char* bytes, size_t size, size_t count, void* target)
    {
        // Any number other than the one offered makes curl end the transfer with an error, so 0
        // passes on a refusal by append().
        return static_cast<Download*>(target)->append(bytes, size * count) ? size * count : 0;
    }

    static int downloadProgressFunc(void* target, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t)
    {
        const auto* download = static_cast<const Download*>(target);
        // Until the answer is let in, the numbers could be those of a redirect or an error page.
        // Returning 0 lets the transfer go on.
        if (!download->begun) return 0;
        // With 100, a hundred calls pass in silence and the next one reports. The counter is
        // shared, so parallel updaters use up each other's calls.
        if (progressCalls < download->worker.sendPercentSpeed) {
            ++progressCalls;
            return 0;
        }
        progressCalls = 0;
        curl_off_t speed = 0;
        curl_easy_getinfo(download->curl, CURLINFO_SPEED_DOWNLOAD_T, &speed);
        // curl counts the bytes of this answer alone. After 400 old bytes, 100 of 600 are 500 of
        // 1000, so 50 percent. An unknown total stays 0.
        const int64_t whole = total > 0 ? download->offset + total : 0;
        download->worker.send(stateText(StateCode::DownProgress, progressText(download->offset + now, whole, speed)));
        return 0;
    }

    void send(std::string text)
    {
        // Captures the weak pointer and not the worker, so a text that arrives after the updater
        // is gone finds no list and is dropped.
        engine::postToMainThread([messages = m_messages, text = std::move(text)] {
            if (const auto list = messages.lock()) list->push_back(text);
        });
    }

    std::weak_ptr<Messages> m_messages;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<Task> m_tasks; // under the mutex
    engine::TransferRunner m_runner;
    std::thread m_thread; // from the first task on
};

void Updater::update(const std::string& url, const std::string& path, int64_t size) { m_worker->push(url, path, size); }
void Updater::setSendPercentSpeed(int calls) { m_worker->sendPercentSpeed = calls; }

// Percent, then speed in whole units: 500 of 1000 at 2500000 bytes per second gives "50;2M". An
// unknown total gives 0 percent.
std::string Updater::progressText(int64_t done, int64_t total, int64_t speed)
{
    struct Unit {
        int64_t bytes;
        const char* name;
    };
    // Largest first, as the first unit that the speed exceeds is taken. Exactly 1024 is still
    // "1024B", while 1025 is "1kB".
    constexpr Unit kUnits[] = {{1 << 30, "G"}, {1 << 20, "M"}, {1 << 10, "kB"}};
    Unit unit{1, "B"};
    for (const Unit& larger : kUnits) {
        if (speed <= larger.bytes) continue;
        unit = larger;
        break;
    }
    return engine::format("%d;%d%s", total > 0 ? done * 100 / total : 0, speed / unit.bytes, unit.name);
}

// Blocks the caller. A failure gives an empty text and queues a network error as well. A
// connection timeout below the constant is raised to it.
std::string Updater::getUpdateInfo(const std::string& url)
{
    const auto text = engine::fetchText(url, kLongestInfo, std::max(kLongestSilenceOfInfo, static_cast<long>(m_connectionTimeout)));
    if (!text) sendErrorMessage(ErrorCode::Network);
    return text.value_or("");
}

// ---- Archives and folders ------------------------------------------------------------------------------

bool Updater::uncompress(const std::string& zipPath, const std::string& destDir, bool clearFirst)
{
    if (clearFirst && engine::files::isFolder(destDir)) engine::files::removeAll(destDir);
    engine::files::createFolder(destDir);
    const bool good = engine::archive::unpackZip(zipPath, destDir, [this](int done, int count) {
        // The call with 0 done marks the start and keeps the division away from an empty archive.
        // After that, 3 of 8 entries give 37.
        if (done == 0) sendStateMessage(StateCode::UncompressStart);
        else sendStateMessage(StateCode::UncompressProgress, std::to_string(int64_t{done} * 100 / count));
    });
    // A failure is told by the result alone; unZipFile() adds the error message.
    if (good) sendStateMessage(StateCode::UncompressDone);
    return good;
}

bool Updater::unZipFile(const std::string& zipPath, const std::string& destDir, bool clearFirst)
{
    const bool good = uncompress(zipPath, destDir, clearFirst);
    if (!good) sendErrorMessage(ErrorCode::Uncompress);
    return good;
}

// Returns at once. The folder is made later on the main thread, and the handler gets the text
// "true" or "false". Path and handler are copied, so the updater need not live that long.
void Updater::createDirectory(const std::string& path, const engine::ScriptFunction& handler)
{
    engine::postToMainThread([path, handler] { handler(engine::files::createFolder(path) ? "true" : "false"); });
}

void Updater::removeDirectory(const std::string& path, const engine::ScriptFunction& handler)
{
    engine::postToMainThread([path, handler] { handler(engine::files::removeAll(path) ? "true" : "false"); });
}

// Adds to `files` and does not clear it, which the recursion relies on. Folders themselves are not
// listed. One that cannot be opened is logged and skipped, and an error on the way ends that
// folder with what was found.
void Updater::dfsFolder(const std::string& dir, std::vector<std::string>& files)
{
    std::error_code error;
    std::filesystem::directory_iterator entry(dir, error);
    if (error) return engine::log("cannot open directory: %s", dir);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        const std::string path = dir + '/' + entry->path().filename().string();
        // Does not follow links: a link to a folder is listed like a file, so a circle of links
        // cannot trap the recursion.
        if (entry->symlink_status(error).type() == std::filesystem::file_type::directory) dfsFolder(path, files);
        else files.push_back(path);
    }
}

// ---- Messages ------------------------------------------------------------------------------------------

Updater::Updater(engine::Node* node) : m_node(node), m_worker(std::make_unique<Worker>(m_messages))
{
    // The tick posts the delivery instead of calling the handler itself, so script code does not
    // run in the middle of the node's schedule. Without a node no tick is set up.
    if (node) node->schedule([this](float) { engine::postToMainThread(this, [this] { deliverOne(); }); }, {this, "Helper"});
}

Updater::~Updater()
{
    // The tick holds `this`, so it has to end with the updater.
    if (m_node) m_node->unschedule({this, "Helper"});
}

void Updater::sendStateMessage(StateCode state, const std::string& text)
{
    // Posted even from the main thread, so these texts queue up in the same way as those of the
    // worker.
    engine::postToMainThread(this, [this, state, text] { m_messages->push_back(stateText(state, text)); });
}

void Updater::sendErrorMessage(ErrorCode error)
{
    engine::postToMainThread(this, [this, error] { m_messages->push_back(errorText(error)); });
}

void Updater::deliverOne()
{
    if (m_messages->empty()) return;
    // Taken out before the call, since nothing of this object may be touched once the handler has
    // run.
    const std::string message = std::move(m_messages->front());
    m_messages->pop_front();
    // The function may delete this updater or put another function in its place.
    const engine::ScriptFunction handler = m_handler;
    handler(message);
}

static const auto updaterBinding =
    engine::ScriptClass<Updater>("varnupdate", "varn.Updater")
        .constructor<engine::Node*>()
        .fn<[](Updater& self, const std::string& url, const std::string& path, const std::string& size) {
            // Scripts give the size as decimal text, which becomes a 64-bit number here.
            self.update(url, path, StringUtil::ParseI64(size));
        },
            engine::overload<const std::string&, const std::string&, const std::string&, bool>(&Updater::update)>("update")
        .fn<&Updater::registerScriptHandler>("registerScriptHandler")
        .fn<&Updater::unregisterScriptHandler>("unregisterScriptHandler")
        .fn<&Updater::setConnectionTimeout>("setConnectionTimeout")
        .fn<&Updater::getConnectionTimeout>("getConnectionTimeout")
        .fn<&Updater::setSendPercentSpeed>("setSendPercentSpeed")
        .fn<&Updater::getUpdateInfo>("getUpdateInfo")
        .fn<&Updater::uncompress>("uncompress")
        .fn<[](Updater& self, const std::string& zipPath, const std::string& destDir, bool clearFirst) {
            // The script gets no result from this one; a failure reaches it as a message.
            self.unZipFile(zipPath, destDir, clearFirst);
        }>("unZipFile")
        .fn<&Updater::createDirectory>("createDirectory")
        .fn<&Updater::removeDirectory>("removeDirectory")
        .fn<[](Updater&, const std::string& dir, std::optional<std::vector<std::string>> files) {
            // The list may be left out. If one is given, the found files are added behind its
            // entries, and the result holds both.
            if (!files) files.emplace();
            Updater::dfsFolder(dir, *files);
            return *files;
        }>("dfsFolder");

} // namespace varn
