/*
 * Builds curl handles that share one set of rules, and runs them either at once in fetchText or on
 * a multi handle in TransferRunner. newTransfer sets the common options; callers then add their
 * own for the body and the time limits before they run the handle. The choice of certificates is
 * shared by all threads under a mutex and is read for each new handle, so a later choice does not
 * reach handles that exist already.
 */
#include "engine/net/Transfer.h"

#include "engine/files/Files.h"
#include "engine/net/Http.h"

#include <mutex>
#include <optional>

namespace engine {

namespace {

std::mutex mutex;
std::optional<std::string> chosen;

// Only the packaged file counts: one that was downloaded must not decide who may send the next.
std::string certificateFile()
{
    const std::lock_guard lock(mutex);
    if (chosen) return *chosen;
    return files::fullPath(files::packagedRoot() + "cacert.pem");
}

// The library keeps all of them, and a server may send them without end, also after its answer.
size_t countHeaders(const char*, size_t size, size_t count, void* total)
{
    constexpr size_t kMost = 256 << 10;
    size_t& received = *static_cast<size_t*>(total);
    received += size * count;
    // Any count other than the one given makes curl fail the transfer, so the 0 ends it as soon as
    // the sum passes 262144 bytes.
    return received <= kMost ? size * count : 0;
}

} // namespace

void setCertificateFile(const std::string& path)
{
    const std::lock_guard lock(mutex);
    chosen = path;
}

bool isEncrypted(const std::string& url) { return curl_strnequal(url.c_str(), "https://", 8) != 0; }
std::string withoutQuery(const std::string& url) { return url.substr(0, url.find('?')); }

Transfer newTransfer(const std::string& url)
{
    // A local static is set up once even when several threads arrive together; the others wait for
    // it and share its result.
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    // The counter lies on the heap, owned by the deleter: curl keeps its address, which stays the
    // same when the Transfer is moved.
    Transfer transfer(ready == CURLE_OK ? curl_easy_init() : nullptr, {std::make_unique<size_t>(0)});
    if (!transfer) return transfer;
    CURL* const curl = transfer.get();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    // What listens on this machine needs no detour.
    if (url.starts_with("http://127.") || url.starts_with("https://127.")) curl_easy_setopt(curl, CURLOPT_PROXY, "");
    // Otherwise curl may use signals to time out name lookups, which does not go together with
    // several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // What began encrypted cannot be redirected to plain http; what began plain may go to either.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, isEncrypted(url) ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    // What is sent goes along to a service that has moved.
    curl_easy_setopt(curl, CURLOPT_POSTREDIR, CURL_REDIR_POST_301 | CURL_REDIR_POST_302);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, countHeaders);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, transfer.get_deleter().headers.get());
    // A name that is still being looked up does not hold up the end of the game.
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
    if (const std::string certificates = certificateFile(); !certificates.empty())
        curl_easy_setopt(curl, CURLOPT_CAINFO, certificates.c_str());
    return transfer;
}

long statusOf(CURL* transfer)
{
    long status = 0;
    curl_easy_getinfo(transfer, CURLINFO_RESPONSE_CODE, &status);
    return status;
}

void limitSilence(CURL* transfer, long seconds)
{
    constexpr long kLeastSpeed = 1024; // bytes a second
    curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_LIMIT, kLeastSpeed);
    curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_TIME, seconds);
}

std::optional<std::string> fetchText(const std::string& url, size_t longest, long seconds)
{
    constexpr long kWholeForSilence = 6;
    struct Text {
        std::string bytes;
        size_t longest;
    } text{{}, longest};
    const Transfer transfer = newTransfer(url);
    if (!transfer) return std::nullopt;
    CURL* const curl = transfer.get();
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](const char* bytes, size_t size, size_t count, void* target) {
            auto& received = *static_cast<Text*>(target);
            // Taking fewer bytes than offered fails the transfer, so a text that is too long gives
            // nothing instead of a cut one. With a limit of 256, 200 bytes and then 57 more end
            // it.
            if (received.bytes.size() + size * count > received.longest) return size_t{0};
            received.bytes.append(bytes, size * count);
            return size * count;
        });
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &text);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, seconds);
    limitSilence(curl, seconds);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, seconds * kWholeForSilence);
    if (curl_easy_perform(curl) != CURLE_OK || statusOf(curl) / 100 != 2) return std::nullopt;
    return std::move(text.bytes);
}

CURLcode TransferRunner::run(CURL* transfer)
{
    if (curl_multi_add_handle(m_multi, transfer) != CURLM_OK) return CURLE_FAILED_INIT;
    // Stands when the loop is left before curl has reported an end: after stop() or an error of
    // the multi handle.
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    for (int running = 1; running > 0 && !m_stopped;) {
        if (curl_multi_perform(m_multi, &running) != CURLM_OK) break;
        // Returns when there is something to do, when stop() wakes it, or after a second at the
        // latest.
        if (running > 0) curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr);
    }
    int left = 0;
    if (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) result = message->data.result;
    // The handle stays the caller's, who can clean it up or use it again only once it is off the
    // multi handle.
    curl_multi_remove_handle(m_multi, transfer);
    return result;
}

void TransferRunner::stop()
{
    // The flag goes first: woken before it is set, the loop could test it too early and poll
    // again.
    m_stopped = true;
    curl_multi_wakeup(m_multi);
}

} // namespace engine
