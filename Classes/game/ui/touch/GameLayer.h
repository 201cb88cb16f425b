// A layer that owns its touch listener, hands its touches to hooks, and can switch itself and the layers
// below it off while something covers them. The base of all modules.
#pragma once

#include "engine/node/Layer.h"

namespace varn {

class GameLayer : public engine::Layer {
public:
    using Touches = std::vector<engine::Touch*>;

    ENGINE_CREATE(GameLayer)

    // One touch at a time, or all at once; one mode ends the other.
    void addOneTouchEvent();
    void addMultiTouchEvent();
    void removeOneTouchEvent();
    void removeMultiTouchEvent();
    void setMultiTouch(bool on);

    void setEventEnabled(bool on);
    bool isEventEnabled() const { return m_eventsEnabled; }
    void setEventSwallow(bool on);
    // Reaches a layer only through layers of this class.
    void setChildrenEventEnabled(bool on);

    // The back key, for what lies uppermost. False when it means nothing here: then what lies below is asked.
    virtual bool goBack() { return false; }

    // Others may feed touches in through these.
    bool onETouchBegan(engine::Touch* touch, engine::Event* event) { return doETouchBegan(touch, event); }
    void onETouchMoved(engine::Touch* touch, engine::Event* event) { doETouchMoved(touch, event); }
    void onETouchEnded(engine::Touch* touch, engine::Event* event) { doETouchEnded(touch, event); }
    void onETouchCancelled(engine::Touch* touch, engine::Event* event) { doETouchCancelled(touch, event); }
    void onMultiTouchesBegan(const Touches& touches, engine::Event* event) { doMultiTouchesBegan(touches, event); }
    void onMultiTouchesMoved(const Touches& touches, engine::Event* event) { doMultiTouchesMoved(touches, event); }
    void onMultiTouchesEnded(const Touches& touches, engine::Event* event) { doMultiTouchesEnded(touches, event); }
    void onMultiTouchesCancelled(const Touches& touches, engine::Event* event) { doMultiTouchesCancelled(touches, event); }

protected:
    virtual bool doETouchBegan(engine::Touch*, engine::Event*) { return false; }
    virtual void doETouchMoved(engine::Touch*, engine::Event*) {}
    virtual void doETouchEnded(engine::Touch*, engine::Event*) {}
    virtual void doETouchCancelled(engine::Touch*, engine::Event*) {}
    virtual void doMultiTouchesBegan(const Touches&, engine::Event*) {}
    virtual void doMultiTouchesMoved(const Touches&, engine::Event*) {}
    virtual void doMultiTouchesEnded(const Touches&, engine::Event*) {}
    virtual void doMultiTouchesCancelled(const Touches&, engine::Event*) {}
    // While it is switched off it does not hear of fingers that are lifted.
    virtual void forgetTouches() {}

    // For classes that follow touches by themselves: 0 none, 1 one, 2 two or more.
    int m_touchMode = 0;
    std::vector<engine::RefPtr<engine::Touch>> m_touches;

private:
    engine::RefPtr<engine::TouchListener> m_oneTouch;
    engine::RefPtr<engine::MultiTouchListener> m_allTouches;
    bool m_multiTouch = false;
    bool m_eventsEnabled = true;
    bool m_swallow = false;
};

} // namespace varn
