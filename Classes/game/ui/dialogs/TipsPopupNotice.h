// Short lines that float over every screen and vanish by themselves. The newest stands at the anchor line, the
// two before it above; how long one stays is the length of its layout's timeline.
#pragma once

#include "engine/base/Color.h"
#include "engine/layout/Timeline.h"
#include "engine/node/Node.h"

#include <string>
#include <vector>

namespace varn {

class TipsPopupNotice : public engine::Node {
public:
    ENGINE_CREATE(TipsPopupNotice)
    static void ShowNotice(const std::string& text, const engine::Color3B& color);

    bool init() override;
    void Go(float delayMs);
    void doGo();
    void OnTimeLineOver();

private:
    void slideTo(float y);

    // On screen, newest first.
    static inline std::vector<engine::WeakPtr<TipsPopupNotice>> popups;

    engine::WeakPtr<engine::Node> m_root;
    engine::RefPtr<engine::Timeline> m_timeline;
    float m_lineHeight = 53;
};

} // namespace varn
