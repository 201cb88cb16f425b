/*
 * Lets scripts read single values from the start of a byte text. The readers of BytesUtil trust
 * their pointer, so the length is checked here before one is called.
 */
#include "game/core/base/BytesUtil.h"

#include "engine/script/Binder.h"

namespace varn {

namespace {

// A text that is too short reads as 0.
template <auto Read>
auto fromText(const std::string& bytes)
{
    using Value = decltype(Read(nullptr));
    // ReadInt on three bytes gives 0; on five it reads the first four and ignores the rest.
    return bytes.size() < sizeof(Value) ? Value{} : Read(bytes.data());
}

std::string stringFromText(const std::string& bytes, std::optional<std::string> before)
{
    const int16_t count = fromText<&BytesUtil::ReadShort>(bytes);
    // The two extra bytes are the length itself, so a count of 5 needs a text of 7. A text too
    // short for its length, or with none, gives back `before`, or an empty text without it.
    if (count <= 0 || bytes.size() < 2 + static_cast<size_t>(count)) return before.value_or("");
    return BytesUtil::ReadString(bytes.data());
}

} // namespace

static const auto binding =
    engine::ScriptClass<BytesUtil>("varnutils", "varn.BytesUtil")
        .fn<fromText<&BytesUtil::ReadChar>>("ReadChar")
        .fn<fromText<&BytesUtil::ReadShort>>("ReadShort")
        .fn<fromText<&BytesUtil::ReadInt>>("ReadInt")
        .fn<fromText<&BytesUtil::ReadFloat>>("ReadFloat")
        .fn<fromText<&BytesUtil::ReadDouble>>("ReadDouble")
        // No id: scripts count with it.
        .fn<[](const std::string& bytes) { return static_cast<double>(fromText<&BytesUtil::ReadInt64>(bytes)); }>("ReadInt64")
        .fn<fromText<&BytesUtil::ReadBigEndianInt>>("ReadBigEndianInt")
        .fn<stringFromText>("ReadString")
        .fn<&BytesUtil::IsBigEndian>("IsBigEndian");

} // namespace varn
