// The native half of the Java test: lets it make the game call Java.
#include "engine/base/Log.h"
#include "engine/files/CredentialStore.h"
#include "engine/files/Files.h"
#include "engine/platform/JavaBridge.h"
#include "engine/platform/Jni.h"
#include "game/core/platform/DeviceTools.h"
#include "game/core/platform/GameLog.h"

#include <thread>
#include <utility>

// Lets Java methods of BridgeTest run single calls of the engine and the game, with strings
// converted on the way in and out. JNI finds a function by its name, so package, class and method
// must match the Java side letter for letter. Only takeLog keeps something here from call to call:
// the text that its listener gathers.
#define TEST_METHOD(Result, name, ...) \
    extern "C" JNIEXPORT Result JNICALL Java_com_zel_lib_BridgeTest_##name(JNIEnv* env, jclass __VA_OPT__(, ) __VA_ARGS__)

static std::string lines;

TEST_METHOD(jstring, getInfo, jstring key) { return engine::toJava(env, varn::DeviceTools::getInfoFromDevice(engine::fromJava(env, key))); }
TEST_METHOD(jstring, getSite) { return engine::toJava(env, varn::DeviceTools::getTovaxinSite()); }

// On a thread of the host's that Java has not started, as the game's own may be.
TEST_METHOD(jstring, getSiteOnAnotherThread)
{
    std::string site;
    // The join comes before site is read, as the thread writes to it by reference.
    std::thread([&] { site = varn::DeviceTools::getTovaxinSite(); }).join();
    return engine::toJava(env, site);
}

TEST_METHOD(void, saveLogin, jstring userName, jstring password)
{
    engine::saveLogin({engine::fromJava(env, userName), engine::fromJava(env, password)});
}
TEST_METHOD(jstring, loadLogin, jstring folder)
{
    engine::files::setWritablePath(engine::fromJava(env, folder));
    const engine::SavedLogin login = engine::loadLogin();
    return engine::toJava(env, login.userName + '/' + login.password);
}

// The text as the game has it, byte by byte.
TEST_METHOD(jstring, getBytes, jstring text)
{
    std::string bytes;
    // Without the cast a byte from 0x80 on may be negative: 0xc3 would print as ffffffc3 instead
    // of c3.
    for (const char byte : engine::fromJava(env, text)) bytes += engine::format("%02x", static_cast<uint8_t>(byte));
    return engine::toJava(env, bytes);
}
// The umlaut is whole, but the last character lacks the third of its three UTF-8 bytes.
TEST_METHOD(jstring, getCut) { return engine::toJava(env, "Ger\xc3\xa4t \xe5\x9f"); }

TEST_METHOD(jboolean, hasMethod, jstring name)
{
    return engine::JavaBridge::instance().call({{engine::fromJava(env, name).c_str(), "()V"}, {}}).has_value();
}

TEST_METHOD(void, report, jstring text)
{
    varn::GameLog::GetInstance()->log(5, engine::fromJava(env, text));
    varn::GameLog::GetInstance()->setUserVal("panel", engine::fromJava(env, text));
}

TEST_METHOD(jstring, takeLog)
{
    // The first call starts the listening; a later one returns the lines since then and empties
    // the store.
    engine::setLogListener([](const std::string& line) { lines += line + '\n'; });
    return engine::toJava(env, std::exchange(lines, {}));
}
