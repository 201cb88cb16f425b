#include "game/ui/touch/GameLayer.h"

#include "engine/script/Binder.h"

namespace varn {

void GameLayer::addOneTouchEvent()
{
    if (m_multiTouch) setMultiTouch(false);
    if (m_oneTouch) return;
    m_oneTouch = engine::TouchListener::create();
    m_oneTouch->began = [this](auto* touch, auto* event) { return onETouchBegan(touch, event); };
    m_oneTouch->moved = [this](auto* touch, auto* event) { onETouchMoved(touch, event); };
    m_oneTouch->ended = [this](auto* touch, auto* event) { onETouchEnded(touch, event); };
    m_oneTouch->cancelled = [this](auto* touch, auto* event) { onETouchCancelled(touch, event); };
    m_oneTouch->setEnabled(m_eventsEnabled);
    m_oneTouch->swallow = m_swallow;
    addListener(m_oneTouch);
}

void GameLayer::addMultiTouchEvent()
{
    if (!m_multiTouch) setMultiTouch(true);
    if (m_allTouches) return;
    m_allTouches = engine::MultiTouchListener::create();
    m_allTouches->began = [this](const auto& touches, auto* event) { onMultiTouchesBegan(touches, event); };
    m_allTouches->moved = [this](const auto& touches, auto* event) { onMultiTouchesMoved(touches, event); };
    m_allTouches->ended = [this](const auto& touches, auto* event) { onMultiTouchesEnded(touches, event); };
    m_allTouches->cancelled = [this](const auto& touches, auto* event) { onMultiTouchesCancelled(touches, event); };
    m_allTouches->setEnabled(m_eventsEnabled);
    addListener(m_allTouches);
}

void GameLayer::removeOneTouchEvent()
{
    if (m_oneTouch) removeListener(std::exchange(m_oneTouch, nullptr));
}

void GameLayer::removeMultiTouchEvent()
{
    if (m_allTouches) removeListener(std::exchange(m_allTouches, nullptr));
}

void GameLayer::setMultiTouch(bool on)
{
    m_multiTouch = on;
    if (on) removeOneTouchEvent();
    else removeMultiTouchEvent();
}

void GameLayer::setEventEnabled(bool on)
{
    m_eventsEnabled = on;
    if (m_oneTouch) m_oneTouch->setEnabled(on);
    if (m_allTouches) m_allTouches->setEnabled(on);
    if (!on) forgetTouches();
}

void GameLayer::setEventSwallow(bool on)
{
    m_swallow = on;
    if (m_oneTouch) m_oneTouch->swallow = on;
}

void GameLayer::setChildrenEventEnabled(bool on)
{
    for (engine::Node* child : children())
        if (auto* layer = dynamic_cast<GameLayer*>(child)) {
            layer->setEventEnabled(on);
            layer->setChildrenEventEnabled(on);
        }
}

static const auto layerBinding =
    engine::ScriptClass<GameLayer>("varnui", "varn.GameLayer")
        .base<engine::Layer>()
        .fn<[] { return GameLayer::create(); }>("create")
        .fn<&GameLayer::onETouchBegan>("onETouchBegan")
        .fn<&GameLayer::onETouchMoved>("onETouchMoved")
        .fn<&GameLayer::onETouchEnded>("onETouchEnded")
        .fn<&GameLayer::onETouchCancelled>("onETouchCancelled")
        .fn<&GameLayer::removeOneTouchEvent>("removeOneTouchEvent")
        .fn<&GameLayer::removeMultiTouchEvent>("removeMultiTouchEvent")
        .fn<&GameLayer::setMultiTouch>("setMultiTouch")
        .fn<&GameLayer::setEventEnabled>("setEventEnabled")
        .fn<&GameLayer::setEventSwallow>("setEventSwallow")
        .fn<&GameLayer::setChildrenEventEnabled>("setChildrenEventEnabled");

} // namespace varn
