// The bar of a military technology's experience. It climbs to what is held; for a level that was gained, first to its end.
#pragma once

#include "game/ui/widgets/ProgressBar.h"

namespace varn {

class ExperienceBar {
public:
    // It tells when it has arrived, and whether a level was gained on the way.
    ExperienceBar(engine::LoadingBar* bar, std::function<void(bool levelGained)> arrived);
    // At once.
    void show(float percent);
    // From where it is, also while it climbs.
    void climb(float percent, bool levelGained);
    bool isClimbing() const { return m_climbs; }

private:
    engine::WeakPtr<engine::LoadingBar> m_bar;
    ProgressBar m_progress;
    bool m_climbs = false, m_levelGained = false;
};

} // namespace varn
