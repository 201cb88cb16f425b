// What the app's Java side calls, under the names that Java gives to native methods. Each runs on the thread
// that it is called from and keeps nothing. The login's token and key are never logged.
#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/platform/Jni.h"
#include "game/model/PlayerModel.h"

using engine::fromJava;

// The Java runtime finds a native method by its function's name, built from package, class and
// method, so a rename must be made on both sides. The jclass parameter stands for a static Java
// method; the activity's methods receive their object instead.
#define BRIDGE_METHOD(name, ...) extern "C" JNIEXPORT void JNICALL Java_com_zel_lib_ApiBridge_##name(JNIEnv* env, jclass, __VA_ARGS__)
#define ACTIVITY_METHOD(name, ...) extern "C" JNIEXPORT void JNICALL Java_com_zel_lib_GameActivity_##name(JNIEnv* env, jobject, __VA_ARGS__)
// Methods without parameters need a macro of their own: an empty list in the others would leave a
// comma before the closing bracket.
#define PLAIN_ACTIVITY_METHOD(name) extern "C" JNIEXPORT void JNICALL Java_com_zel_lib_GameActivity_##name(JNIEnv*, jobject)

BRIDGE_METHOD(setDeviceInfo, jstring type, jstring version, jstring mac, jstring imei, jstring connectType, jstring guid)
{
    engine::log("cdeviceType:*****************[%s]", fromJava(env, type));
    engine::log("cdeviceVersion:*****************[%s]", fromJava(env, version));
    engine::log("cdeviceMac:*****************[%s]", fromJava(env, mac));
    engine::log("cdeviceImei:*****************[%s]", fromJava(env, imei));
    engine::log("cdeviceConnectType:*****************[%s]", fromJava(env, connectType));
    engine::log("cdeviceGuid:*****************[%s]", fromJava(env, guid));
}

ACTIVITY_METHOD(callLogin, jstring, jlong uid, jstring userId, jstring name, jstring channelId, jstring platform, jstring)
{
    engine::log("cUid:*****************[%lld]", uid);
    engine::log("cUserId:*****************[%s]", fromJava(env, userId));
    engine::log("cName:*****************[%s]", fromJava(env, name));
    engine::log("cChannelId:*****************[%s]", fromJava(env, channelId));
    engine::log("cPlatform:*****************[%s]", fromJava(env, platform));
}

// Differs from callLogin in its uid, a string here and a jlong there, and in the added aid. The
// native name carries no parameter types, so the runtime doesn't notice when this list and the
// Java declaration disagree.
ACTIVITY_METHOD(callStringLogin, jstring, jstring uid, jstring userId, jstring name, jstring channelId, jstring platform, jstring,
                jstring aid)
{
    engine::log("cUid:*****************[%s]", fromJava(env, uid));
    engine::log("cUserId:*****************[%s]", fromJava(env, userId));
    engine::log("cName:*****************[%s]", fromJava(env, name));
    engine::log("cChannelId:*****************[%s]", fromJava(env, channelId));
    engine::log("cPlatform:*****************[%s]", fromJava(env, platform));
    engine::log("cAid:*****************[%s]", fromJava(env, aid));
}

// Empty, yet needed for as long as Java calls them: a native method without its function throws
// UnsatisfiedLinkError.
PLAIN_ACTIVITY_METHOD(callLoginFailed) {}
PLAIN_ACTIVITY_METHOD(cancelExit) {}
PLAIN_ACTIVITY_METHOD(switchingAccout) {}
PLAIN_ACTIVITY_METHOD(cancelExitShow) {}

// The scripts have locked payments while this one was under way.
PLAIN_ACTIVITY_METHOD(cancelPay)
{
    // The model is looked up when the posted function runs on the main thread, not when Java
    // calls; if there is none by then, nothing happens.
    engine::postToMainThread([] {
        if (varn::PlayerModel* player = varn::PlayerModel::Instance()) player->setPaymentLock(false);
    });
}
