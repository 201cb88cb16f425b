// For native methods that the Java side calls.
#pragma once

#include <jni.h>

#include <string>

namespace engine {

// As UTF-8; "" for null.
std::string fromJava(JNIEnv* env, jstring text);
// A local reference.
jstring toJava(JNIEnv* env, const std::string& text);

} // namespace engine
