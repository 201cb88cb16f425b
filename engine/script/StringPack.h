// `string.pack` and `string.unpack`: numbers and texts as bytes, one letter a value.
//
//     b, c  8 bits          h, H  16 bits         i, I  32 bits         l, L  64 bits (capitals: unsigned)
//     f     32-bit float    d, n  64-bit float
//     z     text up to a zero byte                 A     text without a mark; reads as many bytes as its count
//     p, P, a   text behind its length in 8, 16 or 32 bits
//     <, >, =   the low byte first from here on (also the beginning), the high byte first, the machine's own way
//
// A count behind a letter repeats it: "i3". string.pack(format, values...) gives the bytes;
// string.unpack(bytes, format [, from]) gives the position behind what was read, then the values.
#pragma once

struct lua_State;

namespace engine {

void registerStringPack(lua_State* L);

} // namespace engine
