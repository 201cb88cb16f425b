/*
 * Turns animation records into bytes and back, and compares them by these bytes. Reader and Writer
 * are both handed to a record's fields function, so one list of fields sets the order for both,
 * down through nested lists. Reader only notes what is wrong while it goes on; read derives the
 * remaining members and then sums the notes up in its result.
 */
#include "game/animation/AnimationDataUtil.h"

#include "game/core/base/ByteArray.h"
#include "game/core/base/CalculateUtil.h"

#include <numbers>

namespace varn {

namespace {

// Playing a record looks up every one of its frames.
constexpr int32_t kMostFrames = 10000;
// Of times, factors and places alike: beyond it they are no longer safe to turn into whole numbers.
constexpr float kLargestNumber = 1e9f;
// No entry of any list is shorter.
constexpr uint32_t kSmallestEntry = 8;

class Reader {
public:
    explicit Reader(ByteArray& bytes) : m_bytes(bytes) {}
    // The fold over the comma runs from left to right, which keeps the fields in the order of the
    // file.
    void operator()(auto&... fields) { (take(fields), ...); }

    bool isCut() const { return m_overlongList || m_bytes.failed(); }
    bool sawAbsurdNumber() const { return m_absurd; }

private:
    void take(int32_t& number) { number = m_bytes.readInt(); }
    void take(std::string& text) { text = m_bytes.readString(); }
    void take(engine::Vec2& point) { (*this)(point.x, point.y); }
    void take(float& number)
    {
        number = m_bytes.readFloat();
        // Negated so that NaN, for which every such comparison is false, counts as absurd too.
        if (!(std::fabs(number) <= kLargestNumber)) m_absurd = true;
    }
    template <class Entry>
    void take(std::vector<Entry>& list)
    {
        const auto count = static_cast<uint32_t>(m_bytes.readInt());
        // Checked before memory is taken: with 40 bytes left, five entries can be true and six
        // cannot. A negative count has become a huge unsigned one and fails here as well.
        if (count > (m_bytes.size() - m_bytes.getReadIndex()) / kSmallestEntry) m_overlongList = true;
        // Once anything was cut, this and all later lists stay empty.
        list.assign(isCut() ? 0 : count, Entry());
        for (Entry& entry : list) take(entry);
    }
    template <class Entry>
    void take(Entry& entry)
    {
        Entry::fields(*this, entry);
    }

    ByteArray& m_bytes;
    bool m_overlongList = false;
    bool m_absurd = false;
};

class Writer {
public:
    explicit Writer(ByteArray& bytes) : m_bytes(bytes) {}
    void operator()(const auto&... fields) { (put(fields), ...); }

private:
    void put(int32_t number) { m_bytes.writeInt(number); }
    void put(float number) { m_bytes.writeFloat(number); }
    void put(const std::string& text) { m_bytes.writeString(text); }
    void put(const engine::Vec2& point) { (*this)(point.x, point.y); }
    template <class Entry>
    void put(const std::vector<Entry>& list)
    {
        put(static_cast<int32_t>(list.size()));
        for (const Entry& entry : list) put(entry);
    }
    template <class Entry>
    void put(const Entry& entry)
    {
        Entry::fields(*this, entry);
    }

    ByteArray& m_bytes;
};

// For the kinds without such counts; the overload for frame records is preferred where it fits.
bool hasAbsurdCount(const auto&) { return false; }
bool hasAbsurdCount(const FrameAnimationData& record) { return record.frames > kMostFrames || record.preblank > kMostFrames; }

} // namespace

template <class Record>
AnimationDataUtil::ReadResult AnimationDataUtil::read(ByteArray& bytes, Record& record)
{
    Reader reader(bytes);
    Record::fields(reader, record);
    // An ActorAnimationData has nothing to derive.
    if constexpr (requires { record.derive(); }) record.derive();
    // Comes before the check for absurd numbers, because the caller must stop at a cut record even
    // if it is also absurd.
    if (reader.isCut()) return ReadResult::Cut;
    return reader.sawAbsurdNumber() || hasAbsurdCount(record) ? ReadResult::Absurd : ReadResult::Good;
}

template <class Record>
void AnimationDataUtil::write(const Record& record, ByteArray& bytes)
{
    Record::fields(Writer(bytes), record);
}

template <class Record>
bool AnimationDataUtil::isEqual(const Record& a, const Record& b)
{
    // Derived members are not written and so make no difference.
    ByteArray first, second;
    write(a, first);
    write(b, second);
    return first.isEqual(&second);
}

// The templates are defined in this file, so each kind of record has to be instantiated here for
// use elsewhere.
#define CODEC(Record)                                                                    \
    template AnimationDataUtil::ReadResult AnimationDataUtil::read(ByteArray&, Record&); \
    template void AnimationDataUtil::write(const Record&, ByteArray&);                   \
    template bool AnimationDataUtil::isEqual(const Record&, const Record&);
CODEC(FrameAnimationData)
CODEC(ActorSingleAnimationData)
CODEC(ActorCompositeAnimationData)
CODEC(ActorAnimationData)

float AnimationDataUtil::getAngleOfRadian(float radians)
{
    // Right is 0 radians and gives 90; up is pi/2 and gives 0; left is pi and gives -90,
    // normalized to 270.
    return CalculateUtil::NormalizeRotation(radians * -180 / std::numbers::pi_v<float> + 90);
}

} // namespace varn
