/*
 * Turns a record's id into pictures ready to show, and shares the result among those who play the
 * same record. The lookup falls back from the record to the blank record, and from no pictures to
 * the blank picture. A map of weak pointers finds the sequences in use without keeping them alive.
 */
#include "game/animation/FrameSequence.h"

#include "engine/base/Format.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FAnimation.h"
#include "game/config/ConfBattleBlendFunc.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

namespace {

constexpr const char* kBlankFrame = "default_blank.png";

void addFrame(FrameSequence::Frames& frames, const std::string& name)
{
    if (engine::SpriteFrame* frame = DisplayUtil::GetSpriteFrameByName(name)) frames.emplace_back(frame);
}

} // namespace

// Holds a reference to the record, not a copy, so the record must outlive the sequence.
FrameSequence::FrameSequence(const FrameAnimationData& data, Frames pictures, bool whole)
    : record(data), frames(std::move(pictures)), isWhole(whole), blend(blendNamed(data.id))
{}

engine::RefPtr<FrameSequence> FrameSequence::of(const std::string& faId)
{
    static std::unordered_map<const FrameAnimationData*, engine::WeakPtr<FrameSequence>> inUse;
    const FrameAnimationData* data = AnimationDataManager::getFAData(faId);
    if (!data) data = AnimationDataManager::getFAData(FAnimation::kBlank);
    if (!data) return nullptr;
    FrameSequence* shared = inUse[data];
    if (shared && shared->isWhole) return shared;

    Frames pictures = framesOf(*data);
    // Must be settled before the blank picture stands in: a record of one missing frame would
    // otherwise count 1 of 1, pass for whole and not be looked up again.
    const bool isWhole = std::ssize(pictures) - data->preblank >= data->frames;
    if (pictures.empty()) addFrame(pictures, kBlankFrame);
    if (pictures.empty()) return nullptr;
    // Nothing new has come, so the one in use is kept. Otherwise a new one takes its place in the
    // map, while earlier players hold on to theirs.
    if (shared && shared->frames == pictures) return shared;
    auto sequence = engine::RefPtr<FrameSequence>::adopt(new FrameSequence(*data, std::move(pictures), isWhole));
    inUse[data] = sequence.get();
    return sequence;
}

FrameSequence::Frames FrameSequence::framesOf(const FrameAnimationData& record)
{
    Frames frames;
    for (int i = 0; i < record.preblank; ++i) addFrame(frames, kBlankFrame);
    // In reverse, 4 frames are taken as 3, 2, 1, 0; the blanks stay in front either way.
    for (int i = 0; i < record.frames; ++i) addFrame(frames, engine::format(record.imageFile, record.reverse ? record.frames - 1 - i : i));
    return frames;
}

std::optional<engine::BlendFunction> FrameSequence::blendNamed(const std::string& name)
{
    const auto* row = rowOf<ConfBattleBlendFunc>(name);
    if (!row) return std::nullopt;
    return engine::BlendFunction{static_cast<unsigned>(row->src), static_cast<unsigned>(row->dst)};
}

} // namespace varn
