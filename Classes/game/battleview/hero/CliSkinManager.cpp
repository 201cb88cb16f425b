/*
 * Keeps the skin numbers of troops and units by id and turns them into pictures in two steps: the
 * number leads to a logic row through the battle's config proxy, and that row's skinId leads to
 * the display row. init() empties all three tables before it fills those of the troops, so units
 * have to be added after it. A step that finds nothing passes null on, and the picture methods
 * then fall back to the unit's own row.
 */
#include "game/battleview/hero/CliSkinManager.h"

#include "game/battle/unit/UnitTypes.h"
#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfActorSkinLogicData.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

namespace varn {

namespace {

// Units of other types are not recorded, so getSkinData() gives null for them and they get no
// pictures here.
bool wearsSkins(int32_t type)
{
    using namespace UnitType;
    return type == Infantry || type == Vehicle || type == Aircraft || type == Ship || type == Carrier || type == Submarine ||
           type == Amphibian;
}

const ConfActorSkinLogicData* logicRow(int32_t skinSn)
{
    const BattleConfProxy2Lua* proxy = BattleConfProxy2Lua::Instance();
    return proxy ? proxy->get(skinSn) : nullptr;
}

const ConfActorSkinDisplay* displayRow(const ConfActorSkinLogicData* logic)
{
    return logic ? rowOf<ConfActorSkinDisplay>(logic->skinId) : nullptr;
}

} // namespace

void CliSkinManager::init(const msg::SCBattleInfo& info)
{
    // Without this, troops and units of the battle before would stay, since the loops overwrite
    // equal ids and remove none.
    clean();
    for (const auto& troop : info.atksoldiers()) m_atkTroopSkins[troop.id()] = troop.battleskin().skinsn();
    for (const auto& troop : info.defsoldiers()) m_defTroopSkins[troop.id()] = troop.battleskin().skinsn();
}

void CliSkinManager::clean()
{
    m_atkTroopSkins.clear();
    m_defTroopSkins.clear();
    m_unitSkins.clear();
}

void CliSkinManager::doFightUnitAdd(const msg::SCFightUnitAdd& message)
{
    for (const auto& unit : message.fightunit())
        if (wearsSkins(unit.type())) m_unitSkins[unit.id()] = {unit.isatker(), unit.skinsn(), unit.sn()};
}

const CliSkinManager::UnitSkin* CliSkinManager::getSkinData(const std::string& unitId) const
{
    // The pointer that is returned outlives the adding of further units, but not clean() or
    // init().
    const auto it = m_unitSkins.find(unitId);
    return it == m_unitSkins.end() ? nullptr : &it->second;
}

const ConfActorSkinLogicData* CliSkinManager::getSkinCfg(const std::string& unitId) const
{
    const UnitSkin* skin = getSkinData(unitId);
    return skin ? logicRow(skin->skinSn) : nullptr;
}

bool CliSkinManager::getAllSkinBattleImages(const std::string& unitId, std::string& battleImage, std::string& otherImage) const
{
    const UnitSkin* skin = getSkinData(unitId);
    const ConfActorSkinDisplay* display = displayRow(getSkinCfg(unitId));
    const ConfActor* actor = skin ? rowOf<ConfActor>(skin->sn) : nullptr;
    battleImage = display ? display->battleImage : "";
    otherImage = display ? display->otherImage : "";
    // Each picture falls back by itself: a skin with a battleImage but no otherImage keeps the
    // first and takes the second from the actor's row.
    if (actor && battleImage.empty()) battleImage = actor->battleImage;
    if (actor && otherImage.empty()) otherImage = actor->otherImage;
    // True means that a row was found; the strings can still be empty.
    return display || actor;
}

bool CliSkinManager::getSkinBattleImage(const std::string& unitId, std::string& battleImage) const
{
    std::string otherImage;
    return getAllSkinBattleImages(unitId, battleImage, otherImage);
}

int32_t CliSkinManager::getSkinIcon(const std::string& troopId, int32_t actorSn, int32_t fallbackSn) const
{
    // The attackers' table is asked first. The defenders' counts when the id is missing there or
    // its skin has no icon above 0.
    for (const auto* skins : {&m_atkTroopSkins, &m_defTroopSkins}) {
        const auto skin = skins->find(troopId);
        const ConfActorSkinDisplay* display = skin == skins->end() ? nullptr : displayRow(logicRow(skin->second));
        if (display && display->icon > 0) return display->icon;
    }
    // The first sn with a row decides, even if its icon is 0; fallbackSn matters just when actorSn
    // has no row.
    for (const int32_t sn : {actorSn, fallbackSn})
        if (const auto* actor = rowOf<ConfActor>(sn)) return actor->icon;
    return 0;
}

} // namespace varn
