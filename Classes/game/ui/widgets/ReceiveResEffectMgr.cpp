/*
 * Sends icons flying from a node or a point to a place on the city's overlay. Both forms of show()
 * end in fly(), which makes a ReceiveResAni for each icon and plays the sound once for all of
 * them. The sender loads the icon, hangs it on the main face and starts its flight. On arrival the
 * icon sets off the counter's effect and removes itself.
 */
#include "game/ui/widgets/ReceiveResEffectMgr.h"

#include "engine/layout/Layout.h"
#include "engine/node/Actions.h"
#include "game/config/ModuleId.h"
#include "game/core/app/Managers.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/CurrencyModel.h"
#include "game/model/city/CityView.h"
#include "game/ui/CityOverlay.h"

namespace varn {

MANAGER(ReceiveResEffectMgr)

namespace {

constexpr const char* kIcon = "csd/effect/res_collect.csb";
constexpr int32_t kAmountOfIcon = 100, kMostIcons = 20, kMostDiamonds = 100;

int32_t iconCount(int32_t currency, int32_t amount)
{
    // One icon for each diamond up to 100, and none for an amount of 0.
    if (currency == CurrencyType::ChargedDiamond || currency == CurrencyType::Diamond) return std::min(amount, kMostDiamonds);
    // Whole hundreds, but at least one icon: 50 gives 1, 350 gives 3, 5000 gives 20.
    return std::clamp(amount / kAmountOfIcon, 1, kMostIcons);
}

// A curve of its own for each icon, and the counter beats when it is there.
engine::Action* flight(int32_t currency, const engine::Vec2& from, const engine::Vec2& to)
{
    using namespace engine::actions;
    // The first control point lies up to 180 to either side of the start and 30 below it, which
    // spreads the icons; the second lies just below the end, so they all come in from there.
    const engine::Vec2 aside(from.x + CalculateUtil::Random(-180, 180), from.y - 30), above(to.x, to.y - 5);
    // Between 0.7 and 1.1 seconds, so icons that start together arrive one after another.
    const float seconds = 0.9f + CalculateUtil::Random(-0.2f, 0.2f);
    return sequence({eased(bezierTo(seconds, aside, above, to), engine::Ease::SineInOut), call([currency] {
                         // Asked for on arrival, since the overlay may have gone during the
                         // flight.
                         if (CityOverlay* overlay = CityOverlay::shown()) overlay->playResNodeEffect(currency);
                     }),
                     removeSelf()});
}

} // namespace

void ReceiveResEffectMgr::show(int32_t currency, int32_t amount, engine::Node* from, const std::string& name)
{
    fly(currency, amount, from, name, {});
}
void ReceiveResEffectMgr::show(int32_t currency, int32_t amount, const engine::Vec2& from) { fly(currency, amount, nullptr, {}, from); }

void ReceiveResEffectMgr::fly(int32_t currency, int32_t amount, engine::Node* from, const std::string& name, const engine::Vec2& point)
{
    for (int32_t i = 0; i < iconCount(currency, amount); ++i) ReceiveResAni::create()->showAni(currency, from, i, name, point);
    AudioManager::playResCollect(currency);
}

void ReceiveResAni::initResNode()
{
    m_icon = DisplayUtil::CsbnodeByName(kIcon);
    if (!m_icon) return;
    m_icon->setVisible(false);
    if (engine::Timeline* timeline = engine::LayoutLoader::timeline(kIcon)) {
        m_icon->runAction(timeline);
        // Held at its first frame until showAni() plays it.
        timeline->pauseAt(0);
    }
}

void ReceiveResAni::showAni(int32_t currency, engine::Node* from, int, const std::string& name, const engine::Vec2& point)
{
    engine::Node* face = ModuleManager::Instance()->getModule(ModuleId::MainFace);
    // The city is only checked for, while the main face carries the icon. Both are looked up
    // before anything is loaded.
    if (!face || !ModuleManager::Instance()->getModule(ModuleId::MainCity)) return;
    initResNode();
    if (!m_icon) return;
    m_icon->setVisible(true);
    m_icon->setScale(CityView::shown() ? CityView::shown()->zoom() : 1);
    m_icon->setTag(ReceiveResEffectMgr::Instance()->nextTag());
    face->addChild(m_icon);
    DisplayUtil::SetImg(m_icon, "icon_res", CurrencyModel::Instance()->getCurrencyIcon(currency));
    DisplayUtil::PlayNodeAnimation(m_icon, true);

    // A node's position is relative to its parent, so it goes through the world to the main face.
    // Without a node, or without its parent, the point is used.
    m_icon->setPosition(face->toNode(from && from->parent() ? from->parent()->toWorld(from->position()) : point));
    // Named nodes answer with their place on the overlay, counters with that on the screen.
    const CityOverlay* overlay = CityOverlay::shown();
    const engine::Vec2 to = overlay ? overlay->getResNodePosition(currency, name) : engine::Vec2();
    m_icon->runAction(flight(currency, m_icon->position(), name.empty() ? face->toNode(to) : to));
}

} // namespace varn
