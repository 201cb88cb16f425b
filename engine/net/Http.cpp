#include "engine/net/Http.h"

#include "engine/base/Director.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace engine {

namespace {

HttpClient* theClient = nullptr;

size_t receive(char* bytes, size_t size, size_t count, void* target)
{
    static_cast<std::string*>(target)->append(bytes, size * count);
    return size * count;
}

} // namespace

// One thread drives all transfers; requests are handed over as plain data and come back by number.
struct HttpClient::Worker {
    struct Job {
        int number;
        bool post, immediate;
        std::string url, body;
        std::vector<std::string> headers;
    };
    struct Transfer {
        int number;
        bool queued;
        std::string url, body, received;
        curl_slist* headers = nullptr;
        int64_t startedAt = 0;
    };

    std::mutex mutex;
    std::deque<Job> jobs;
    std::string certificates;
    std::atomic<int> readTimeout = 60, connectTimeout = 30;
    std::atomic<bool> stopping = false;
    std::unordered_map<int, RefPtr<HttpRequest>> pending;        // main thread
    int lastNumber = 0;
    CURLM* multi = curl_multi_init();
    std::thread thread{[this] { run(); }};

    ~Worker()
    {
        stopping = true;
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
    }

    void add(HttpRequest* request, bool immediate)
    {
        pending[++lastNumber] = request;
        {
            const std::lock_guard lock(mutex);
            jobs.push_back({lastNumber, request->method == HttpRequest::Method::Post, immediate, request->url, request->body, request->headers});
        }
        curl_multi_wakeup(multi);
    }

    void start(Job&& job)
    {
        CURL* easy = curl_easy_init();
        auto* transfer = new Transfer{job.number, !job.immediate, std::move(job.url), std::move(job.body), {}};
        for (const std::string& header : job.headers) transfer->headers = curl_slist_append(transfer->headers, header.c_str());
        curl_easy_setopt(easy, CURLOPT_URL, transfer->url.c_str());
        curl_easy_setopt(easy, CURLOPT_PRIVATE, transfer);
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer->received);
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer->headers);
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, static_cast<long>(connectTimeout.load()));
        if (job.post) {
            curl_easy_setopt(easy, CURLOPT_POST, 1L);
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE, static_cast<long>(transfer->body.size()));
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, transfer->body.c_str());
        }
        {
            const std::lock_guard lock(mutex);
            if (!certificates.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, certificates.c_str());
        }
        transfer->startedAt = steadySeconds();
        curl_multi_add_handle(multi, easy);
        running.push_back(easy);
    }

    static int64_t steadySeconds()
    {
        return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    void finish(CURL* easy, CURLcode code)
    {
        Transfer* transfer = nullptr;
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        HttpResponse response;
        response.status = code == CURLE_OK ? static_cast<int>(status) : 0;
        response.success = code == CURLE_OK && status >= 200 && status < 300;
        response.error = code == CURLE_OK ? "" : curl_easy_strerror(code);
        response.body = std::move(transfer->received);
        postToMainThread([number = transfer->number, response = std::move(response)] {
            if (!theClient) return;
            auto& waiting = theClient->m_worker->pending;
            const auto it = waiting.find(number);
            if (it == waiting.end()) return;
            const RefPtr<HttpRequest> request = it->second;
            waiting.erase(it);
            if (request->callback) request->callback(*request, response);
        });
        if (transfer->queued) queueBusy = false;
        curl_multi_remove_handle(multi, easy);
        std::erase(running, easy);
        curl_easy_cleanup(easy);
        curl_slist_free_all(transfer->headers);
        delete transfer;
    }

    void run()
    {
        while (!stopping) {
            std::deque<Job> ready;
            {
                const std::lock_guard lock(mutex);
                for (auto it = jobs.begin(); it != jobs.end();) {
                    if (!it->immediate && queueBusy) { ++it; continue; }
                    if (!it->immediate) queueBusy = true;
                    ready.push_back(std::move(*it));
                    it = jobs.erase(it);
                }
            }
            for (Job& job : ready) start(std::move(job));
            int active = 0;
            curl_multi_perform(multi, &active);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi, &left))
                if (message->msg == CURLMSG_DONE) finish(message->easy_handle, message->data.result);
            // The time-out may be changed while a request is on its way, so it is watched here.
            const std::vector<CURL*> present = running;
            for (CURL* easy : present) {
                Transfer* transfer = nullptr;
                curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
                if (steadySeconds() - transfer->startedAt > readTimeout) finish(easy, CURLE_OPERATION_TIMEDOUT);
            }
            bool waiting = false;
            {
                const std::lock_guard lock(mutex);
                waiting = std::any_of(jobs.begin(), jobs.end(), [this](const Job& job) { return job.immediate || !queueBusy; });
            }
            if (!waiting) curl_multi_poll(multi, nullptr, 0, running.empty() ? 60000 : 250, nullptr);
        }
        for (CURL* easy : running) {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
            curl_multi_remove_handle(multi, easy);
            curl_easy_cleanup(easy);
            curl_slist_free_all(transfer->headers);
            delete transfer;
        }
    }

    std::vector<CURL*> running;      // the worker's own
    bool queueBusy = false;
};

HttpClient::HttpClient() : m_worker(std::make_unique<Worker>()) {}
HttpClient::~HttpClient() = default;

HttpClient& HttpClient::instance()
{
    if (!theClient) theClient = new HttpClient();
    return *theClient;
}

void HttpClient::destroy() { delete std::exchange(theClient, nullptr); }
void HttpClient::send(HttpRequest* request) { m_worker->add(request, false); }
void HttpClient::sendImmediately(HttpRequest* request) { m_worker->add(request, true); }
void HttpClient::setReadTimeout(int seconds) { m_worker->readTimeout = seconds; }
void HttpClient::setConnectTimeout(int seconds) { m_worker->connectTimeout = seconds; }

void HttpClient::setCertificateFile(const std::string& path)
{
    m_certificates = path;
    const std::lock_guard lock(m_worker->mutex);
    m_worker->certificates = path;
}

bool HttpClient::isIdle() const { return m_worker->pending.empty(); }

} // namespace engine
