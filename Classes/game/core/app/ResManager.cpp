/*
 * Records which frame list holds each sprite frame, loads a list when the frame cache asks for one
 * of its frames, and gathers what to decode before the game starts. The constructor hooks
 * loadListOf into the cache; initConfig fills the enter list and, through initFrameCacheData, the
 * two maps that loadListOf and getUnusedPlist read. Until initConfig has run, those maps are empty
 * and the hook loads nothing.
 */
#include "game/core/app/ResManager.h"

#include "engine/files/Files.h"
#include "engine/render/FrameList.h"
#include "engine/render/Texture.h"
#include "engine/script/Binder.h"
#include "game/config/ConfDeviceSwitch.h"
#include "game/config/ConfPlistInfo.h"
#include "game/core/app/Managers.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/model/PlayerCacheModel.h"

#include <algorithm>

namespace varn {

MANAGER(ResManager)

ResManager::ResManager()
{
    // The finder looks up the instance on each call instead of capturing this, and does nothing
    // when there is none.
    engine::FrameCache::instance().setFinder([](const std::string& frame) {
        if (Instance()) Instance()->loadListOf(frame);
    });
}

std::string ResManager::getResPath(EResPath kind, const std::string& name) const
{
    switch (kind) {
    case EResPath::Script: return "script/" + name;
    case EResPath::Particle: return "particle/" + name;
    default: return name;
    }
}

namespace {

// Some devices are too weak to hold the images of the whole city from the start.
bool devicePreloads()
{
    const GameConfig* device = GameConfig::Instance();
    const auto* row = firstRow<ConfDeviceSwitch>([&](const ConfDeviceSwitch& r) {
        return StringUtil::Equal(r.platform, device->getDevice(), false) && StringUtil::Equal(r.model, device->getDeviceType(), false);
    });
    // A device without a row preloads; it takes a matching row to turn that off.
    return !row || row->preload;
}

} // namespace

void ResManager::initConfig()
{
    const bool preloads = devicePreloads();
    // Grows with what the player's city showed in earlier runs.
    PlayerCacheModel* player = PlayerCacheModel::Instance();
    Lists noted;
    for (const auto& [sn, row] : ConfPlistInfo::m_rows) {
        const std::string list = StringUtil::Replace(row.path, ".png", ".plist");
        // isCache and isLoad are independent: a list can be noted for loading on demand without
        // being preloaded.
        if (row.isCache) noted.emplace_back(list, row.type);
        if (!row.isLoad) continue;
        // Without preloading the table's rows are queued directly. Otherwise the frame lists go
        // into the player's set first, and the loop below queues that whole set, earlier runs
        // included.
        if (!preloads) m_enterGame.push_back({list, row.type});
        else if (row.type == SResItem::kFrameList) player->insert(list);
    }
    if (preloads)
        for (const std::string& list : player->getAll()) m_enterGame.push_back({list, SResItem::kFrameList});
    initFrameCacheData(noted);
}

void ResManager::initFrameCacheData(const Lists& lists)
{
    for (const auto& [list, type] : lists) {
        if (type != SResItem::kFrameList || !engine::files::exists(list)) continue;
        m_listFrames[list] = engine::readFrameNames(list);
        // try_emplace leaves an existing owner alone. If lists A and B both hold "x", "x" belongs
        // to A, yet m_listFrames names it under both, so getUnusedPlist checks it for each.
        for (const std::string& frame : m_listFrames[list]) m_frameOwners.try_emplace(frame, list);
    }
}

std::string ResManager::getPlistPath(const std::string& frameName) const
{
    const auto it = m_frameOwners.find(frameName);
    return it == m_frameOwners.end() ? std::string() : it->second;
}

void ResManager::loadListOf(const std::string& frameName) const
{
    const std::string list = getPlistPath(frameName);
    std::string sheet = list;
    // A frame without an owner gives an empty path with no ending to replace, so the call ends
    // here, as it does when the image is missing.
    if (!StringUtil::ReplaceRet(sheet, ".plist", ".png") || !engine::files::exists(sheet)) return;
    engine::FrameCache& frames = engine::FrameCache::instance();
    // Another list with the same frame has taken it along when it was unloaded.
    if (std::ranges::count(frames.namesOf(list), frameName) > 0) frames.removeList(list);
    frames.addList(list, sheet);
}

void ResManager::getUnusedPlist(std::vector<std::string>& out) const
{
    out.clear();
    // A count of 1 is the cache's own reference. A frame that the cache does not hold fails the
    // test too, which keeps its list out of the result.
    const auto unused = [](const std::string& name) {
        const engine::SpriteFrame* frame = engine::FrameCache::instance().held(name);
        return frame && frame->referenceCount() == 1;
    };
    for (const auto& [list, frames] : m_listFrames)
        if (std::all_of(frames.begin(), frames.end(), unused)) out.push_back(list);
}

const std::vector<SResItem>& ResManager::categoryList(int32_t category) const
{
    // Gives unknown categories something that outlives the call to refer to, without adding an
    // entry to the map.
    static const std::vector<SResItem> none;
    const auto it = m_categories.find(category);
    return it == m_categories.end() ? none : it->second;
}

void ResManager::OnTextureCreated(const std::string& path, engine::Texture* texture)
{
    if (!texture || !Instance()) return;
    const auto& fragments = Instance()->m_aliasFragments;
    // With no fragments at all none_of is true, and the texture keeps its filter.
    if (std::none_of(fragments.begin(), fragments.end(),
                     [&](const std::string& fragment) { return path.find(fragment) != std::string::npos; }))
        return;
    engine::TextureParameters parameters = texture->parameters();
    parameters.filter = engine::TextureParameters::Filter::Nearest;
    texture->setParameters(parameters);
}

// (manager, list): fills the script's list, or a new one, and answers it.
static int fillUnused(lua_State* L)
{
    std::vector<std::string> lists;
    if (const ResManager* self = ResManager::Instance()) self->getUnusedPlist(lists);
    // Either way the list ends up on top of the stack, where the code below and the return expect
    // it.
    lua_settop(L, lua_istable(L, 2) ? 2 : 0);
    if (lua_gettop(L) == 0) lua_newtable(L);
    // The old length is read before anything is written, so leftovers are cleared: a table of 5
    // that receives 2 names gets them at 1 and 2, and nil at 3 to 5.
    for (size_t i = 0, before = lua_objlen(L, -1); i < std::max(lists.size(), before); ++i) {
        if (i < lists.size()) lua_pushstring(L, lists[i].c_str());
        else lua_pushnil(L);
        lua_rawseti(L, -2, static_cast<int>(i + 1));
    }
    return 1;
}

static const auto binding =
    engine::ScriptClass<ResManager>("varnmamager", "varn.ResManager")
        .fn<&ResManager::Instance>("Instance")
        .raw("getUnusedPlist", &fillUnused);

} // namespace varn
