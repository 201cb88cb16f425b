// What scripts ask of the player. Rows of the configuration are named by their sn; one that is not there cannot be paid.
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfTech.h"
#include "game/model/PlayerModel.h"
#include "game/model/ScriptRecords.h"

#include <account.pb.h>
#include <profile.pb.h>
#include <shared.pb.h>

namespace varn {
// A type of its own, so that the conversion below applies to this use of the record and not to
// every DHuman. It holds a reference and no copy: the record must live until it has been pushed.
struct HumanTable {
    const msg::DHuman& human;
};
} // namespace varn

// The player's own fields, without the record nested in them.
template <>
struct engine::ScriptType<varn::HumanTable> {
    static void push(lua_State* L, const varn::HumanTable& table)
    {
        // Leaves the table on top of the stack. The nil then goes above it, which is why the table
        // is at -2 in the call that sets the field.
        varn::pushMessageTable(L, table.human);
        lua_pushnil(L);
        // Assigning nil removes the key in Lua. The call also pops the nil, so the table is the
        // one value left for the script.
        lua_setfield(L, -2, "prop");
    }
};

namespace varn {

namespace {

// The check is a template argument, so each pair of row type and method makes a plain function
// that can be bound like any other. The method must take the very row type that is looked up.
template <class Row, bool (PlayerModel::*IsEnough)(const Row*) const>
bool canPay(PlayerModel& player, int32_t sn)
{
    const Row* row = rowOf<Row>(sn);
    // The row is tested first, so the player's check is never called with null.
    return row && (player.*IsEnough)(row);
}

} // namespace

// Lambdas stand where a script may leave out arguments or where the result needs another shape. A
// missing key of getGameTips becomes -1.
static const auto binding =
    engine::ScriptClass<PlayerModel>("varnmodel", "varn.PlayerModel")
        .fn<&PlayerModel::Instance>("Instance")
        .fn<&PlayerModel::reset>("reset")
        .fn<[](PlayerModel& self) { return HumanTable{self.getHuman()}; }>("getHuman")
        .fn<&PlayerModel::isHumanDataReady>("isHumanDataReady")
        .fn<&OfBytes<&PlayerModel::saveRoleList>::call>("saveRoleList")
        .fn<&OfBytes<&PlayerModel::saveBuyHeadImg>::call>("saveBuyHeadImg")
        .fn<&PlayerModel::isBuyHeadImg>("isBuyHeadImg")
        .fn<&PlayerModel::getCountryFlag>("getCountryFlag")
        // What the player can pay
        .fn<&PlayerModel::getResByType>("getResByType")
        .fn<&PlayerModel::isCurrencyEnough>("isCurrencyEnough")
        .fn<&canPay<ConfBuilding, &PlayerModel::isBuildingResourceEnough>>("isBuildingResourceEnough")
        .fn<&canPay<ConfTech, &PlayerModel::isTechResourceEnough>>("isTechResourceEnough")
        .fn<&canPay<ConfShopItem, &PlayerModel::isShopResourceEnough>>("isShopResourceEnough")
        .fn<&canPay<ConfSceneObject, &PlayerModel::isRemoveResourceEnough>>("isRemoveResourceEnough")
        .fn<[](PlayerModel& self, int32_t sn, int32_t count, std::optional<int32_t> replaced, std::optional<int32_t> replacedCount) {
            // An unknown unit gives false before the player is asked. The replaced unit may be
            // left out: it is then null and its count 0. A replaced sn without a row also becomes
            // null, but the count given with it is still passed on.
            const auto* unit = rowOf<ConfActor>(sn);
            return unit &&
                   self.isBuildActorResEnough(unit, count, replaced ? rowOf<ConfActor>(*replaced) : nullptr, replacedCount.value_or(0));
        }>("isBuildActorResEnough")
        .fn<&PlayerModel::isResEnoughForAllActor>("isResEnoughForAllActor")
        // Tips, and a module's counters as a table by key, or nil
        .fn<[](PlayerModel& self, int32_t module, std::optional<int32_t> key) { return self.getGameTips(module, key.value_or(-1)); }>(
            "getGameTips")
        .fn<&PlayerModel::getGameModuleTip>("getGameModuleTip")
        .fn<[](PlayerModel& self, int32_t module) {
            // No record gives nil, which a script can tell from a record with an empty table. The
            // counters are copied into the result, so a script that changes its table does not
            // change the player's.
            const PlayerModel::TipsMoudle* record = self.getGameDatas(module);
            return record ? std::optional(record->m_mapDatas) : std::nullopt;
        }>("getGameDatas")
        .fn<&PlayerModel::setGameDatas>("setGameDatas")
        // What screens keep here
        .fn<&PlayerModel::getEnterScene>("getEnterScene")
        .fn<&PlayerModel::setEnterScene>("setEnterScene")
        .fn<&PlayerModel::getPaymentLock>("getPaymentLock")
        .fn<&PlayerModel::setPaymentLock>("setPaymentLock")
        .fn<&PlayerModel::getContactUs>("getContactUs")
        .fn<&PlayerModel::setContactUs>("setContactUs")
        .fn<&PlayerModel::getMyArenaRank>("getMyArenaRank")
        .fn<&PlayerModel::setMyArenaRank>("setMyArenaRank");

} // namespace varn
