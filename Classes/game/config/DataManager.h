// Owns the client's data: makes the models, loads every configuration table, and reads single rows again.
#pragma once

#include "game/core/base/Singleton.h"

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

class DataManager : public Singleton<DataManager> {
public:
    DataManager() = default;
    ~DataManager() override;

    void init();
    void initTemplates();
    void destroyTemplates();
    // Before another login. Ten models forget the player, most only in part; tables stay.
    void reset();
    // After the login of another player than before: what reset() keeps for the same one.
    void forgetPlayer();
    // One row again, by its table's name in the scripts and its position there.
    void modifyConf(const std::string& name, int index);

private:
    std::vector<std::unique_ptr<engine::ScriptObject>> m_models;
    std::unordered_map<std::string, std::function<void(int)>> m_reload;
};

} // namespace varn
