#include "game/city/mainface/PowerBarModule.h"

#include "engine/base/Log.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/config/ConfStrip.h"

namespace varn {

bool PowerBarModule::init(engine::Node* node)
{
    m_host = node;
    host().click("btn_power_0", &PowerBarModule::onBtnShowTip);
    showBars();
    return true;
}

float PowerBarModule::getLoadMaxProgress() const
{
    for (const auto& [sn, row] : ConfStrip::m_rows)
        if (row.maxPower >= m_loadMax) return row.lengthPercentage;
    return 0;
}

void PowerBarModule::setPower(int64_t load, int64_t loadMax)
{
    constexpr float kRedMargin = 0.3f;
    m_loadMax = loadMax;
    m_green.target = getLoadMaxProgress();
    // An overloaded grid's goes past the green one's end.
    m_yellow.target = loadMax > 0 ? m_green.target * static_cast<float>(load) / static_cast<float>(loadMax) : 0;
    m_red.target = m_yellow.target - kRedMargin * m_green.target;
    scheduleUpdate();
}

void PowerBarModule::Bar::creep(float step) { value = std::clamp(target, value - step, value + step); }

void PowerBarModule::update(float dt)
{
    constexpr float kSpeed = 0.1f;
    m_yellow.creep(kSpeed * dt);
    m_red.creep(kSpeed * dt);
    if (m_yellow.isThere() && m_red.isThere()) m_green.creep(kSpeed * dt);
    if (m_yellow.isThere() && m_red.isThere() && m_green.isThere()) unscheduleUpdate();
    showBars();
}

void PowerBarModule::showBars()
{
    const PanelPart gauge = host();
    gauge.percent("bar_green", m_green.value * 100);
    gauge.percent("bar_yellow", m_yellow.value * 100);
    gauge.percent("bar_red", m_red.value * 100);
    engine::Node* marker = gauge.node("img_point_0");
    const engine::Node* yellow = gauge.node("bar_yellow");
    if (marker && yellow) marker->setPositionY(yellow->position().y + yellow->boundingBox().height * m_yellow.value);
}

void PowerBarModule::onBtnShowTip()
{
    if (MainFaceModule* face = MainFaceModule::shown()) face->showPowerTipsModule();
    else engine::log("mainface cant get");
}

} // namespace varn
