#include "engine/platform/JavaBridge.h"

#include "engine/base/Log.h"
#include "engine/files/Plist.h"
#include "engine/platform/Jni.h"
#include "engine/text/Font.h"

namespace engine {

namespace {

JavaVM* machine = nullptr;
jclass apiBridge = nullptr; // null when the app has none

// The phone's header and the desktop's name another type for the place that the environment is put in.
template <class Place>
bool attach(jint (JavaVM::*function)(Place, void*), void*& env)
{
    return (machine->*function)(reinterpret_cast<Place>(&env), nullptr) == JNI_OK;
}

class JniBridge : public JavaBridge {
public:
    std::optional<std::string> call(const Call& call) override
    {
        JNIEnv* env = javaEnvironment();
        // The frame lets go of all local references at once.
        if (!env || !apiBridge || env->PushLocalFrame(static_cast<jint>(call.texts.size()) + 4) != JNI_OK) return std::nullopt;
        const std::optional<std::string> answer = callInFrame(env, call);
        env->PopLocalFrame(nullptr);
        return answer;
    }

private:
    // A pending exception would break the next call into Java.
    static bool failed(JNIEnv* env)
    {
        if (!env->ExceptionCheck()) return false;
        env->ExceptionClear();
        return true;
    }

    static std::optional<std::string> callInFrame(JNIEnv* env, const Call& call)
    {
        const jmethodID method = env->GetStaticMethodID(apiBridge, call.method.name, call.method.signature);
        if (failed(env) || !method) return std::nullopt;
        std::vector<jvalue> arguments(call.texts.size() + 1);
        for (size_t i = 0; i < call.texts.size(); ++i) arguments[i].l = toJava(env, call.texts[i]);
        jobject answer = nullptr;
        if (call.method.answers()) answer = env->CallStaticObjectMethodA(apiBridge, method, arguments.data());
        else env->CallStaticVoidMethodA(apiBridge, method, arguments.data());
        if (failed(env)) return std::nullopt;
        return fromJava(env, static_cast<jstring>(answer));
    }
};

} // namespace

JavaBridge& JavaBridge::instance()
{
    static JniBridge java;
    if (hasMachine()) return java;
    return DesktopBridge::instance();
}

bool JavaBridge::hasMachine() { return machine != nullptr; }

DesktopBridge& DesktopBridge::instance()
{
    static DesktopBridge desktop;
    return desktop;
}

std::optional<std::string> DesktopBridge::call(const Call& call)
{
    constexpr size_t kKept = 1000;
    if (m_calls.size() == kKept) m_calls.pop_front();
    m_calls.push_back(call);
    if (call.method.answers()) return call.texts.empty() ? "" : readPlist("device.plist")[call.texts.front()].asText();
    std::string line = call.method.name;
    for (const std::string& text : call.texts) line += ' ' + text;
    logLine(line);
    return std::string();
}

JNIEnv* javaEnvironment()
{
    void* env = nullptr;
    if (machine->GetEnv(&env, JNI_VERSION_1_6) == JNI_EDETACHED && attach(&JavaVM::AttachCurrentThread, env)) {
        // Java wants to hear of the thread's end.
        thread_local const struct Attachment {
            ~Attachment() { machine->DetachCurrentThread(); }
        } attachment;
    }
    return static_cast<JNIEnv*>(env);
}

// Java's own "UTF-8" differs from the real one beyond 16 bits, so texts travel as UTF-16. Either side may have cut one
// within a character: the half that is left is dropped.
std::string fromJava(JNIEnv* env, jstring text)
{
    if (!text) return {};
    std::u16string units(static_cast<size_t>(env->GetStringLength(text)), u'\0');
    env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), reinterpret_cast<jchar*>(units.data()));
    std::u32string characters;
    char32_t upper = 0;
    for (const char32_t unit : units) {
        const bool isUpper = (unit & 0xfc00) == 0xd800, isLower = (unit & 0xfc00) == 0xdc00;
        if (isLower && upper) characters += 0x10000 + ((upper & 0x3ff) << 10 | (unit & 0x3ff));
        if (!isLower && !isUpper) characters += unit;
        upper = isUpper ? unit : 0;
    }
    return encodeUtf8(characters);
}

jstring toJava(JNIEnv* env, const std::string& text)
{
    std::u16string units;
    for (const char32_t character : decodeUtf8(text)) {
        if (character >= 0x10000) units += static_cast<char16_t>(0xd800 | (character - 0x10000) >> 10);
        units += static_cast<char16_t>(character < 0x10000 ? character : 0xdc00 | (character & 0x3ff));
    }
    return env->NewString(reinterpret_cast<const jchar*>(units.data()), static_cast<jsize>(units.size()));
}

} // namespace engine

// Called by the Java machine when it has loaded the library. Only now does it look for classes where the app has its own: on a
// thread that Java has not started it would find none of them.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* vm, void*)
{
    engine::machine = vm;
    JNIEnv* env = engine::javaEnvironment();
    if (const jclass found = env->FindClass("com/zel/lib/ApiBridge")) engine::apiBridge = static_cast<jclass>(env->NewGlobalRef(found));
    env->ExceptionClear();
    return JNI_VERSION_1_6;
}
