// The bytes of animation records, and the angles of actors.
//
// A record is its fields one after the other, without tags or padding: numbers of four bytes, little-endian; a text as
// a 16-bit count and its bytes; a list as a 32-bit count and its entries.
#pragma once

#include "game/animation/AnimationData.h"

namespace varn {

class ByteArray;

class AnimationDataUtil {
public:
    enum class ReadResult {
        Good,
        Absurd, // whole, but with a number that no record can have; the next record follows
        Cut,    // the bytes ended first
    };

    // For each of the four kinds of record. Reading replaces all fields and derives the rest.
    template <class Record>
    static ReadResult read(ByteArray& bytes, Record& record);
    template <class Record>
    static void write(const Record& record, ByteArray& bytes);
    // Whether both would be written as the same bytes.
    template <class Record>
    static bool isEqual(const Record& a, const Record& b);

    // From the angle of a vector, as atan2 gives it, to degrees clockwise from up, in [0, 360).
    static float getAngleOfRadian(float radians);
    static float getAngleOfVector(const engine::Vec2& direction) { return getAngleOfRadian(std::atan2(direction.y, direction.x)); }
};

} // namespace varn
