/*
 * Keeps one account's list in memory and writes it as JSON text to the settings store. update and
 * remove first call init(false), which swaps in the current player's list if another is loaded,
 * then alter the map and save it whole. getBlackItem, isInBlackList and getAll do not load
 * anything, so init must have run for the player before them. The bindings at the end offer both
 * classes to scripts.
 */
#include "game/model/BlackListModel.h"

#include "engine/base/Log.h"
#include "engine/files/Settings.h"
#include "engine/script/Binder.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/JsonField.h"
#include "game/model/PlayerModel.h"

#include <rapidjson/prettywriter.h>
#include <rapidjson/stringbuffer.h>
#include <shared.pb.h>

namespace varn {

// Player 42 has the key "black_list_42". Another format would no longer find the lists already
// stored.
static std::string storeKey(int64_t player) { return engine::format("black_list_%lld", player); }

BlackItem::BlackItem(int64_t id, std::string name, std::string guildName, int32_t headId, int32_t level, int32_t vipLevel)
    : m_id(id), m_name(std::move(name)), m_guildName(std::move(guildName)), m_headId(headId), m_level(level), m_vipLevel(vipLevel)
{}

bool BlackItem::equal(const BlackItem& other) const
{
    return equal(other.m_id, other.m_name, other.m_guildName, other.m_headId, other.m_level, other.m_vipLevel);
}

bool BlackItem::equal(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level,
                      int32_t vipLevel) const
{
    return m_id == id && m_name == name && m_guildName == guildName && m_headId == headId && m_level == level && m_vipLevel == vipLevel;
}

void BlackListModel::init(bool force)
{
    const int64_t player = PlayerModel::Instance()->getHuman().id();
    // This runs before each change, so it does nothing while the player stays the same.
    if (player == m_playerId && !force) return;
    clean();
    // The order matters: clean sets the id to 0, and load builds its key from the id.
    m_playerId = player;
    load();
}

void BlackListModel::load()
{
    // A player with nothing stored gets "[]", which is an empty list and no parse error.
    const rapidjson::Document json = parseJson(engine::settings::getText(storeKey(m_playerId), "[]"));
    if (json.HasParseError()) engine::log("[BlackListModel::init] ERROR!!!! CODE = %d", json.GetParseError());
    if (!json.IsArray()) return;
    for (const rapidjson::Value& entry : json.GetArray()) {
        if (!entry.IsObject()) continue;
        // Declared inside the loop, so that a field an entry lacks cannot take its value from the
        // entry before.
        int64_t id = 0;
        std::string name, guildName;
        int32_t headId = 0, level = 0, vipLevel = 0;
        readField(entry, "id", id);
        readField(entry, "name", name);
        readField(entry, "guildName", guildName);
        readField(entry, "headId", headId);
        readField(entry, "level", level);
        readField(entry, "vipLevel", vipLevel);
        // If an id occurs twice in the text, the later entry wins.
        m_items[id] = std::make_shared<BlackItem>(id, name, guildName, headId, level, vipLevel);
    }
}

void BlackListModel::save()
{
    // For a direct call: the key and the items must belong to the same player. After update or
    // remove the list is already loaded.
    init(false);
    rapidjson::StringBuffer buffer;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
    // The length is passed along, so a name with a zero byte inside is not cut short.
    const auto text = [&](const char* key, const std::string& value) {
        writer.Key(key);
        writer.String(value.c_str(), static_cast<rapidjson::SizeType>(value.size()));
    };
    const auto number = [&](const char* key, int64_t value) {
        writer.Key(key);
        writer.Int64(value);
    };
    writer.StartArray();
    for (const auto& [id, item] : m_items) {
        writer.StartObject();
        number("id", item->getId());
        text("name", item->getName());
        text("guildName", item->getGuildName());
        number("headId", item->getHeadId());
        number("level", item->getLevel());
        number("vipLevel", item->getvipLevel());
        writer.EndObject();
    }
    writer.EndArray();
    engine::settings::setText(storeKey(m_playerId), buffer.GetString());
    engine::settings::flush();
}

void BlackListModel::add(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level, int32_t vipLevel)
{
    update(id, name, guildName, headId, level, vipLevel);
}

void BlackListModel::update(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level,
                            int32_t vipLevel)
{
    update(id, BlackItem(id, name, guildName, headId, level, vipLevel));
}

void BlackListModel::update(int64_t id, const BlackItem& item)
{
    const BlackItem changed = item; // it may be one of the list that loading replaces
    init(false);
    // For an unknown id this creates a null pointer, which tells a new player from a known one.
    // One of the two branches below must fill it before save, which dereferences every item.
    std::shared_ptr<BlackItem>& held = m_items[id];
    if (held && held->equal(changed)) return;
    // Overwritten in place, so a pointer from getBlackItem stays valid and shows the new values.
    if (held) *held = changed;
    else held = std::make_shared<BlackItem>(changed);
    save();
}

void BlackListModel::remove(int64_t id)
{
    init(false);
    // Erasing an unknown id changes nothing, but the store is written all the same.
    m_items.erase(id);
    save();
}

BlackItem* BlackListModel::getBlackItem(int64_t id) const
{
    // The list stays the owner. The pointer must not be kept past remove, clean or a new load.
    const auto it = m_items.find(id);
    return it == m_items.end() ? nullptr : it->second.get();
}

bool BlackListModel::isMaxBlacklist() const
{
    constexpr int32_t kCapacity = 339, kDefaultCapacity = 15;
    // With a limit of 15, 14 items give false and 15 give true. update does not ask this itself.
    return std::ssize(m_items) >= constantOf(kCapacity, kDefaultCapacity);
}

void BlackListModel::clean()
{
    m_items.clear();
    // Without an owner noted, the next init(false) loads the list again even for the same player.
    m_playerId = 0;
}

// "new" has three forms: empty, a copy, and one from single values. A copy of null gives an empty
// item.
static const auto itemBinding =
    engine::ScriptClass<BlackItem>("varnmodel", "varn.BlackItem")
        .fn<[] { return std::make_unique<BlackItem>(); },
            [](const BlackItem* other) { return other ? std::make_unique<BlackItem>(*other) : std::make_unique<BlackItem>(); },
            [](int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level, int32_t vipLevel) {
                return std::make_unique<BlackItem>(id, name, guildName, headId, level, vipLevel);
            }>("new")
        .fn<engine::overload<const BlackItem&>(&BlackItem::equal),
            engine::overload<int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t>(&BlackItem::equal)>("equal")
        .fn<&BlackItem::getId>("getId")
        .fn<&BlackItem::getName>("getName")
        .fn<&BlackItem::getGuildName>("getGuildName")
        .fn<&BlackItem::getHeadId>("getHeadId")
        .fn<&BlackItem::getLevel>("getLevel")
        .fn<&BlackItem::getvipLevel>("getvipLevel");

static const auto binding =
    engine::ScriptClass<BlackListModel>("varnmodel", "varn.BlackListModel")
        .constructor()
        .fn<&BlackListModel::Instance>("Instance")
        .fn<&BlackListModel::init>("init")
        .fn<engine::overload<int64_t, const BlackItem&>(&BlackListModel::add),
            engine::overload<int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t>(&BlackListModel::add)>("add")
        .fn<engine::overload<int64_t, const BlackItem&>(&BlackListModel::update),
            engine::overload<int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t>(&BlackListModel::update)>("update")
        .fn<&BlackListModel::remove>("remove")
        .fn<&BlackListModel::getBlackItem>("getBlackItem")
        .fn<&BlackListModel::isInBlackList>("isInBlackList")
        .fn<[](BlackListModel& self) {
            // Scripts get a map of their own, built at each call. Adding or erasing there does not
            // touch the list, but the items are the list's.
            std::map<int64_t, BlackItem*> items;
            for (const auto& [id, item] : self.getAll()) items[id] = item.get();
            return items;
        }>("getAll")
        .fn<&BlackListModel::clean>("clean");

} // namespace varn
