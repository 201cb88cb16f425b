// One thread drives all transfers. Requests go to it as plain data and come back by number, so that it never
// touches the reference count of a shared object.
#include "engine/net/Http.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/base/Thread.h"
#include "engine/net/Transfer.h"
#include "engine/script/Binder.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>

namespace engine {

namespace {

// receive() refuses the piece that would go past this, 64 MiB, and the transfer fails.
constexpr size_t kLargestBody = 64u << 20;
constexpr long kConnectTimeout = 30;                // seconds
constexpr int64_t kLongestRequest = 10 * 60 * 1000; // milliseconds
constexpr curl_off_t kSignOfLife = 2048;            // bytes: a server that sends them one by one is as good as silent

struct Job {
    int number;
    bool queued; // one after the other
    bool post;
    std::string url, body;
    std::vector<std::string> headers;
};

// A request under way.
struct Running {
    // Members are set in the order of their declaration, so job is filled before transfer reads
    // job.url.
    Running(CURLM* driver, Job&& what) : multi(driver), job(std::move(what)), transfer(newTransfer(job.url)) {}
    ~Running()
    {
        // The easy handle leaves the multi handle before its header list is freed and before
        // transfer itself is destroyed.
        if (transfer) curl_multi_remove_handle(multi, transfer.get());
        curl_slist_free_all(headers);
    }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;

    CURLM* multi;
    Job job;
    curl_slist* headers = nullptr;
    std::string received;
    curl_off_t moved = 0; // bytes in both directions, when it was last heard of
    const int64_t begunAt = now();
    int64_t heardAt = begunAt;
    Transfer transfer;
};

size_t receive(char* bytes, size_t size, size_t count, void* target)
{
    auto& body = static_cast<Running*>(target)->received;
    // Returning less than size * count tells libcurl to break off the transfer with a write error.
    if (body.size() + size * count > kLargestBody) return 0;
    body.append(bytes, size * count);
    return size * count;
}

int watch(void* target, curl_off_t, curl_off_t down, curl_off_t, curl_off_t up)
{
    auto* running = static_cast<Running*>(target);
    // Small gains add up, since moved is left alone until they reach the limit: from 1000, a total
    // of 3000 changes nothing and 3048 renews heardAt. Returning 0 lets the transfer go on.
    if (down + up - running->moved < kSignOfLife) return 0;
    running->heardAt = now();
    running->moved = down + up;
    return 0;
}

HttpClient* theClient = nullptr;

} // namespace

// The main thread calls hand(); run() and the steps it calls belong to the worker's own thread.
// Jobs cross over in handed, answers return through postToMainThread().
struct HttpClient::Worker {
    explicit Worker(std::weak_ptr<Pending> requests) : pending(std::move(requests)) {}

    ~Worker()
    {
        // The order matters: the flag, then the wake-up so that the poll ends, then the join. The
        // multi handle goes last, after run() has cleared the transfers that use it.
        stopping = true;
        curl_multi_wakeup(multi);
        if (thread.joinable()) thread.join();
        curl_multi_cleanup(multi);
    }

    void hand(Job&& job)
    {
        if (!thread.joinable()) thread = startThread([this] { run(); });
        if (!thread.joinable()) return deliver(job.number, {.body = {}, .error = "the system has no more threads"});
        {
            const std::lock_guard lock(mutex);
            handed.push_back(std::move(job));
        }
        curl_multi_wakeup(multi);
    }

    std::atomic<int> readTimeout = 60; // seconds

private:
    void run()
    {
        while (!stopping) {
            int active = 0;
            curl_multi_perform(multi, &active);
            // Finished and abandoned transfers leave first, so that the next queued job can start
            // in the same round.
            takeFinished();
            giveUpSlow();
            startWaiting();
            // Silence is looked for while something runs; a new job wakes the thread, if the system had the means for that.
            curl_multi_poll(multi, nullptr, 0, running.empty() ? 1000 : 100, nullptr);
        }
        running.clear();
    }

    void startWaiting()
    {
        {
            const std::lock_guard lock(mutex);
            std::move(handed.begin(), handed.end(), std::back_inserter(waiting));
            handed.clear();
        }
        // One queued job runs at a time; the others pass it. With A and B queued, C immediate and
        // nothing running, A and C start and B stays in waiting.
        bool busy = std::any_of(running.begin(), running.end(), [](const auto& r) { return r->job.queued; });
        for (auto it = waiting.begin(); it != waiting.end();) {
            if (it->queued && busy) {
                ++it;
                continue;
            }
            busy = busy || it->queued;
            start(std::move(*it));
            it = waiting.erase(it);
        }
    }

