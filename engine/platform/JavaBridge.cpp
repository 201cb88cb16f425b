#include "engine/platform/JavaBridge.h"

#include "engine/base/Log.h"
#include "engine/files/Plist.h"
#include "engine/platform/Jni.h"

#include <SDL.h>

namespace engine {

namespace {

JavaVM* machine = nullptr;

class JniBridge : public JavaBridge {
public:
    std::optional<std::string> call(const Call& call) override
    {
        JNIEnv* env = threadEnvironment();
        // The frame lets go of all local references at once.
        if (!env || env->PushLocalFrame(static_cast<jint>(call.texts.size()) + 4) != JNI_OK) return std::nullopt;
        const std::optional<std::string> answer = callInFrame(env, call);
        env->PopLocalFrame(nullptr);
        return answer;
    }

private:
    static JNIEnv* threadEnvironment()
    {
        void* env = nullptr;
        if (machine->GetEnv(&env, JNI_VERSION_1_6) == JNI_EDETACHED && machine->AttachCurrentThread(&env, nullptr) != JNI_OK)
            return nullptr;
        return static_cast<JNIEnv*>(env);
    }

    // A pending exception would break the next call into Java.
    static bool failed(JNIEnv* env)
    {
        if (!env->ExceptionCheck()) return false;
        env->ExceptionClear();
        return true;
    }

    static std::optional<std::string> callInFrame(JNIEnv* env, const Call& call)
    {
        const jclass owner = env->FindClass(call.className.c_str());
        const jmethodID method = owner ? env->GetStaticMethodID(owner, call.method.c_str(), call.signature.c_str()) : nullptr;
        if (failed(env) || !method) return std::nullopt;
        std::vector<jvalue> arguments(call.texts.size() + 1);
        for (size_t i = 0; i < call.texts.size(); ++i) arguments[i].l = toJava(env, call.texts[i]);
        if (call.signature.ends_with(")V")) {
            env->CallStaticVoidMethodA(owner, method, arguments.data());
            failed(env);
            return std::string();
        }
        const jobject answer = env->CallStaticObjectMethodA(owner, method, arguments.data());
        return failed(env) ? std::string() : fromJava(env, static_cast<jstring>(answer));
    }
};

} // namespace

JavaBridge& JavaBridge::instance()
{
    static JniBridge java;
    if (machine) return java;
    return DesktopBridge::instance();
}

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
    if (!call.signature.ends_with(")V")) return call.texts.empty() ? "" : readPlist("device.plist")[call.texts.front()].asText();
    std::string line = call.method;
    for (const std::string& text : call.texts) line += ' ' + text;
    logLine(line);
    return std::string();
}

// Java's own "UTF-8" differs from the real one beyond 16 bits, so texts travel as UTF-16.
std::string fromJava(JNIEnv* env, jstring text)
{
    if (!text) return {};
    std::u16string units(static_cast<size_t>(env->GetStringLength(text)), u'\0');
    env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), reinterpret_cast<jchar*>(units.data()));
    char* const utf8 =
        SDL_iconv_string("UTF-8", "UTF-16LE", reinterpret_cast<const char*>(units.c_str()), (units.size() + 1) * sizeof(char16_t));
    const std::string result = utf8 ? utf8 : "";
    SDL_free(utf8);
    return result;
}

jstring toJava(JNIEnv* env, const std::string& text)
{
    char* const utf16 = SDL_iconv_string("UTF-16LE", "UTF-8", text.c_str(), text.size() + 1);
    const std::u16string units = utf16 ? reinterpret_cast<const char16_t*>(utf16) : u"";
    SDL_free(utf16);
    return env->NewString(reinterpret_cast<const jchar*>(units.data()), static_cast<jsize>(units.size()));
}

} // namespace engine

// Called by the Java machine when it has loaded the library.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* vm, void*)
{
    engine::machine = vm;
    return JNI_VERSION_1_6;
}
