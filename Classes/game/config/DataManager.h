// Owns the client's data: makes the models, loads every configuration table, and reloads single rows.
#pragma once

#include "game/core/base/Singleton.h"

namespace varn {

class DataManager : public Singleton<DataManager> {
public:
    void init();
};

} // namespace varn
