// All animation records of the game by their ids, read once from the four banks. A bank is the records of one kind,
// one after the other. Records never change and keep their address.
//
// For the direction value of an angle see core/base/Directions.h.
#pragma once

#include "game/animation/AnimationData.h"
#include "game/core/base/Singleton.h"

#include <unordered_map>

namespace varn {

class AnimationDataManager : public Singleton<AnimationDataManager> {
public:
    template <class Record>
    using Bank = std::unordered_map<std::string, Record>;

    // Of two records with one id the first counts. What is damaged is logged and left out.
    void init();

    // Null when there is no such record, or no manager.
    static const FrameAnimationData* getFAData(const std::string& id);
    static const ActorSingleAnimationData* getASAData(const std::string& id);
    static const ActorCompositeAnimationData* getACAData(const std::string& id);
    static const ActorAnimationData* getAAData(const std::string& id);

    Bank<FrameAnimationData> m_faDatas;
    Bank<ActorSingleAnimationData> m_asaDatas;
    Bank<ActorCompositeAnimationData> m_acaDatas;
    Bank<ActorAnimationData> m_aaDatas;
};

} // namespace varn
