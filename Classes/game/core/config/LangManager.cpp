/*
 * Holds three tables that ScriptManager fills: visible texts, debug names and the texts of
 * layouts. init() loads them all, and initCSBLang() reads the layouts' alone again. Lookups leave
 * the tables unchanged and answer a missing entry with the key or with null.
 */
#include "game/core/config/LangManager.h"

#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/base/Missing.h"
#include "game/core/script/ScriptManager.h"

namespace varn {

MANAGER(LangManager)

void LangManager::init()
{
    ScriptManager::Instance()->readLangData(m_texts);
    ScriptManager::Instance()->readDebugLangData(m_debugTexts);
    initCSBLang();
}

void LangManager::initCSBLang() { ScriptManager::Instance()->readCSBLangData(m_layoutTexts); }

const std::string* LangManager::textOf(const std::string& key) const
{
    if (const auto it = m_texts.find(key); it != m_texts.end()) return &it->second;
    // Only misses in this table are reported; getDebugStr() falls back to the key silently.
    if (Missing::watcher) Missing::watcher->noText(key);
    return nullptr;
}

std::string LangManager::getDebugStr(const std::string& key) const
{
    const auto it = m_debugTexts.find(key);
    return it == m_debugTexts.end() ? key : it->second;
}

const LangManager::Texts* LangManager::getCSBLang(const std::string& layout) const
{
    const auto it = m_layoutTexts.find(layout);
    // The pointer leads into m_layoutTexts, so do not keep it across initCSBLang().
    return it == m_layoutTexts.end() ? nullptr : &it->second;
}

static const auto langBinding =
    engine::ScriptClass<LangManager>("varnmamager", "varn.LangManager")
        .fn<&LangManager::Instance>("Instance")
        .fn<&LangManager::init>("init")
        .fn<&LangManager::initCSBLang>("initCSBLang")
        .fn<&LangManager::getStr>("getStr")
        .fn<&LangManager::getDebugStr>("getDebugStr");

} // namespace varn
