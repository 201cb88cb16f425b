#include "game/model/CommonModel.h"

namespace varn {

void CommonModel::updateServerTime(int64_t) {}
void CommonModel::getServerTimeFullStr(const char*, std::string&) {}
void CommonModel::showDefendArmyModule() {}

} // namespace varn