    void start(Job&& job)
    {
        // Held by pointer because libcurl keeps &r, which has to stay valid when the vector grows.
        Running& r = *running.emplace_back(std::make_unique<Running>(multi, std::move(job)));
        CURL* const curl = r.transfer.get();
        if (!curl) {
            // finish() destroys r. For a queued job busy stays set in startWaiting(), so the next
            // queued one needs another round.
            finish(r, CURLE_FAILED_INIT);
            curl_multi_wakeup(multi); // for the next in line
            return;
        }
        for (const std::string& header : r.job.headers) r.headers = curl_slist_append(r.headers, header.c_str());
        // Servers that do not know this question would cost a second for each large body.
        r.headers = curl_slist_append(r.headers, "Expect:");
        // libcurl does not copy this list, nor the body below; both live in r until the handle has
        // been removed.
        curl_easy_setopt(curl, CURLOPT_HTTPHEADER, r.headers);
        curl_easy_setopt(curl, CURLOPT_PRIVATE, &r);
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, receive);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, &r);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, watch);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &r);
        // Without this libcurl does not call watch().
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, kConnectTimeout);
        if (r.job.post) {
            // The size is given because the body may hold zero bytes, where a count by strlen()
            // would stop.
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(r.job.body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, r.job.body.c_str());
        }
        curl_multi_add_handle(multi, curl);
    }

    void takeFinished()
    {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
            // finish() removes the handle, which ends the life of message, so what is needed from
            // it is read before.
            const CURLcode code = message->data.result;
            Running* r = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &r);
            finish(*r, code);
        }
    }

    // Not the library's own time-out: this one may change while a request is on its way.
    void giveUpSlow()
    {
        // Zero or less switches off both limits, the ten minutes too.
        const int64_t silence = readTimeout * int64_t{1000};
        if (silence <= 0) return;
        // Backwards, because finish() erases the entry at i.
        for (size_t i = running.size(); i-- > 0;)
            if (now() - running[i]->heardAt > silence || now() - running[i]->begunAt > kLongestRequest)
                finish(*running[i], CURLE_OPERATION_TIMEDOUT);
    }

    // r is gone when this returns. status stays 0 after a failed transfer, while an answer such as
    // 404 keeps its status and body but is no success, as 404 / 100 is 4.
    void finish(Running& r, CURLcode code)
    {
        HttpResponse response;
        if (code == CURLE_OK) {
            response.status = static_cast<int>(statusOf(r.transfer.get()));
            response.success = response.status / 100 == 2;
            if (!response.success) response.error = format("status %d", response.status);
        } else {
            response.error = curl_easy_strerror(code);
        }
        response.body = std::move(r.received);
        deliver(r.job.number, std::move(response));
        std::erase_if(running, [&r](const auto& one) { return one.get() == &r; });
    }

    void deliver(int number, HttpResponse response)
    {
        postToMainThread([requests = pending, number, response = std::move(response)] { answer(requests, number, response); });
    }

    static void answer(const std::weak_ptr<Pending>& requests, int number, const HttpResponse& response)
    {
        // Taking the entry out first means one answer per number, and lets the callback send the
        // same request again. Once the client has been destroyed there is nothing to lock, and the
        // answer is dropped.
        const std::shared_ptr<Pending> all = requests.lock();
        const auto entry = all ? all->extract(number) : Pending::node_type();
        if (entry.empty()) return;
        const RefPtr<HttpRequest> request = entry.mapped();
        if (!response.success) log("%s: %s", withoutQuery(request->url), response.error);
        // The callback may put another one in its place.
        const HttpRequest::Callback callback = request->callback;
        if (callback) callback(*request, response);
    }

    std::weak_ptr<Pending> pending;
    CURLM* multi = curl_multi_init();
    std::atomic<bool> stopping = false;
    std::mutex mutex;
    std::vector<Job> handed; // under the mutex
    std::deque<Job> waiting; // these two are the thread's own
    std::vector<std::unique_ptr<Running>> running;
    std::thread thread; // from the first request on
};

void HttpRequest::setCallback(ScriptObject* target, Callback function) { callback = whileAlive(target, std::move(function)); }

HttpClient::HttpClient() : m_worker(std::make_unique<Worker>(m_pending)) {}
// m_worker is declared last and so destroyed first: its thread has ended before m_pending goes.
HttpClient::~HttpClient() = default;

HttpClient& HttpClient::instance()
{
    if (!theClient) theClient = new HttpClient();
    return *theClient;
}

// The pointer is null before the destructor runs, and a later instance() makes a new client.
void HttpClient::destroy() { delete std::exchange(theClient, nullptr); }
void HttpClient::send(HttpRequest* request) { hand(request, true); }
void HttpClient::sendImmediately(HttpRequest* request) { hand(request, false); }

void HttpClient::hand(HttpRequest* request, bool queued)
{
    // Each sending gets its own number, and m_pending holds the request until its answer. The job
    // gets copies, so later changes to the request do not reach this transfer.
    m_pending->emplace(++m_lastNumber, request);
    m_worker->hand({m_lastNumber, queued, request->method == HttpRequest::Method::Post, request->url, request->body, request->headers});
}

void HttpClient::setReadTimeout(int seconds) { m_worker->readTimeout = seconds; }
bool HttpClient::isIdle() const { return m_pending->empty(); }

static const auto requestBinding =
    ScriptClass<HttpRequest>("engine", "engine.HttpRequest")
        .fn<[](const std::string& url) { return HttpRequest::create(HttpRequest::Method::Get, url); }>("get")
        .fn<[](const std::string& url, const std::string& body) {
            HttpRequest* request = HttpRequest::create(HttpRequest::Method::Post, url);
            request->body = body;
            return request;
        }>("post")
        .fn<[](HttpRequest& self, const std::string& header) { self.headers.push_back(header); }>("addHeader")
        // The function gets: success, status, body.
        .fn<[](HttpRequest& self, const ScriptFunction& function) {
            // function is captured by value, since it is called after this binding has returned.
            // The error text is not passed on.
            self.callback = [function](HttpRequest&, const HttpResponse& response) {
                function(response.success, response.status, response.body);
            };
        }>("setCallback")
        .fn<[](HttpRequest& self) { HttpClient::instance().send(&self); }>("send");

} // namespace engine
