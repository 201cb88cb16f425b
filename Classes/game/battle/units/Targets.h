// The lists that one search walks, one after the other.
#pragma once

#include "game/battle/units/FightUnitManager.h"

#include <span>

namespace varn {

class FightUnitManager::Targets {
public:
    void add(const Units& units) { m_lists[m_count++] = &units; }

    template <class Visit>
    void forEach(Visit&& visit) const
    {
        for (const Units* list : lists())
            for (FightUnit* unit : *list) visit(*unit);
    }

    template <class Fits>
    FightUnit* first(Fits&& fits) const
    {
        for (const Units* list : lists())
            for (FightUnit* unit : *list)
                if (fits(*unit)) return unit;
        return nullptr;
    }

    // The lowest score below the limit. Only a unit that would be the best so far is asked whether it fits.
    template <class Score, class Fits>
    FightUnit* best(float limit, Score&& score, Fits&& fits) const
    {
        FightUnit* found = nullptr;
        forEach([&](FightUnit& unit) {
            const float value = score(unit);
            if (!(value < limit) || !fits(unit)) return;
            limit = value;
            found = &unit;
        });
        return found;
    }

    template <class Fits>
    Units all(Fits&& fits) const
    {
        Units found;
        forEach([&](FightUnit& unit) {
            if (fits(unit)) found.push_back(&unit);
        });
        return found;
    }

private:
    std::span<const Units* const> lists() const { return {m_lists.data(), m_count}; }

    std::array<const Units*, 7> m_lists{};
    size_t m_count = 0;
};

} // namespace varn
