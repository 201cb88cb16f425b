#include "game/core/base/ByteArray.h"

#include "game/core/base/BytesUtil.h"

#include <gtest/gtest.h>

#include <cstring>

using varn::ByteArray;
using varn::BytesUtil;
using namespace std::string_view_literals;

TEST(ByteArray, GrowsInStepsFromWhatWasAskedFor)
{
    const std::string data(600, 'x');
    const struct {
        uint32_t capacity, written, then;
    } cases[] = {{0, 1, 256}, {0, 300, 512}, {10, 10, 10}, {10, 11, 266}, {10, 267, 522}};
    for (const auto& c : cases) {
        ByteArray bytes(c.capacity);
        EXPECT_EQ(bytes.fullSize(), c.capacity);
        bytes.writeData(data.data(), c.written);
        EXPECT_EQ(bytes.fullSize(), c.then) << c.capacity << " + " << c.written;
    }
}

TEST(ByteArray, StoresEachKindInItsOrder)
{
    ByteArray bytes;
    bytes.writeInt(0x01020304);
    bytes.writeBigEndianInt(0x01020304);
    bytes.writeString("abc");
    bytes.writeBigEndianFloat(1.0f);
    EXPECT_EQ(bytes.content(), "\x04\x03\x02\x01\x01\x02\x03\x04\x03\0abc\x3f\x80\0\0"sv);
    EXPECT_EQ(bytes.readInt(), 0x01020304);
    EXPECT_EQ(bytes.readBigEndianInt(), 0x01020304);
    EXPECT_EQ(bytes.readString(), "abc");
    EXPECT_EQ(bytes.readBigEndianFloat(), 1.0f);
    EXPECT_FALSE(bytes.available() || bytes.failed());

    ByteArray wide;
    wide.writeInt64(-5'000'000'000);
    wide.writeShort(-2);
    wide.writeBool(true);
    wide.writeString(std::string(40000, 'x'));
    EXPECT_EQ(wide.readLong(), -5'000'000'000);
    EXPECT_EQ(wide.readShort(), -2);
    EXPECT_TRUE(wide.readBool());
    EXPECT_EQ(wide.readString().size(), 32767u);
    EXPECT_FALSE(wide.available());
}

TEST(ByteArray, AShortReadEndsTheReading)
{
    const struct {
        std::string_view content;
        bool fails;
    } texts[] = {{"\x05\0ab"sv, true}, {"\0\0"sv, false}, {"\0\x80"sv, false}, {"\x01", true}};
    for (const auto& c : texts) {
        ByteArray bytes;
        bytes.writeData(c.content.data(), static_cast<uint32_t>(c.content.size()));
        EXPECT_EQ(bytes.readString(), "");
        EXPECT_EQ(bytes.failed(), c.fails);
        EXPECT_FALSE(bytes.available());
    }
    ByteArray bytes;
    bytes.writeShort(7);
    EXPECT_EQ(bytes.readInt(), 0);
    EXPECT_TRUE(bytes.failed());
    bytes.resetRead();
    EXPECT_EQ(bytes.readShort(), 7);
    EXPECT_FALSE(bytes.failed());
}

TEST(ByteArray, MovesWithinItsBounds)
{
    ByteArray bytes;
    bytes.writeData("0123456789", 10);
    bytes.moveReadTo(1000);
    EXPECT_EQ(bytes.getReadIndex(), 10u);
    bytes.writeDataAtIndex("abcd", 4, 2);
    EXPECT_EQ(bytes.content(), "01abcd6789");
    bytes.writeDataAtIndex("abcd", 4, 20);
    EXPECT_EQ(bytes.content().substr(8), "89\0\0\0\0\0\0\0\0\0\0abcd"sv);
    bytes.moveWriteTo(1000);
    EXPECT_EQ(bytes.size(), 256u);
    char tail[4] = {'x', 'x', 'x', 'x'};
    bytes.readDataAtIndex(tail, 4, 254);
    EXPECT_EQ(std::memcmp(tail, "\0\0\0\0", 4), 0);
}

TEST(ByteArray, LeavesAWrappedBlockAlone)
{
    char block[] = {'a', 'b', 'c'};
    ByteArray bytes(block, 3, false);
    EXPECT_EQ(bytes.getData(), block);
    bytes.writeChar('d');
    EXPECT_EQ(bytes.content(), "abcd");
    EXPECT_EQ(std::string_view(block, 3), "abc");
    ByteArray same;
    same.writeData("abcd", 4);
    same.readShort();
    EXPECT_TRUE(bytes.isEqual(&same));
}

TEST(BytesUtil, ReadsWhereThePointerStands)
{
    const char bytes[] = "x\x03\0abc\x01\x02\x03\x04";
    EXPECT_EQ(BytesUtil::ReadString(bytes + 1), "abc");
    EXPECT_EQ(BytesUtil::ReadBigEndianInt(bytes + 6), 0x01020304);
    EXPECT_EQ(BytesUtil::ReadInt(bytes + 6), 0x04030201);
    std::string kept = "kept";
    BytesUtil::ReadString("\0\0", kept);
    EXPECT_EQ(kept, "kept");
}
