/*
 * Gathers the plist names listed for the player's skins, buildings and units, and carries them
 * from one run to the next as a JSON array in the settings. Each insert comes down to a category
 * and a key, whose row is looked up once and then remembered. What is inserted stays in memory
 * until save is called.
 */
#include "game/model/PlayerCacheModel.h"

#include "engine/base/Json.h"
#include "engine/files/Settings.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfUnitPlist.h"

#include <army.pb.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace varn {

namespace {

// Spelled so in every store.
constexpr const char* kKey = "player_chace";

} // namespace

void PlayerCacheModel::init()
{
    m_names.clear();
    // With nothing stored, the default text parses to an object. The array test below then returns
    // with no names.
    rapidjson::Document document = engine::parseJson(engine::settings::getText(kKey, R"({"player_chace":"[]"})"));
    if (document.HasParseError() || !document.IsArray()) return;
    for (const auto& name : document.GetArray())
        if (name.IsString()) m_names.emplace(name.GetString(), name.GetStringLength());
}

void PlayerCacheModel::save() const
{
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writer.StartArray();
    for (const std::string& name : m_names) writer.String(name.c_str(), static_cast<rapidjson::SizeType>(name.size()));
    writer.EndArray();
    engine::settings::setText(kKey, buffer.GetString());
    engine::settings::flush();
}

int32_t PlayerCacheModel::getConfUnitPlistSn(int32_t category, int32_t key) const
{
    const auto* row = firstRow<ConfUnitPlist>([&](const ConfUnitPlist& r) { return r.type == category && r.subType == key; });
    return row ? row->sn : 0;
}

void PlayerCacheModel::insert(int32_t category, int32_t key)
{
    // A pair without a row is remembered too, with an empty list, so it is not searched for again.
    const auto [known, fresh] = m_known.try_emplace({category, key});
    if (fresh)
        if (const auto* row = rowOf<ConfUnitPlist>(getConfUnitPlistSn(category, key)))
            for (const std::string* name :
                 {&row->plist0, &row->plist1, &row->plist2, &row->plist3, &row->plist4, &row->plist5, &row->plist6, &row->plist7})
                if (!name->empty()) known->second.push_back(*name);
    // Runs for known pairs as well: init clears the names but not what is known, and this puts
    // them back.
    m_names.insert(known->second.begin(), known->second.end());
}

void PlayerCacheModel::insert(const RecordList<msg::DActorSkinInfo>& skins)
{
    for (const msg::DActorSkinInfo& skin : skins) insert(Skin, skin.skinid());
}

void PlayerCacheModel::insert(const std::map<int64_t, engine::RefPtr<BuildingData>>& buildings)
{
    for (const auto& [id, building] : buildings) {
        // Decorations share one type, so their row id tells them apart; other buildings go by
        // type.
        if (building->type == BuildingType::Decoration) insert(Decoration, building->confid);
        else insert(Building, building->type);
    }
}

void PlayerCacheModel::insertTroop(const std::vector<BaseTroopData*>& troops)
{
    for (const BaseTroopData* troop : troops)
        if (dynamic_cast<const TroopData*>(troop))
            if (const auto* actor = rowOf<ConfActor>(troop->actorId)) insert(Unit, actor->category);
}

} // namespace varn
