// The tutorial's stories, with each of their speakers, and its last panel.
#include "game/config/ModuleId.h"
#include "game/core/layer/LayerManager.h"
#include "game/guide/PlotModule.h"
#include "game/model/GuideModel.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

namespace gallery {

using namespace varn;

namespace {

// Plays a story of the tutorial in its dialog. The dialog is opened and put on the top layer, then
// gets the steps of its plot and starts.
std::function<void()> story(int32_t plot)
{
    return [plot] {
        ModuleManager& modules = *ModuleManager::Instance();
        auto& dialog = dynamic_cast<PlotModule&>(*modules.showModule(ModuleId::Plot));
        modules.addLogicModule(&dialog, ModuleId::Plot, LayerManager::TopLayer());
        // Prepares the plots before getPlotGuides asks for one of them.
        GuideModel::Instance()->initPlots();
        dialog.setData(GuideModel::Instance()->getPlotGuides(plot));
        dialog.doPlot();
    };
}

// Time for the text to appear before a picture is taken: about 180 steps of 1/60 s.
constexpr float kTypingSeconds = 3;

const Exhibits tutorial{{"story_adjutant", ModuleId::Plot, story(14000), kTypingSeconds},
                        {"story_general", ModuleId::Plot, story(21003), kTypingSeconds},
                        {"story_warlord", ModuleId::Plot, story(17000), kTypingSeconds}};

} // namespace

} // namespace gallery
