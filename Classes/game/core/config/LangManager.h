// Every visible text by its key, as the scripts deliver them. A missing text shows its key.
#pragma once

#include "engine/base/Format.h"
#include "game/core/base/Singleton.h"

#include <string>
#include <unordered_map>

namespace varn {

class LangManager : public Singleton<LangManager> {
public:
    using Texts = std::unordered_map<std::string, std::string>;

    void init();
    void initCSBLang();

    std::string getStr(const std::string& key) const
    {
        const std::string* text = textOf(key);
        return text ? *text : key;
    }
    // The text as a format; a key without a text comes back as it is.
    template <class... Args>
    std::string getFormatStr(const std::string& key, const Args&... args) const
    {
        const std::string* text = textOf(key);
        return text ? engine::format(*text, args...) : key;
    }
    // Names for the battle's decision trees.
    std::string getDebugStr(const std::string& key) const;
    // Text keys by the paths of a layout's nodes, or null.
    const Texts* getCSBLang(const std::string& layout) const;

private:
    const std::string* textOf(const std::string& key) const;
    Texts m_texts;
    Texts m_debugTexts;
    std::unordered_map<std::string, Texts> m_layoutTexts;
};

} // namespace varn
