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

    std::string getStr(const std::string& key) const { return find(m_texts, key); }
    // The text as a format; a key without a text comes back as it is.
    template <class... Args>
    std::string getFormatStr(const std::string& key, const Args&... args) const
    {
        const auto it = m_texts.find(key);
        return it == m_texts.end() ? key : engine::format(it->second, args...);
    }
    // Names for the battle's decision trees.
    std::string getDebugStr(const std::string& key) const { return find(m_debugTexts, key); }
    // Text keys by the paths of a layout's nodes, or null.
    const Texts* getCSBLang(const std::string& layout) const;

private:
    static const std::string& find(const Texts& texts, const std::string& key);
    Texts m_texts;
    Texts m_debugTexts;
    std::unordered_map<std::string, Texts> m_layoutTexts;
};

} // namespace varn
