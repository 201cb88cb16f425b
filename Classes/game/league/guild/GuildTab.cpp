/*
 * Gives the league window's pages their common behaviour and makes the page classes known to the
 * scripts. A page joins the event bus in init, hands itself to the open window for a refresh in
 * show, and in remove stops the work its list does between refreshes. The bindings at the end let
 * scripts create a page by name and fill it through updateView.
 */
#include "game/league/guild/GuildTab.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/league/guild/GuildFormTabs.h"
#include "game/league/guild/GuildInfoTab.h"
#include "game/league/guild/GuildModule.h"
#include "game/league/guild/GuildMsgTab.h"
#include "game/league/guild/GuildPlayerSearchTab.h"
#include "game/league/guild/GuildPromptlyDirectedInfoTab.h"
#include "game/league/guild/GuildSearchTab.h"

namespace varn {

bool GuildTab::init()
{
    if (!PanelModule::init()) return false;
    joinBus();
    return true;
}

// Does nothing while no league window is shown, since the window does the refresh.
void GuildTab::show()
{
    if (GuildModule* window = GuildModule::shown()) window->refresh(*this);
}

// Takes the list's process out of the manager; the page stays alive for its next refresh.
void GuildTab::remove()
{
    if (IProcess* list = listProcess()) ProcessManager::remove(list);
}

engine::ScrollView* GuildTab::listPlace(const char* logName)
{
    auto* scroll = content().find<engine::ScrollView>("scroll");
    if (scroll) engine::log("[%s]m_pGrid added!", logName);
    return scroll;
}

namespace {

// updateView is virtual, so the script call reaches the page's own version.
template <class Tab>
auto bindTab(const char* name)
{
    return engine::ScriptClass<Tab>("varnmanual", name)
        .template base<BaseUIModule>()
        .template fnOrNothing<[] { return Tab::create(); }>("create")
        .template fn<[](Tab& self) { self.updateView(); }>("updateView");
}

// Initialising these constants performs the registration, so no other code has to call bindTab.
const auto creating = bindTab<GuildCreateTab>("varn.GuildCreateTab");
const auto editing = bindTab<GuildEditTab>("varn.GuildEditTab");
const auto own = bindTab<GuildInfoTab>("varn.GuildInfoTab");
const auto other = bindTab<GuildInfoTabOther>("varn.GuildInfoTabOther");
const auto leagues = bindTab<GuildSearchTab>("varn.GuildSearchTab");
const auto players = bindTab<GuildPlayerSearchTab>("varn.GuildPlayerSearchTab");
const auto messages = bindTab<GuildMsgTab>("varn.GuildMsgTab");
const auto table = bindTab<GuildPromptlyDirectedInfoTab>("varn.GuildPromptlyDirectedInfoTab");

} // namespace

} // namespace varn
