#include "game/model/ServerListModel.h"

namespace varn {

bool ServerListModel::parseServerList(const std::string&) { return {}; }

} // namespace varn
