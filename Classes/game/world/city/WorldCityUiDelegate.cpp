/*
 * Offers each call to the scripts and falls back on the native view when they do not draw the
 * place. Calls with small arguments try forward first, and its result decides. Those with a record
 * ask isDelegated beforehand, so that no record is turned into JSON in vain.
 */
#include "game/world/city/WorldCityUiDelegate.h"

#include "game/config/ConfFortress.h"
#include "game/core/base/PbJson.h"

#include <world.pb.h>

namespace varn {

namespace {

// The record, where there is one, goes as "data" in JSON.
engine::ScriptDict withRecord(const google::protobuf::Message* record, engine::ScriptDict arguments = {})
{
    // Without a record there is no "data" key at all, which tells the script so.
    if (!record) return arguments;
    std::string json;
    pbjson::pb2json(record, json);
    arguments["data"] = std::move(json);
    return arguments;
}

} // namespace

void WorldCityUiDelegate::setNodeSelf(engine::Node* node)
{
    if (!forward("setNodeSelf", {{"node", node}})) WorldCityUi::setNodeSelf(node);
}

void WorldCityUiDelegate::setNodeData(engine::Node* node, const msg::DFortress* record, ConfFortress* row)
{
    // A key of 0 stands for a missing row. Once the view is delegated the native code does not run
    // here, whatever forward returns.
    if (isDelegated()) forward("setNodeData", withRecord(record, {{"node", node}, {"sn", row ? row->sn : 0}}));
    else WorldCityUi::setNodeData(node, record, row);
}

void WorldCityUiDelegate::setData(const msg::DFortress* record, ConfFortress* row)
{
    if (isDelegated()) forward("setData", withRecord(record, {{"sn", row ? row->sn : 0}}));
    else WorldCityUi::setData(record, row);
}

void WorldCityUiDelegate::setSelfData(const msg::SCBaseFortress* base)
{
    if (isDelegated()) forward("setSelfData", withRecord(base));
    else WorldCityUi::setSelfData(base);
}

void WorldCityUiDelegate::show()
{
    if (!forward("show")) WorldCityUi::show();
}

void WorldCityUiDelegate::hide()
{
    if (!forward("hide")) WorldCityUi::hide();
}

void WorldCityUiDelegate::showInvasionStatus()
{
    if (!forward("showInvasionStatus")) WorldCityUi::showInvasionStatus();
}

void WorldCityUiDelegate::setupPath()
{
    if (!forward("setupPath")) WorldCityUi::setupPath();
}

void WorldCityUiDelegate::clearPath()
{
    if (!forward("clearPath")) WorldCityUi::clearPath();
}

void WorldCityUiDelegate::doBtnShow()
{
    if (!forward("doBtnShow")) WorldCityUi::doBtnShow();
}

} // namespace varn
