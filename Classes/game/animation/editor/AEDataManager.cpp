/*
 * Loads, checks and saves the editor's records as single files, and generates sets of them. The
 * named calls for the four kinds go through the same templates, where the record's type picks the
 * folder and the extension. Loading and saving also remember the record in m_last, one slot for
 * each kind, against which isUnsaved compares. The generators and the composite lookup use the
 * same calls, so they move those slots too.
 */
#include "game/animation/editor/AEDataManager.h"

#include "engine/files/Files.h"
#include "game/animation/ActorAction.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/core/base/ByteArray.h"
#include "game/core/base/Directions.h"
#include "game/core/base/StringUtil.h"

#include <algorithm>

namespace varn {

namespace {

using Store = AEDataManager;

// The pointer carries just the type, so fileOf can pass null and the overload is chosen at compile
// time. A new kind of record needs one here, a slot in m_last and a RECORD line.
constexpr const char* kindOf(const Store::FA*) { return "fa"; }
constexpr const char* kindOf(const Store::ASA*) { return "asa"; }
constexpr const char* kindOf(const Store::ACA*) { return "aca"; }
constexpr const char* kindOf(const Store::AA*) { return "aa"; }

// Empty for an id that would lead elsewhere.
template <class Record>
std::string fileOf(const std::string& id)
{
    // The length is given because the zero byte is one of the characters looked for; a view made
    // from the bare literal would end before it.
    if (id.empty() || id.find_first_of(std::string_view("/\\\0", 3)) != std::string::npos) return {};
    const std::string kind = kindOf(static_cast<const Record*>(nullptr));
    return "ani/data/" + kind + "/" + id + "." + kind;
}

template <class Record>
std::string bytesOf(const Record& record)
{
    ByteArray bytes;
    AnimationDataUtil::write(record, bytes);
    return std::string(bytes.content());
}

template <class Record>
bool parse(std::string text, Record& record)
{
    ByteArray bytes(text.data(), static_cast<uint32_t>(text.size()), false);
    return AnimationDataUtil::read(bytes, record) == AnimationDataUtil::ReadResult::Good;
}

} // namespace

// A full path of "/a/GameConfig.xml" leaves "/a/", to which relative paths can be appended
// directly.
AEDataManager::AEDataManager() : m_baseDirectory(StringUtil::Replace(engine::files::fullPath("GameConfig.xml"), "GameConfig.xml", "")) {}

template <class Record>
bool AEDataManager::exists(Id id)
{
    const std::string file = fileOf<Record>(id);
    return !file.empty() && engine::files::exists(file);
}

template <class Record>
bool AEDataManager::load(Id id, Record& out)
{
    Record record;
    if (!exists<Record>(id) || !parse(engine::files::read(fileOf<Record>(id)), record)) return false;
    // Reached after a good parse into a local record, so damaged bytes touch neither `out` nor the
    // slot.
    std::get<Record>(m_last) = out = record;
    return true;
}

template <class Record>
bool AEDataManager::wouldLoad(const Record& record)
{
    Record again;
    return parse(bytesOf(record), again);
}

template <class Record>
bool AEDataManager::save(const Record& record)
{
    const std::string file = fileOf<Record>(record.id);
    // The bytes are read back in memory before the file is touched. The slot changes after a
    // successful write, so a failed save leaves isUnsaved's answer as it was.
    if (file.empty() || !wouldLoad(record) || !writeDataToFile(file, bytesOf(record))) return false;
    std::get<Record>(m_last) = record;
    return true;
}

template <class Record>
bool AEDataManager::isUnsaved(const Record& record) const
{
    // Before the first load or save of a kind, the slot holds a default record.
    return !AnimationDataUtil::isEqual(record, std::get<Record>(m_last));
}

// The templates are defined in this file, so other files can link them for the types instantiated
// here.
#define RECORD(Record)                                     \
    template bool AEDataManager::exists<Record>(Id);       \
    template bool AEDataManager::load(Id, Record&);        \
    template bool AEDataManager::save(const Record&);      \
    template bool AEDataManager::wouldLoad(const Record&); \
    template bool AEDataManager::isUnsaved(const Record&) const
RECORD(FrameAnimationData);
RECORD(ActorSingleAnimationData);
RECORD(ActorCompositeAnimationData);
RECORD(ActorAnimationData);
#undef RECORD

bool AEDataManager::writeDataToFile(const std::string& relativePath, std::string_view bytes) const
{
    return engine::files::write(m_baseDirectory + relativePath, bytes);
}

bool AEDataManager::hasDirectionType(int mode) { return !Directions::valuesOf(mode).empty(); }
int AEDataManager::getDirection(int mode, float angle) { return Directions::nearest(mode, angle); }

int AEDataManager::stepDirection(int mode, int direction, int step)
{
    const std::span<const int32_t> values = Directions::valuesOf(mode);
    if (values.empty()) return 0;
    const auto count = std::ssize(values), at = std::find(values.begin(), values.end(), direction) - values.begin();
    // Adding count keeps the index from going negative: with 8 directions, a step of -1 from index
    // 0 gives (0 - 1 + 8) % 8 = 7.
    return at == count ? values.front() : values[static_cast<size_t>((at + step + count) % count)];
}

int AEDataManager::autoGenActorFAData(const std::string& idFormat, const std::string& imageTemplate, int mode, FA pattern)
{
    // A mode without directions writes nothing and also returns 0, the same as full success.
    int failed = 0;
    for (const int32_t direction : Directions::valuesOf(mode)) {
        pattern.id = engine::format(idFormat, direction);
        pattern.image = StringUtil::Replace(imageTemplate, "dir", std::to_string(direction));
        failed += !saveEditFAData(pattern);
    }
    return failed;
}

int AEDataManager::autoGenActorASAData(const std::string& idFormat, const std::string& faIdFormat, int mode, ASA pattern)
{
    int failed = 0;
    for (const int32_t direction : Directions::valuesOf(mode)) {
        pattern.id = engine::format(idFormat, direction);
        pattern.faId = engine::format(faIdFormat, direction);
        failed += isASAFileExist(pattern.id) || !saveEditASAData(pattern);
    }
    return failed;
}

bool AEDataManager::getFADataFromACAData(Id acaId, int action, float angle, FA& out)
{
    ACA composite;
    if (!getACAData(acaId, composite)) return false;
    ActorCompositeAnimationItemData shown;
    for (const ActorCompositeAnimationItemData& item : composite.items) {
        // The idle item serves until the action itself is found; the break then keeps a later idle
        // item from replacing it. With the items idle, 5, idle and the action 5, item 5 is shown.
        if (item.action == action || item.action == ActorAction::IDLE1) shown = item;
        if (item.action == action) break;
    }
    const std::string name = engine::format(shown.format, getDirection(shown.direction, angle));
    if (shown.aniType != AnimationKind::ASA) return getFAData(name, out);
    ASA single;
    return getASAData(name, single) && getFAData(single.faId, out);
}

AEDataManager::Generated AEDataManager::autoGenAAData(Id acaId, Id aaId)
{
    // Both checks come before the write, so that no actor is made for a composite without a file
    // and an existing actor is not overwritten.
    if (!isACAFileExist(acaId)) return Generated::NoComposite;
    if (isAAFileExist(aaId)) return Generated::ExistsAlready;
    AA actor;
    actor.id = aaId;
    actor.items.push_back({0, AnimationKind::ACA, 0, 0, {}, acaId});
    return saveEditAAData(actor) ? Generated::Written : Generated::NotWritten;
}

} // namespace varn
