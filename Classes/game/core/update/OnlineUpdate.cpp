/*
 * Looks for a newer package, has the updater load it and shows each step in the label. init() has
 * to come before begin(), as it creates the updater and settles the current version. The updater
 * reports back through the delegate methods, and end() hands over to the game.
 */
#include "game/core/update/OnlineUpdate.h"

#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "engine/text/Label.h"
#include "game/core/app/Game.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/platform/LocalStorage.h"

namespace varn {

using Error = engine::PackageUpdater::Error;

bool OnlineUpdate::init()
{
    if (!Layer::init()) return false;
    m_label = engine::Label::create("Checking for updates!", "font/default.ttf", 32.0f);
    m_label->setDimensions({640, 50});
    m_label->setPosition(320, 50);
    addChild(m_label);

    matchStoredVersions();
    m_updater = std::make_unique<engine::PackageUpdater>("", GameConfig::Instance()->getVersionFileUrl());
    m_updater->setDelegate(this);
    m_updater->setConnectionTimeout(5);
    return true;
}

// What was downloaded for another client goes.
void OnlineUpdate::matchStoredVersions()
{
    LocalStorage& saved = *LocalStorage::Instance();
    // Read before the next line overwrites it.
    const int before = saved.resMainVersion;
    saved.storeResMainVersion(kMainVersion);
    // A stored 0 names no earlier client, so there is no folder to remove.
    if (before != 0 && before != kMainVersion)
        engine::files::removeAll(engine::files::writablePath() + engine::format("res_update_%d/", before));
    // Raises a version below that of this client, so begin() starts from kMainVersion or higher.
    if (saved.resVersion < kMainVersion) saved.storeResVersion(kMainVersion);
    m_currentVersion = saved.resVersion;
}

void OnlineUpdate::begin()
{
    m_newVersion = StringUtil::ParseInt(m_updater->checkUpdate());
    if (m_newVersion <= m_currentVersion) return end();
    // There are packages from each version to the next, and from the main version to every one.
    const int base = m_newVersion == m_currentVersion + 1 ? m_currentVersion : kMainVersion;
    // With version 100001 here, 100002 is loaded on base 100001, but 100005 on base 99999. The new
    // version goes into the address first, then the base.
    m_updater->setPackageUrl(StringUtil::Format(GameConfig::Instance()->getResDownloadUrl(), m_newVersion, base));
    m_updater->update();
}

void OnlineUpdate::end() { Game::Instance()->endOnlineUpdate(); }

void OnlineUpdate::onError(Error error)
{
    switch (error) {
    case Error::CreateFile: say("Error: Create temporary zip file failed!"); return end();
    case Error::Network:
        // The layer stays: another begin() may succeed.
        return say("Error: Connect resource server timeout!");
    case Error::Uncompress: say("Error: Uncompress zip file failed!"); return end();
    case Error::NoNewVersion: return;
    }
}

void OnlineUpdate::say(const std::string& text)
{
    // The label is held weakly; without it the text is dropped.
    if (m_label) m_label->setText(text);
}

void OnlineUpdate::onProgress(int percent) { say(engine::format("Updating %d%%", percent)); }

void OnlineUpdate::onSuccess()
{
    say("Update Success!");
    // Stored on success alone, so after a failure the next start still compares with the old
    // version.
    LocalStorage::Instance()->storeResVersion(m_newVersion);
    end();
}

static const auto onlineUpdateBinding =
    engine::ScriptClass<OnlineUpdate>("varnupdate", "varn.OnlineUpdate")
        .base<engine::Layer>()
        .fn<[] { return OnlineUpdate::create(); }>("create")
        .fn<&OnlineUpdate::begin>("begin")
        .fn<&OnlineUpdate::onProgress>("onProgress")
        .fn<&OnlineUpdate::onError>("onError")
        .fn<&OnlineUpdate::onSuccess>("onSuccess");

} // namespace varn
