// The two dialogs that no native screen asks with: the scripts show them by their numbers and fill them.
#include "engine/script/Binder.h"
#include "game/ui/dialogs/TipsPanelTradeResModule.h"

template <>
struct engine::ScriptType<varn::ResPair>
    : ScriptRecord<varn::ResPair, ScriptField<"type", &varn::ResPair::type>, ScriptField<"amount", &varn::ResPair::amount>> {};

namespace varn {

namespace {

template <class Dialog>
engine::ScriptClass<Dialog> dialog(const char* name)
{
    using Callback = DialogModule::Callback;
    return engine::ScriptClass<Dialog>("varnui", name)
        .template base<BaseUIModule>()
        .template fn<[](Dialog& self, Callback yes, std::optional<Callback> no) {
            self.setCallbacks(std::move(yes), no.value_or(nullptr));
        }>("setCallbacks");
}

const auto twoPrices =
    dialog<TipsPanelTradeModule2>("varn.TipsPanelTradeModule2").fn<&TipsPanelTradeModule2::setContentText>("setContentText");
const auto resourceAsk = dialog<TipsPanelResAskModule>("varn.TipsPanelResAskModule").fn<&TipsPanelResAskModule::setResData>("setResData");

} // namespace

} // namespace varn
