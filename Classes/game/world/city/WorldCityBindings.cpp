// The views of places as the scripts see them. They name a record by its id and a row by its key, and get both as tables.
#include "game/config/ConfFortress.h"
#include "game/model/ScriptRecords.h"
#include "game/model/WorldModel.h"
#include "game/world/city/WorldCityUiDelegate.h"

#include <world.pb.h>

namespace varn {

namespace {

using City = WorldCityUi;
using Delegate = WorldCityUiDelegate;
using Unused = std::optional<bool>;
using engine::Node;

// The scripts name a record by its number, cut to 32 bits here, and the model is asked at the
// moment of the call. The pointer goes on to the view, which copies the record where there is one.
const msg::DFortress* recordOf(int64_t id) { return WorldModel::Instance()->getFortressById(static_cast<int32_t>(id)); }
const msg::SCBaseFortress* ownBase() { return WorldModel::Instance()->getMyFortress(); }

// The table is built anew at each call, so a type or icon that setData has since written into the
// row shows up only in the next one. A view without a row, such as the own base after setNodeSelf,
// gives an empty value.
engine::ScriptValue rowTable(const City& self)
{
    const ConfFortress* row = self.getConfData();
    if (!row) return {};
    return engine::ScriptDict{{"sn", row->sn},     {"cloud", row->cloud},     {"type", row->type},
                              {"npc", row->npc},   {"level", row->level},     {"resourceType", row->resourceType},
                              {"icon", row->icon}, {"dropId", row->dropId},   {"layoutId", row->layoutId},
                              {"name", row->name}, {"isWater", row->isWater}, {"dropBlueprintId", row->dropBlueprintId}};
}

// Where a native method takes a record or a row, a lambda takes the id and the key instead and
// looks both up. The two icon functions are static but accept a string in front, which is dropped:
// only the second one is used.
const auto cityBinding =
    engine::ScriptClass<City>("varnworld", "varn.WorldCityUi")
        .constructor()
        .fn<&City::setNodeSelf>("setNodeSelf")
        .fn<[](City& self, Node* node, int32_t id, int32_t sn) { self.setNodeData(node, recordOf(id), fortressRow(sn)); }>("setNodeData")
        .fn<[](City& self, int64_t id, int32_t sn) { self.setData(recordOf(id), fortressRow(sn)); }>("setData")
        .fn<[](City& self) { self.setSelfData(ownBase()); }>("setSelfData")
        .fn<&City::show>("show")
        .fn<&City::hide>("hide")
        .fn<&City::listResponderSelected>("listResponderSelected")
        .fn<&City::onBtnShow>("onBtnShow")
        .fn<&City::doBtnShow>("doBtnShow")
        .fn<&City::onBtnTimeShow>("onBtnTimeShow")
        .fn<&City::showInvasionStatus>("showInvasionStatus")
        .fn<&City::clearPath>("clearPath")
        .fn<&City::setupPath>("setupPath")
        .fn<&City::getCenterWorldPos>("getCenterWorldPos")
        .fn<&City::canRematchPlayer>("canRematchPlayer")
        .fn<&City::getNode>("getNode")
        .fn<&City::getPosNode>("getPosNode")
        .fn<[](City& self) { return MessageTable{self.getFortressData()}; }>("getFortressData")
        .fn<[](City& self) { return MessageTable{self.getMyData()}; }>("getMyData")
        .fn<&rowTable>("getConfData")
        .fn<&City::getCityMenuType>("getCityMenuType")
        .fn<&City::setCityMenuType>("setCityMenuType")
        .fn<&City::getResMenuType>("getResMenuType")
        .fn<&City::getLeftFortressDataTimeGet>("getLeftFortressDataTimeGet")
        .fn<&City::getCollectLeftTimeGet>("getCollectLeftTimeGet")
        .fn<&City::isMySelf>("isMySelf")
        .fn<&City::isFortrssDataSet>("isFortrssDataSet")
        .fn<&City::getRedIconName, [](const std::string&, const std::string& icon) { return City::getRedIconName(icon); }>("getRedIconName")
        .fn<&City::getWaterIconName, [](const std::string&, const std::string& icon) { return City::getWaterIconName(icon); }>(
            "getWaterIconName");

// Each method here names City outright and so passes the delegate's override by. A plain
// self.show() would enter the override, which offers the call to the scripts again, and a script
// that reaches for the native behaviour from its own show would come back to itself. The trailing
// optional flag is accepted and dropped. What is not listed here comes from the City binding.
const auto delegateBinding =
    engine::ScriptClass<Delegate>("varnworld", "varn.WorldCityUiDelegate")
        .base<City>()
        .fn<&newDelegate<Delegate>>("new")
        .fn<&Delegate::setLuaHandler>("setLuaHandler")
        .fn<[](Delegate& self, Node* node, Unused) { self.City::setNodeSelf(node); }>("setNodeSelf")
        .fn<[](Delegate& self, Node* node, int32_t id, int32_t sn, Unused) {
            // Only this one call is fixed to City. Inside it setData is still virtual, so on a
            // delegated view the second half of the work goes to the script's setData, and the
            // layout is filled natively only if that calls back.
            self.City::setNodeData(node, recordOf(id), fortressRow(sn));
        }>("setNodeData")
        .fn<[](Delegate& self, int64_t id, int32_t sn, Unused) { self.City::setData(recordOf(id), fortressRow(sn)); }>("setData")
        .fn<[](Delegate& self, Unused) { self.City::setSelfData(ownBase()); }>("setSelfData")
        .fn<[](Delegate& self, Unused) { self.City::clearPath(); }>("clearPath")
        .fn<[](Delegate& self, Unused) { self.City::setupPath(); }>("setupPath")
        .fn<[](Delegate& self, Unused) { self.City::doBtnShow(); }>("doBtnShow")
        .fn<[](Delegate& self, Unused) { self.City::show(); }>("show")
        .fn<[](Delegate& self, Unused) { self.City::hide(); }>("hide")
        .fn<[](Delegate& self, Unused) { self.City::showInvasionStatus(); }>("showInvasionStatus");

} // namespace

} // namespace varn
