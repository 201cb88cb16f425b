// Downloads and unpacks resource files for the scripts. A worker of its own transfers one file after the other
// and goes on where an earlier download ended; what it reports reaches one script function as short JSON texts,
// on the main thread and at most one in a frame.
//
//     {"state":"downloadStart","obj":""}   "kDownProgress" (percent;speed)   "downloadDone"
//     {"state":"uncompressStart","obj":""}   "kUncompressProgress" (percent)   "uncompressDone"
//     {"error":"errorNetwork", "obj":"error"}   "errorCreateFile"   "errorUncompress"
#pragma once

#include "engine/node/Node.h"
#include "engine/script/ScriptEngine.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace varn {

class Updater : public engine::ScriptObject {
public:
    enum class StateCode { DownloadStart, DownProgress, DownloadDone, UncompressStart, UncompressProgress, UncompressDone };
    enum class ErrorCode { CreateFile, Network, Uncompress };

    // Reports while the node is on stage.
    explicit Updater(engine::Node* node);
    // Breaks off a download; the part that has come stays.
    ~Updater() override;

    // Queues a download; `size` is the whole file's, in bytes.
    void update(const std::string& url, const std::string& path, int64_t size);
    // Does nothing.
    void update(const std::string&, const std::string&, const std::string&, bool) {}

    void registerScriptHandler(const engine::ScriptFunction& handler) { m_handler = handler; }
    void unregisterScriptHandler() { m_handler = {}; }

    // Seconds for which getUpdateInfo waits for a silent server, beyond its own few.
    void setConnectionTimeout(unsigned seconds) { m_connectionTimeout = seconds; }
    unsigned getConnectionTimeout() const { return m_connectionTimeout; }
    // How many progress calls are passed over between two reports.
    void setSendPercentSpeed(int calls);

    // These wait until they are done. The folder ends in "/".
    std::string getUpdateInfo(const std::string& url);
    bool uncompress(const std::string& zipPath, const std::string& destDir, bool clearFirst);
    bool unZipFile(const std::string& zipPath, const std::string& destDir, bool clearFirst);

    // Done later in the frame; the function then gets "true" or "false".
    void createDirectory(const std::string& path, const engine::ScriptFunction& handler);
    void removeDirectory(const std::string& path, const engine::ScriptFunction& handler);
    // Appends all that is no folder.
    static void dfsFolder(const std::string& dir, std::vector<std::string>& files);

    // "60;1kB": the percent done and the bytes a second in the largest unit that they exceed.
    static std::string progressText(int64_t done, int64_t total, int64_t speed);

private:
    class Worker;
    using Messages = std::deque<std::string>;

    void sendStateMessage(StateCode state, const std::string& text = {});
    void sendErrorMessage(ErrorCode error);
    void deliverOne();

    engine::WeakPtr<engine::Node> m_node;
    engine::ScriptFunction m_handler;
    unsigned m_connectionTimeout = 0;
    std::shared_ptr<Messages> m_messages = std::make_shared<Messages>(); // main thread only
    std::unique_ptr<Worker> m_worker;
};

} // namespace varn
