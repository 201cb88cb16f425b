// Digests and encodings. Expected values come from RFC 1321, RFC 4648 and the cipher's published reference.
#include "engine/files/Files.h"
#include "game/core/base/CryptManager.h"
#include "game/core/base/Crypto.h"
#include "game/core/base/XOR.h"
#include "host/NewFolder.h"

#include <gtest/gtest.h>

#include <filesystem>

using varn::Crypto;
using namespace std::string_literals;

TEST(CryptManager, DigestsTextsAndFiles)
{
    const varn::CryptManager crypt;
    const std::string ofNothing = "d41d8cd98f00b204e9800998ecf8427e";
    EXPECT_EQ(crypt.getStringMd5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(crypt.getStringMd5(""), "");
    EXPECT_EQ(crypt.getDataMd5("", 0), ofNothing);
    EXPECT_NE(crypt.getStringMd5("a\0b"s), crypt.getStringMd5("a"));

    const std::string path = newFolder() / "digested";
    EXPECT_EQ(crypt.getFileMd5(path), "");
    engine::files::write(path, "");
    EXPECT_EQ(crypt.getFileMd5(path), ofNothing);
    engine::files::write(path, "abc");
    EXPECT_EQ(crypt.getFileMd5(path), "900150983cd24fb0d6963f7d28e17f72");

    varn::MD5_CTX pieces;
    uint8_t first[16], second[16];
    pieces.MD5Update("ab", 2);
    pieces.MD5Update("c", 1);
    pieces.MD5Final(first);
    pieces.MD5Update("abc", 3);
    pieces.MD5Final(second);
    EXPECT_TRUE(std::equal(first, first + 16, second));
}

TEST(Crypto, Base64)
{
    const struct {
        std::string data;
        const char* text;
    } cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xff\xfe\0"s, "//4A"}};
    for (const auto& c : cases) {
        EXPECT_EQ(Crypto::encodeBase64(c.data), c.text);
        EXPECT_EQ(Crypto::decodeBase64(c.text), c.data);
    }
    EXPECT_EQ(Crypto::decodeBase64("Zm8"), "fo");
    EXPECT_EQ(Crypto::decodeBase64("Zm v"), "f");
    EXPECT_EQ(Crypto::decodeBase64Len("Zm8="), 4);
    const int32_t lengths[] = {1, 5, 5, 5, 9};
    for (int32_t n = 0; n < 5; ++n) EXPECT_EQ(Crypto::encodeBase64Len("", n), lengths[n]);
}

TEST(Crypto, Xxtea)
{
    EXPECT_EQ(Crypto::encryptXXTEA("hello", "key"), "\x6e\x3c\xff\x4b\x67\xf7\x5e\x4c\x6b\xd3\xc8\x6e");
    const std::string key = "0123456789abcdef";
    for (const std::string& data : {"a"s, "abcd"s, "a\0b\0\0"s, std::string(1000, 'x')}) {
        EXPECT_EQ(Crypto::decryptXXTEA(Crypto::encryptXXTEA(data, key + "more"), key), data);
        EXPECT_NE(Crypto::decryptXXTEA(Crypto::encryptXXTEA(data, key), "other"), data);
    }
    EXPECT_EQ(Crypto::encryptXXTEA("data", "key"), Crypto::encryptXXTEA("data", "key" + std::string(13, '\0')));
    EXPECT_EQ(Crypto::encryptXXTEA("", key), std::string(4, '\0'));
    EXPECT_FALSE(Crypto::decryptXXTEA(std::string(4, '\0'), key));
}

TEST(XOR, ReadsWhatItScrambled)
{
    const varn::XOR::Key key{0x101, 2, 3, 4, 5};
    std::string text = "abcdefg";
    varn::XOR::Makecode(text, key);
    EXPECT_EQ(text, "\x60``\x60\x60ge");
    varn::XOR::Cutecode(text, key);
    EXPECT_EQ(text, "abcdefg");
}
