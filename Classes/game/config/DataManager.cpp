/*
 * Makes the models, loads the configuration tables and passes requests to reread a row on to the
 * right table. init() does the first two, in that order, and a second call does nothing.
 * initTemplates() also notes each table's reread function under its path, which is where
 * modifyConf() looks. A change of login empties models in place, so the objects stay the same ones
 * throughout.
 */
#include "game/config/DataManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/config/ConfTable.h"
#include "game/config/ConstantsModel.h"
#include "game/core/app/Managers.h"
#include "game/model/AchievementModel.h"
#include "game/model/AudioModel.h"
#include "game/model/BlackListModel.h"
#include "game/model/BufferModel.h"
#include "game/model/ChatModel.h"
#include "game/model/CommandModel.h"
#include "game/model/CommonModel.h"
#include "game/model/CurrencyModel.h"
#include "game/model/GuideModel.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ItemModel.h"
#include "game/model/MailModel.h"
#include "game/model/PlayerCacheModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/RankModel.h"
#include "game/model/RewardModel.h"
#include "game/model/ServerListModel.h"
#include "game/model/SettingModel.h"
#include "game/model/ShopModel.h"
#include "game/model/ShopmallModel.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"

namespace varn {

MANAGER(DataManager)

namespace {

struct ModelPlace {
    engine::ScriptObject* (*make)();
    bool last;
};
constexpr ModelPlace kModels[] = {
#define MODEL(Type) {[]() -> engine::ScriptObject* { return new Type(); }, false},
#define MODEL_LAST(Type) {[]() -> engine::ScriptObject* { return new Type(); }, true},
#include "game/model/models.def"
#undef MODEL
#undef MODEL_LAST
};

} // namespace

DataManager::~DataManager()
{
    // The models go first, in the order of models.def, while the tables are still loaded, so a
    // model's destructor can still look up rows.
    for (auto& model : m_models) model.reset();
    destroyTemplates();
}

void DataManager::init()
{
    if (!m_models.empty()) return;
    m_models.resize(std::size(kModels));
    // Two passes: the plain models are made first, then those marked last. Each keeps its slot
    // from models.def. With A, B (last) and C, the order of making is A, C, B, but the destructor
    // goes A, B, C.
    for (const bool last : {false, true})
        for (size_t i = 0; i < std::size(kModels); ++i)
            if (kModels[i].last == last) m_models[i].reset(kModels[i].make());
    // The tables follow the models, so a model's constructor cannot count on finding rows.
    initTemplates();
}

void DataManager::initTemplates()
{
    m_reload.clear();
    for (const TableEntry& entry : allTables()) {
        // A loaded table ignores this, so calling initTemplates() again only builds the reread
        // list anew.
        entry.init();
        m_reload.try_emplace(entry.table->path, entry.modify);
    }
    engine::log("configuration: %d tables", m_reload.size());
}

void DataManager::destroyTemplates()
{
    for (const TableEntry& entry : allTables()) entry.destroy();
}

void DataManager::reset()
{
    MainCityModel::Instance()->clear();
    MailModel::Instance()->reset();
    AchievementModel::Instance()->reset();
    WorldModel::Instance()->reset();
    ServerListModel::Instance()->setListReady(false);
    PlayerModel::Instance()->reset();
    GuildModel::Instance()->reset();
    GuildWarModel::Instance()->reset();
    ShopmallModel::Instance()->setBoughtVipGift(0);
    SkinModel::Instance()->clear();
    BlackListModel::Instance()->clean();
    GuideModel::Instance()->reset();
}

void DataManager::forgetPlayer()
{
    ChatModel::Instance()->forgetPlayer();
    MailModel::Instance()->forgetPlayer();
    ItemModel::Instance()->forgetPlayer();
    WorldBoxModel::Instance()->forgetPlayer();
    CommandModel::Instance()->forgetPlayer();
}

void DataManager::modifyConf(const std::string& name, int index)
{
    const auto reload = m_reload.find(name);
    // An unknown name is passed over. So is every name before initTemplates() has run, as the list
    // is still empty.
    if (reload != m_reload.end()) reload->second(index);
}

static const auto binding =
    engine::ScriptClass<DataManager>("varn", "varn.DataManager")
        .fn<&DataManager::Instance>("Instance")
        // A second one would take the game's place, without models or tables.
        .fn<&DataManager::Instance>("new")
        .fn<&DataManager::init>("init")
        .fn<&DataManager::initTemplates>("initTemplates")
        .fn<&DataManager::destroyTemplates>("destroyTemplates")
        .fn<&DataManager::reset>("reset")
        .fn<&DataManager::modifyConf>("modifyConf");

} // namespace varn
