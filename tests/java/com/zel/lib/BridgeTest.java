package com.zel.lib;

import java.util.List;

/** Loads the game's library into a Java machine and calls in both directions. */
public class BridgeTest {
    private static native String getInfo(String key);
    private static native String getSite();
    private static native String getBytes(String text);
    private static native String getCut();
    private static native boolean hasMethod(String name);
    private static native void report(String text);
    /** The lines that the game has logged since the last call. */
    private static native String takeLog();

    private static void check(String what, Object wanted, Object seen) {
        if (wanted.equals(seen)) return;
        System.err.println(what + ": wanted [" + wanted + "], got [" + seen + "]");
        System.exit(1);
    }

    public static void main(String[] libraries) {
        for (String library : libraries) System.load(library);
        takeLog();

        check("text beyond 16 bits", "zel \u00fc \uD83D\uDE00", getSite());
        check("half a character", "61c3bc" + "f09f9880", getBytes("a\uD83D\u00fc\uD83D\uDE00\uDE00\uD83D"));
        check("cut by the game", "Ger\u00e4t ", getCut());
        check("null", "", getInfo("tovaxin_key"));
        check("exception", "", getInfo("broken"));
        check("missing method", false, hasMethod("noSuchMethod"));
        check("call after a failure", "zel \u00fc \uD83D\uDE00", getSite());
        for (int i = 0; i < 20000; ++i) getInfo("many calls leave nothing behind");
        report("\uD83D\uDE00 opened");
        check("reports", List.of("action[5]|\uD83D\uDE00 opened", "user_data|panel|\uD83D\uDE00 opened"), ApiBridge.calls);

        takeLog();
        ApiBridge.setDeviceInfo("Phone", "9", null, "imei", "wifi", "guid");
        check("device", "cdeviceType:*****************[Phone]\ncdeviceVersion:*****************[9]\ncdeviceMac:*****************[]\n"
            + "cdeviceImei:*****************[imei]\ncdeviceConnectType:*****************[wifi]\ncdeviceGuid:*****************[guid]\n", takeLog());

        GameActivity activity = new GameActivity();
        activity.callLogin("SECRET", 1000000000000L, "user", "J\u00f6rg", "channel", "platform", "SECRET");
        check("login", "cUid:*****************[1000000000000]\ncUserId:*****************[user]\ncName:*****************[J\u00f6rg]\n"
            + "cChannelId:*****************[channel]\ncPlatform:*****************[platform]\n", takeLog());
        activity.callStringLogin("SECRET", "007", "user", "name", "channel", "platform", "SECRET", "aid");
        check("login by text", "cUid:*****************[007]\ncUserId:*****************[user]\ncName:*****************[name]\n"
            + "cChannelId:*****************[channel]\ncPlatform:*****************[platform]\ncAid:*****************[aid]\n", takeLog());
        activity.callLoginFailed();
        activity.cancelExit();
        activity.switchingAccout();
        activity.cancelExitShow();
        activity.cancelPay();
        check("nothing to do", "", takeLog());
    }
}
