#include "game/ui/dialogs/TipsPopupNotice.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"

#include <limits>

namespace varn {

namespace {

constexpr const char* CSDroot = "csd/common/TipsPopup.csb";
constexpr size_t kMost = 3;
constexpr int kSlide = 111;
constexpr float kBelowTop = 200;
constexpr int kAboveDialogs = std::numeric_limits<int>::max();

// What is too long for one line gets several smaller ones.
void fitText(engine::Node* root)
{
    constexpr float kMargin = 15, kMarginAbove = 5;
    auto* text = DisplayUtil::find<engine::Label>(root, "txt_1");
    const engine::Node* plate = DisplayUtil::GetChildByName(root, "size");
    const float room = plate ? plate->contentSize().width - 2 * kMargin : 0;
    if (!text || room <= 0 || text->contentSize().width * text->scale() <= room) return;
    text->setAlignment(engine::TextAlign::Center, engine::VerticalAlign::Center);
    text->setDimensions({room / text->scale(), (plate->contentSize().height - 2 * kMarginAbove) / text->scale()});
    text->setShrinks(true);
}

} // namespace

bool TipsPopupNotice::init()
{
    engine::Node* root = DisplayUtil::CsbnodeByName(CSDroot);
    m_timeline = engine::LayoutLoader::timeline(CSDroot);
    if (!root || !m_timeline) return false;
    m_root = root;
    addChild(root);
    if (const engine::Node* size = DisplayUtil::GetChildByName(root, "size")) m_lineHeight = size->contentSize().height;
    const engine::Size view = ViewSizeManager::Instance()->getDesignSize();
    root->setPosition(view.width / 2, view.height - kBelowTop);
    m_timeline->setLastFrameCallback([this] { OnTimeLineOver(); });
    root->runAction(m_timeline);
    DisplayUtil::AddChild(LayerManager::TopLayer(), this, kAboveDialogs);
    return true;
}

void TipsPopupNotice::ShowNotice(const std::string& text, const engine::Color3B& color)
{
    std::erase(popups, nullptr);
    engine::log("[TipsPopupNotice::ShowNotice] pupups count = %d", popups.size());
    AudioManager::playPanelOpen();
    if (popups.size() >= kMost) popups[kMost - 1]->OnTimeLineOver();

    TipsPopupNotice* notice = create();
    if (!notice) return;
    DisplayUtil::SetTextString(notice->m_root, "txt_1", text);
    DisplayUtil::SetTextColor(notice->m_root, "txt_1", color);
    fitText(notice->m_root);
    notice->Go(0);
    popups.insert(popups.begin(), notice);
    for (size_t place = 0; place < popups.size(); ++place) {
        popups[place]->setArrivalOrder(static_cast<uint32_t>(place));
        if (place > 0) popups[place]->slideTo(notice->position().y + static_cast<float>(place) * notice->m_lineHeight);
    }
}

void TipsPopupNotice::slideTo(float y)
{
    stopActionByTag(kSlide);
    engine::Action* slide = engine::actions::moveTo(0.1f, {0, y});
    slide->setTag(kSlide);
    runAction(slide);
}

void TipsPopupNotice::Go(float delayMs)
{
    if (delayMs <= 0) doGo();
    else scheduleOnce([this](float) { doGo(); }, delayMs / 1000, "go");
}

void TipsPopupNotice::doGo()
{
    if (!m_root) {
        OnTimeLineOver();
        return;
    }
    m_root->setVisible(true);
    m_timeline->play(0, false);
}

void TipsPopupNotice::OnTimeLineOver()
{
    std::erase(popups, this);
    if (m_root) m_root->setVisible(false);
    removeFromParent();
}

} // namespace varn
