/*
 * Builds the loading layer from a layout file and drives its bar from frame time. init picks the
 * layout by a server switch, sets the bar to 0 and centres the parts; reset then schedules update,
 * which turns elapsed time into a percent for the bar, the text and the animation until it reaches
 * 100.
 */
#include "game/core/app/PreloadView.h"

#include "engine/base/Director.h"
#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kBar = "loadBar.load_bar";

bool isOn(const char* name) { return ServerConfig::Instance()->getSwitchBool(name, false); }

engine::Vec2 windowCentre()
{
    const engine::Size window = engine::Director::instance().windowSize();
    return {window.width / 2, window.height / 2};
}

} // namespace

bool PreloadView::init()
{
    if (!Layer::init()) return false;
    engine::Node* layout = engine::LayoutLoader::load(isOn("isGoThrough") ? "csd/login/loading1.csb" : "csd/login/loading.csb");
    if (!layout) return false;
    m_layout = layout;
    addChild(layout);
    if (engine::Node* background = DisplayUtil::GetChildByName(layout, "bg")) background->setPosition(windowCentre());
    DisplayUtil::SetLoadingBarValue(layout, kBar, 0);
    DisplayUtil::PauseNodeAnimation(DisplayUtil::GetChildByName(layout, "loadBar"), 0);

    const bool checksLogin = isOn("check_login");
    DisplayUtil::SetNodeVisible(layout, "loadBar", !checksLogin);
    // In a layout without checkloading both steps are skipped, so txt_info keeps its text until
    // update writes one.
    if (DisplayUtil::GetChildByName(layout, "checkloading")) {
        if (checksLogin) DisplayUtil::SetTextString(layout, "txt_info", LangManager::Instance()->getStr("loading_init"));
        DisplayUtil::SetNodeVisible(layout, "checkloading", false);
    }
    setAdapt();
    return true;
}

void PreloadView::setAdapt()
{
    const engine::Vec2 centre = windowCentre();
    // Moves x alone, so each part keeps the height that the layout gave it; checkloading is
    // centred both ways.
    const auto moveToMiddle = [&](const char* path) {
        if (engine::Node* node = DisplayUtil::GetChildByName(m_layout, path)) node->setPositionX(centre.x);
    };
    moveToMiddle("txt_info");
    moveToMiddle("loadBar");
    if (!isOn("isGoThrough")) moveToMiddle("Text_1");
    if (engine::Node* node = DisplayUtil::GetChildByName(m_layout, "checkloading")) node->setPosition(centre);
}

void PreloadView::reset(float duration, const std::string& text)
{
    m_elapsed = 0;
    // The floor also keeps the divisor in update above zero: a duration of 0 becomes 3.
    m_duration = std::max(duration, kShortest);
    m_text = text;
    scheduleUpdate();
}

void PreloadView::update(float dt)
{
    m_elapsed += dt;
    // The cap absorbs a late frame: with a duration of 3, 1 s gives 33, and 3.2 s gives 106, shown
    // as 100.
    const int32_t percent = std::min(static_cast<int32_t>(m_elapsed * 100 / m_duration), 100);
    // The rest of this call still shows 100; reset schedules update again.
    if (percent == 100) unscheduleUpdate();
    setLoadingValue(percent);
    if (!m_text.empty()) DisplayUtil::SetTextString(m_layout, "txt_info", StringUtil::Format(m_text, percent));
    DisplayUtil::PauseNodeAnimation(DisplayUtil::GetChildByName(m_layout, "loadBar"), percent);
}

void PreloadView::setLoadingValue(int32_t percent) { DisplayUtil::SetLoadingBarValue(m_layout, kBar, static_cast<float>(percent)); }

static const auto binding =
    engine::ScriptClass<PreloadView>("varnmamager", "varn.PreloadView")
        .base<engine::Layer>()
        .fn<[] { return PreloadView::create(); }>("create")
        .fn<&PreloadView::reset>("reset")
        .fn<&PreloadView::setLoadingValue>("setLoadingValue");

} // namespace varn
