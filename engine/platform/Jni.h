// For native methods that the Java side calls, and libraries that call Java themselves.
#pragma once

#include <jni.h>

#include <string>

namespace engine {

// That of the calling thread, which Java hears of if need be. Only where a Java machine has loaded this library.
JNIEnv* javaEnvironment();
// As UTF-8; "" for null.
std::string fromJava(JNIEnv* env, jstring text);
// A local reference.
jstring toJava(JNIEnv* env, const std::string& text);

} // namespace engine
