/*
 * Loads the four banks of animation records and finds records in them by id. init reads each file
 * whole, and load decodes one record after the other through AnimationDataUtil until the bytes run
 * out. The getters share one lookup, which hands out the address of the record in its bank, so
 * they find nothing before init has run.
 */
#include "game/animation/AnimationDataManager.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/core/app/Managers.h"
#include "game/core/base/ByteArray.h"

namespace varn {

MANAGER(AnimationDataManager)

namespace {

template <class Record>
void load(const char* path, AnimationDataManager::Bank<Record>& bank)
{
    using ReadResult = AnimationDataUtil::ReadResult;
    std::string file = engine::files::read(path);
    ByteArray bytes(file.data(), static_cast<uint32_t>(file.size()), false);
    while (bytes.available()) {
        const uint32_t start = bytes.getReadIndex();
        Record record;
        const ReadResult result = AnimationDataUtil::read(bytes, record);
        // The key is a copy of its own, since the record is moved together with its id. For an id
        // that is already there, try_emplace changes nothing.
        if (result == ReadResult::Good) bank.try_emplace(std::string(record.id), std::move(record));
        else engine::log("%s: the record at byte %d is %s", path, start, result == ReadResult::Cut ? "cut short" : "damaged");
        // Only a whole record shows where the next one starts. After an absurd one the loop can go
        // on.
        if (result == ReadResult::Cut) return;
    }
}

template <class Record>
const Record* find(AnimationDataManager::Bank<Record> AnimationDataManager::* member, const std::string& id)
{
    if (!AnimationDataManager::Instance()) return nullptr;
    const auto& bank = AnimationDataManager::Instance()->*member;
    const auto it = bank.find(id);
    return it == bank.end() ? nullptr : &it->second;
}

} // namespace

// The banks are no pictures, whatever their names say.
void AnimationDataManager::init()
{
    // The files do not name their kind of record, so each path must be paired with the right bank.
    load("ani/data/common_1_0.png", m_faDatas);
    load("ani/data/common_1_1.png", m_asaDatas);
    load("ani/data/common_1_2.png", m_acaDatas);
    load("ani/data/common_1_3.png", m_aaDatas);
}

const FrameAnimationData* AnimationDataManager::getFAData(const std::string& id) { return find(&AnimationDataManager::m_faDatas, id); }
const ActorSingleAnimationData* AnimationDataManager::getASAData(const std::string& id)
{
    return find(&AnimationDataManager::m_asaDatas, id);
}
const ActorCompositeAnimationData* AnimationDataManager::getACAData(const std::string& id)
{
    return find(&AnimationDataManager::m_acaDatas, id);
}
const ActorAnimationData* AnimationDataManager::getAAData(const std::string& id) { return find(&AnimationDataManager::m_aaDatas, id); }

} // namespace varn
