#include "tests/support/ModelTest.h"

#include "engine/script/Binder.h"

#include <session.fwd.h>

namespace test {

EventLog::EventLog(std::vector<int> ids, Handler handler) : m_handler(std::move(handler))
{
    m_ids = std::move(ids);
    varn::ResponderManager::add(this);
}

void EventLog::handleResponder(int id, const varn::EventArgs& args)
{
    m_seen.push_back(id);
    if (m_handler) m_handler(id, args);
}

static server::Options noting(std::function<void(int, const std::string&)> onRequest)
{
    server::Options options;
    options.onRequest = std::move(onRequest);
    return options;
}

ModelTest::ModelTest()
    : server(noting([this](int id, const std::string& body) {
          if (id != varn::MsgId::CSServerTime) requests.push_back({id, body}); // it follows each of them
      }))
{}
ModelTest::~ModelTest() = default;

void ModelTest::SetUp()
{
    EngineTest::SetUp();
    engine::ScriptEngine* engine = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(engine);
    for (const char* module : {"engine", "varn", "varnutils", "varnextend", "varnmodel", "varnui", "varnmailmodel", "varncurrencymodel"})
        engine::registerScriptModule(engine->state(), module);
    scripts.init(engine);
    run("TemplateData = {}");
    ASSERT_TRUE(connection.connect("127.0.0.1", static_cast<unsigned>(server.port())));
    data.emplace();
    data->init();
    log.clear();
}

void ModelTest::TearDown()
{
    data.reset();
    connection.disconnect();
    engine::ScriptEngine::destroy();
    EngineTest::TearDown();
}

void ModelTest::run(const std::string& chunk) { ASSERT_TRUE(engine::ScriptEngine::instance()->execute(chunk)) << chunk; }

void ModelTest::tables(const std::string& rows)
{
    run("for name, rows in pairs({ " + rows + " }) do rows.size = #rows TemplateData[name] = rows end");
    data->destroyTemplates();
    data->initTemplates();
    log.clear();
}

std::vector<int> ModelTest::sent()
{
    for (int i = 0; i < 100 && requests.size() == m_read; ++i) server.step();
    std::vector<int> ids;
    for (; m_read < requests.size(); ++m_read) ids.push_back(requests[m_read].id);
    return ids;
}

} // namespace test
