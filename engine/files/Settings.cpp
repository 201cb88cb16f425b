/*
 * Holds the settings in memory, reads them from "settings.json" in the writable folder when first
 * needed, and writes them back only in flush. Getters and setters all go through values(), which
 * reads again when the writable folder has changed, and for getters also as long as no read has
 * succeeded. A setter alone changes nothing on disk, and reload drops such changes. The store has
 * no lock, so calls must not overlap.
 */
#include "engine/files/Settings.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/files/CredentialStore.h"
#include "engine/files/Files.h"

#include <rapidjson/prettywriter.h>

#include <unistd.h>

#include <cmath>
#include <map>
#include <optional>
#include <variant>

namespace engine::settings {

namespace {

using Value = std::variant<bool, int, float, std::string>;
using Values = std::map<std::string, Value>;

struct Store {
    std::string path; // "" = not looked for yet
    // True once the file was read or found to be missing or broken. Until then flush doesn't
    // write, as it would replace settings that nobody has seen.
    bool isRead = false;
    Values values;
};

Store& store()
{
    static auto* instance = new Store();
    return *instance;
}

// Nothing while a file that is there can't be read. One that this user may not read at all counts as broken.
std::optional<Values> readValues(const std::string& path)
{
    Values values;
    const std::string text = files::read(path);
    // Fewer bytes than the file has, though it may be read, means a passing failure. A missing
    // file has size -1 and so goes on to give no values.
    if (std::ssize(text) < files::size(path) && ::access(path.c_str(), R_OK) == 0) return std::nullopt;
    if (text.empty()) return values;
    rapidjson::Document document = parseJson(text);
    if (document.HasParseError() || !document.IsObject()) {
        log("settings file %s is broken and starts anew", path);
        return values;
    }
    for (const auto& member : document.GetObject()) {
        const std::string key(member.name.GetString(), member.name.GetStringLength());
        // The order decides the kind: 3 is an int, 3.5 a float, and 3000000000, too large for an
        // int, also a float. Null, arrays and objects are left out.
        if (member.value.IsBool()) values[key] = member.value.GetBool();
        else if (member.value.IsInt()) values[key] = member.value.GetInt();
        else if (member.value.IsNumber() && std::isfinite(member.value.GetFloat())) values[key] = member.value.GetFloat();
        else if (member.value.IsString()) values[key] = std::string(member.value.GetString(), member.value.GetStringLength());
    }
    return values;
}

// A file that can't be read is tried again whenever a value is asked for, and holds against what was set until then: that may be
// a first run's.
Values& values(bool isAsked = true)
{
    Store& s = store();
    const std::string path = files::writablePath() + "settings.json";
    // Setters pass false and so don't repeat a failed read; only a changed path makes them read.
    if (s.path != path || (isAsked && !s.isRead)) {
        const std::optional<Values> saved = readValues(path);
        // A successful read replaces all that was set before it. After a failed one the values in
        // memory stay, and isRead remains false for the next try.
        s = {path, saved.has_value(), saved.value_or(s.values)};
    }
    return s.values;
}

template <class T>
T get(const std::string& key, const T& otherwise)
{
    const Values& all = values();
    const auto it = all.find(key);
    // The kind must match exactly: a stored int 1 asked for as a float gives the default.
    const T* value = it == all.end() ? nullptr : std::get_if<T>(&it->second);
    return value ? *value : otherwise;
}

} // namespace

bool getBool(const std::string& key, bool otherwise) { return get(key, otherwise); }
int getInt(const std::string& key, int otherwise) { return get(key, otherwise); }
float getFloat(const std::string& key, float otherwise) { return get(key, otherwise); }
std::string getText(const std::string& key, const std::string& otherwise) { return get(key, otherwise); }
void setBool(const std::string& key, bool value) { values(false)[key] = value; }
void setInt(const std::string& key, int value) { values(false)[key] = value; }
// JSON has no form for infinity or NaN, so they are stored as 0.
void setFloat(const std::string& key, float value) { values(false)[key] = std::isfinite(value) ? value : 0; }
void setText(const std::string& key, const std::string& value) { values(false)[key] = value; }
bool has(const std::string& key) { return values().contains(key); }
void remove(const std::string& key) { values(false).erase(key); }
// The empty path differs from the real one, so the next access reads the file.
void reload() { store() = Store(); }

// Also the moment at which a login that could not be saved is tried again.
void flush()
{
    saveLoginAgain();
    rapidjson::StringBuffer buffer;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
    writer.StartObject();
    // Asking for the values here gives an unread file a last chance before the check below.
    for (const auto& [key, value] : values()) {
        writer.Key(key.c_str(), static_cast<rapidjson::SizeType>(key.size()));
        if (const bool* b = std::get_if<bool>(&value)) writer.Bool(*b);
        else if (const int* i = std::get_if<int>(&value)) writer.Int(*i);
        else if (const float* f = std::get_if<float>(&value)) writer.Double(double{*f});
        else writer.String(std::get<std::string>(value).c_str(), static_cast<rapidjson::SizeType>(std::get<std::string>(value).size()));
    }
    writer.EndObject();
    if (!store().isRead || !files::write(store().path, {buffer.GetString(), buffer.GetSize()}))
        log("settings file %s cannot be written", store().path);
}

} // namespace engine::settings
