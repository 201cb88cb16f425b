// The loading screen. Its bar fills with time, not with what is done.
#pragma once

#include "engine/node/Layer.h"

#include <string>

namespace varn {

class PreloadView : public engine::Layer {
public:
    ENGINE_CREATE(PreloadView)
    bool init() override;
    void update(float dt) override;

    // Starts the bar anew; it takes at least three seconds. The text is a format with the percent, or empty.
    void reset(float duration, const std::string& text);
    void setLoadingValue(int32_t percent);
    // Moves everything to the middle of the window.
    void setAdapt();

private:
    static constexpr float kShortest = 3;

    float m_elapsed = 0;
    float m_duration = kShortest;
    std::string m_text;
    engine::WeakPtr<engine::Node> m_layout;
};

} // namespace varn
