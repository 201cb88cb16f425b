// The user's settings, kept from start to start. An absent key, or one of another kind, gives the caller's
// default.
#pragma once

#include <cstdint>
#include <string>

namespace engine::settings {

bool getBool(const std::string& key, bool otherwise = false);
int getInt(const std::string& key, int otherwise = 0);
float getFloat(const std::string& key, float otherwise = 0);
std::string getText(const std::string& key, const std::string& otherwise = {});
void setBool(const std::string& key, bool value);
void setInt(const std::string& key, int value);
void setFloat(const std::string& key, float value);
void setText(const std::string& key, const std::string& value);
bool has(const std::string& key);
void remove(const std::string& key);
// Writes the file; a crash leaves the old one or the new one.
void flush();
// Reads the file again, forgetting what was not written.
void reload();

} // namespace engine::settings
