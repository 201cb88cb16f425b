#include "game/model/GuideModel.h"

namespace varn {

void GuideModel::reset() {}
const ConfGuide* GuideModel::getGuideConfig(int32_t) const { return nullptr; }
void GuideModel::addFinishId(int32_t) {}
void GuideModel::setIsType1GuideFinished(bool) {}
void GuideModel::loadData(const std::string&) {}
void GuideModel::saveData() const {}
void GuideModel::initDatas() {}
const ConfGuide* GuideModel::getType2Guide(int32_t) const { return nullptr; }
const ConfGuide* GuideModel::getType2GuideByValue(int32_t) const { return nullptr; }
void GuideModel::initPlots() {}
const std::vector<const ConfPlot*>*GuideModel::getPlotGuides(int32_t) const { return nullptr; }
std::vector<const ConfGuideTips*> GuideModel::getGuideTips(int32_t) const { return {}; }
bool GuideModel::checkGuideTips(const ConfGuideTips&) const { return {}; }

} // namespace varn
