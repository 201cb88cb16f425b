package com.zel.lib;

import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/** What the game calls on a phone, and what it is told about the device. */
public class ApiBridge {
    static final List<String> calls = new ArrayList<>();
    /** Where a phone has its protected storage; null while that refuses. */
    static Map<String, String> login = new HashMap<>();

    public static native void setDeviceInfo(String type, String version, String mac, String imei, String connectType, String guid);

    public static String getInfoFromDevice(String key) {
        switch (key) {
            case "tovaxin_site": return "zel \u00fc \uD83D\uDE00";
            case "broken": throw new IllegalStateException("not on this device");
            default: return null;
        }
    }

    public static void logForBugly(String tag, String text) {
        calls.add(tag + "|" + text);
    }

    public static void setReportInfo(String category, String key, String value) {
        calls.add(category + "|" + key + "|" + value);
    }

    public static String getSavedLogin(String entry) {
        return login.get(entry);
    }

    public static void setSavedLogin(String username, String password) {
        login.put("username", username);
        login.put("password", password);
    }
}
