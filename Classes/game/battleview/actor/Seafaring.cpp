/*
 * Gives an actor at sea its vertical motion, its spray and its change between water and land. A
 * swell holds just a clock and turns each tick into a height. A wake hangs one animation on the
 * actor and passes direction and visibility on to it. The two forms need their effect rows
 * prepared before a change can play them.
 */
#include "game/battleview/actor/Seafaring.h"

#include "game/animation/ActorAnimation.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/StringUtil.h"

namespace varn {

namespace {

constexpr float kSwellSeconds = 2;

std::vector<int32_t> listOfConstant(const char* name, std::string text)
{
    ConstantsModel::Instance()->getConstantStr(name, text);
    std::vector<int32_t> ids;
    for (const std::string& piece : StringUtil::Split(text)) ids.push_back(StringUtil::ParseInt(piece));
    return ids;
}

} // namespace

Swell::Swell() : m_time(CalculateUtil::Random(0, kSwellSeconds)) {}

float Swell::heightAfter(float dt)
{
    m_time = std::fmod(m_time + dt, kSwellSeconds);
    // A triangle wave: time 0 gives -2, 0.5 gives 0, 1 gives 2, 1.5 gives 0 again, and then it
    // falls back towards -2 before the clock wraps.
    return m_time < 1 ? 4 * m_time - 2 : 2 - 4 * (m_time - 1);
}

// ---- Wake

void Wake::add(FightActor& actor, const std::string& image, const engine::Vec2& position, const engine::Vec2& scale)
{
    // Without an image the spray stays null, which the other methods test.
    if (image.empty()) return;
    actor.addChild(m_spray = ActorAnimation::create(image), -1);
    m_spray->setPosition(position);
    m_spray->setScale(scale.x, scale.y);
    turn(actor.getAnimation()->getAngle());
}

void Wake::turn(float direction)
{
    if (m_spray) m_spray->doTurn(direction);
}

void Wake::setVisible(bool visible)
{
    if (m_spray) m_spray->setVisible(visible);
}

void Wake::setDirectionEnabled(bool enabled)
{
    if (m_spray) m_spray->setDirectionEnabled(enabled);
}

// ---- TwoForms

void TwoForms::prepare(FightActor& actor, std::vector<int32_t> intoWater, std::vector<int32_t> ontoLand)
{
    actor.effects().prepare(m_intoWater = std::move(intoWater));
    actor.effects().prepare(m_ontoLand = std::move(ontoLand));
}

void TwoForms::prepare(FightActor& actor, const char* intoWater, const char* waterDefault, const char* ontoLand, const char* landDefault)
{
    prepare(actor, listOfConstant(intoWater, waterDefault), listOfConstant(ontoLand, landDefault));
}

bool TwoForms::change(FightActor& actor, Form form)
{
    if (form == Unknown || form == m_form || actor.isDead()) return false;
    // Effects of the opposite crossing may still be running, so they stop before the new ones
    // play.
    actor.effects().stopAniByCfgId(form == Water ? m_ontoLand : m_intoWater);
    if (std::exchange(m_form, form) != Unknown) actor.effects().playAniByCfgId(form == Water ? m_intoWater : m_ontoLand);
    return true;
}

TwoForms::Form TwoForms::formUnder(const FightActor& actor)
{
    const uint8_t areas = BattleMapManager::Instance()->getCastAreaValue(BattleMapManager::getGridOfGridPos(actor.getGridPos(), false));
    // Water is tested first: a cell marked both Sea and Beach counts as water.
    return areas & (AreaBit::Ship | AreaBit::Sea) ? Water : areas & (AreaBit::Ground | AreaBit::Beach) ? Land : Unknown;
}

} // namespace varn
