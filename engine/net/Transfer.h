// What all transfers of this process have in common: the protocols, the redirects, and whom to trust.
#pragma once

#include <curl/curl.h>

#include <atomic>
#include <memory>
#include <optional>
#include <string>

namespace engine {

struct TransferEnd {
    std::unique_ptr<size_t> headers; // bytes of header lines so far
    void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); }
};
using Transfer = std::unique_ptr<CURL, TransferEnd>;

// Peers are always verified. Null when the library refuses. Any thread.
Transfer newTransfer(const std::string& url);
long statusOf(CURL* transfer);

// A server that sends next to nothing for so long ends the transfer.
void limitSilence(CURL* transfer, long seconds);

// For callers who have to wait. Nothing when it fails, has more than so many bytes, is silent for so long, or takes six
// times as long.
std::optional<std::string> fetchText(const std::string& url, size_t longest, long seconds);

// Runs transfers one after the other on the caller's thread, which waits; another thread can break them off.
class TransferRunner {
public:
    TransferRunner() = default;
    ~TransferRunner() { curl_multi_cleanup(m_multi); }
    TransferRunner(const TransferRunner&) = delete;
    TransferRunner& operator=(const TransferRunner&) = delete;

    CURLcode run(CURL* transfer);
    // Also ends every later one at once.
    void stop();
    bool isStopped() const { return m_stopped; }

private:
    CURLM* m_multi = curl_multi_init();
    std::atomic<bool> m_stopped = false;
};

// The authorities to trust, as one PEM file; "" = those of the system. At the start it is the packaged
// "cacert.pem", where there is one: phones have no list that the transfer library could read.
void setCertificateFile(const std::string& path);

} // namespace engine
