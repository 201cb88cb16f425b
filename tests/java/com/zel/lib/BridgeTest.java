package com.zel.lib;

import java.nio.ByteBuffer;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.HashMap;
import java.util.List;
import java.util.Map;
import javax.crypto.Cipher;
import javax.crypto.spec.GCMParameterSpec;
import javax.crypto.spec.SecretKeySpec;

/** Loads the game's library into a Java machine and calls in both directions. */
public class BridgeTest {
    private static native String getInfo(String key);
    private static native String getSite();
    private static native String getSiteOnAnotherThread();
    private static native void saveLogin(String userName, String password);
    private static native String loadLogin(String folder);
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

    /** As an earlier version has left it: nonce, tag and text, beside the key. */
    private static void leaveLoginFiles(Path folder, String login) throws Exception {
        byte[] key = new byte[32], nonce = new byte[12];
        Cipher cipher = Cipher.getInstance("AES/GCM/NoPadding");
        cipher.init(Cipher.ENCRYPT_MODE, new SecretKeySpec(key, "AES"), new GCMParameterSpec(128, nonce));
        byte[] sealed = cipher.doFinal(login.getBytes("UTF-8"));
        int length = sealed.length - 16;
        Files.write(folder.resolve("login.key"), key);
        Files.write(folder.resolve("login.sealed"),
            ByteBuffer.allocate(12 + sealed.length).put(nonce).put(sealed, length, 16).put(sealed, 0, length).array());
    }

    private static void checkLogin(boolean isStored) throws Exception {
        Path folder = Files.createTempDirectory("login");
        leaveLoginFiles(folder, "{\"username\":\"J\u00f6rg\",\"password\":\"open sesame\"}");
        check("login of an earlier version", "J\u00f6rg/open sesame", loadLogin(folder.toString()));
        check("the same at the next start", "J\u00f6rg/open sesame", loadLogin(folder.toString()));
        saveLogin("Jane", "");
        check("another login", "Jane/", loadLogin(folder.toString()));
        for (String file : List.of("login.key", "login.sealed"))
            check("a file beside the protected storage", !isStored, Files.deleteIfExists(folder.resolve(file)));
        Files.delete(folder);
        String log = takeLog();
        check("nothing of it in the log", false, log.contains("Jane") || log.contains("sesame"));
    }

    private static void checkRefusal() throws Exception {
        Path folder = Files.createTempDirectory("login");
        leaveLoginFiles(folder, "{\"username\":\"J\u00f6rg\",\"password\":\"open sesame\"}");
        Map<String, String> storage = ApiBridge.login, unreadable = new HashMap<>() {
            @Override
            public String get(Object entry) {
                throw new IllegalStateException("the key is gone");
            }
        };
        for (Map<String, String> refusing : Arrays.asList(unreadable, null)) {
            ApiBridge.login = refusing;
            for (String start : List.of("first start after an update", "second start"))
                check(start + " with " + refusing, "J\u00f6rg/open sesame", loadLogin(folder.toString()));
        }
        saveLogin("Joan", "open");
        ApiBridge.login = storage;
        check("the latest login", "Joan/open", loadLogin(folder.toString()));
        check("protected storage", Map.of("username", "Joan", "password", "open"), storage);
        Files.delete(folder); // empty
    }

    public static void main(String[] libraries) throws Exception {
        for (String library : libraries) System.load(library);
        takeLog();
        if (System.getProperty("missing") != null) {
            checkLogin(false);
            check("missing class", "", getSite());
            return;
        }
        checkLogin(true);
        check("protected storage", Map.of("username", "Jane", "password", ""), ApiBridge.login);
        checkRefusal();
        check("thread of the host", "zel \u00fc \uD83D\uDE00", getSiteOnAnotherThread());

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
