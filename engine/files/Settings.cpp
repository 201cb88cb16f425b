#include "engine/files/Settings.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <rapidjson/document.h>
#include <rapidjson/prettywriter.h>

#include <cmath>
#include <map>
#include <variant>

namespace engine::settings {

namespace {

using Value = std::variant<bool, double, std::string>;

struct Store {
    bool loaded = false;
    std::map<std::string, Value> values;
};

std::string path() { return files::writablePath() + "settings.json"; }

Store* store()
{
    static auto* instance = new Store();
    return instance;
}

std::map<std::string, Value>& values()
{
    Store* const store = settings::store();
    if (store->loaded) return store->values;
    store->loaded = true;
    store->values.clear();
    const std::string text = files::read(path());
    if (text.empty()) return store->values;
    rapidjson::Document document;
    document.Parse(text.c_str(), text.size());
    if (document.HasParseError() || !document.IsObject()) {
        log("settings file %s is broken and starts anew", path());
        return store->values;
    }
    for (const auto& member : document.GetObject()) {
        const std::string key(member.name.GetString(), member.name.GetStringLength());
        if (member.value.IsBool()) store->values[key] = member.value.GetBool();
        else if (member.value.IsNumber()) store->values[key] = member.value.GetDouble();
        else if (member.value.IsString()) store->values[key] = std::string(member.value.GetString(), member.value.GetStringLength());
    }
    return store->values;
}

template <class T>
const T* find(const std::string& key)
{
    const auto it = values().find(key);
    return it == values().end() ? nullptr : std::get_if<T>(&it->second);
}

} // namespace

bool getBool(const std::string& key, bool otherwise) { const bool* v = find<bool>(key); return v ? *v : otherwise; }

int getInt(const std::string& key, int otherwise)
{
    const double* v = find<double>(key);
    return v && std::fabs(*v) <= 2147483647.0 ? static_cast<int>(*v) : otherwise;
}

float getFloat(const std::string& key, float otherwise) { const double* v = find<double>(key); return v ? static_cast<float>(*v) : otherwise; }
std::string getText(const std::string& key, const std::string& otherwise) { const auto* v = find<std::string>(key); return v ? *v : otherwise; }
void setBool(const std::string& key, bool value) { values()[key] = value; }
void setInt(const std::string& key, int value) { values()[key] = double(value); }
void setFloat(const std::string& key, float value) { values()[key] = double(value); }
void setText(const std::string& key, const std::string& value) { values()[key] = value; }
bool has(const std::string& key) { return values().contains(key); }
void remove(const std::string& key) { values().erase(key); }

void reload() { store()->loaded = false; }

void flush()
{
    rapidjson::StringBuffer buffer;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
    writer.StartObject();
    for (const auto& [key, value] : values()) {
        writer.Key(key.c_str(), static_cast<rapidjson::SizeType>(key.size()));
        if (const bool* b = std::get_if<bool>(&value)) writer.Bool(*b);
        else if (const double* d = std::get_if<double>(&value)) writer.Double(std::isfinite(*d) ? *d : 0);
        else writer.String(std::get<std::string>(value).c_str(), static_cast<rapidjson::SizeType>(std::get<std::string>(value).size()));
    }
    writer.EndObject();
    if (!files::write(path(), {buffer.GetString(), buffer.GetSize()})) log("settings file %s cannot be written", path());
}

} // namespace engine::settings
