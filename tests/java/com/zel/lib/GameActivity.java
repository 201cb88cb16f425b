package com.zel.lib;

/** The app's activity: it reports the platform's login. */
public class GameActivity {
    public native void callLogin(String token, long uid, String userId, String name, String channelId, String platform, String key);
    public native void callStringLogin(String token, String uid, String userId, String name, String channelId, String platform, String key, String aid);
    public native void callLoginFailed();
    public native void cancelExit();
    public native void switchingAccout();
    public native void cancelExitShow();
    public native void cancelPay();
}
