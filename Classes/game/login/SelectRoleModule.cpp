/*
 * Lists the account's roles and logs the chosen one in. Items and panel talk through RolePicked: a
 * tapped item marks itself and sends its id, the panel stores that id, and the other items drop
 * their mark. The button sends the stored id to the server and sets the login screen waiting
 * again.
 */
#include "game/login/SelectRoleModule.h"

#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginSequence.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <account.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr engine::Size kCell{510, 63};

} // namespace

// ---- One role

bool SelectRoleItem::init()
{
    if (!loadLayout("csd/login/role_select_item.csb")) return false;
    root().tap("node_content.btn_1", &SelectRoleItem::onBtn);
    root().visible("node_content.img_selected", false);
    ResponderManager::add(this);
    return true;
}

void SelectRoleItem::setData(const SeletRoleData& role)
{
    m_data = role;
    root().plain("node_content.txt_level", StringUtil::Format("%d", role.level));
    root().plain("node_content.txt_name", role.name);
    // Items are recycled, so one that now shows another role must take its mark from the panel and
    // not keep the old one.
    const auto* panel = ModuleManager::Instance()->get<SelectRoleModule>(ModuleId::SelectRole);
    root().visible("node_content.img_selected", panel && panel->pickedRole() == role.id);
}

void SelectRoleItem::onBtn()
{
    root().visible("node_content.img_selected", true);
    ResponderManager::dispatch(Event::RolePicked, m_data.id);
}

void SelectRoleItem::listResponder() { m_ids = {Event::RolePicked}; }

void SelectRoleItem::handleResponder(int, const EventArgs& args)
{
    // Only clears, since the picked item has already marked itself in onBtn.
    if (args.get(Event::RolePicked) != m_data.id) root().visible("node_content.img_selected", false);
}

// ---- The panel

MODULE(SelectRoleModule, ModuleId::SelectRole)

PANEL(SelectRoleModule, "csd/login/role_select_view.csb")
{
    bg.text("node_content.txt_title", "select_role_list");
    bg.click("node_content.btn_close", &SelectRoleModule::close);
    bg.visible("node_content.btn_close", false);
    content.click("btn_1", &SelectRoleModule::onBtnLogin);
    listen(Event::RolePicked, &SelectRoleModule::onRolePicked);

    if (auto* scroll = content.find<engine::ScrollView>("scroll")) m_grid = makeRecycleGrid<SelectRoleItem::Grid>(scroll, kCell);
    onShown(&SelectRoleModule::updateView);
}

void SelectRoleModule::updateView()
{
    if (!m_grid) return;
    std::vector<SeletRoleData> roles;
    for (const auto& role : PlayerModel::Instance()->getRoles()) roles.push_back({role->level(), role->name(), role->id()});
    // Stable, so roles of equal level keep the model's order: levels 5, 9, 5 become 9, then the
    // first 5, then the second.
    std::stable_sort(roles.begin(), roles.end(), [](const auto& a, const auto& b) { return a.level > b.level; });
    m_grid->setDatas(roles);
    // Goes the way of a real tap, so the event also sets m_roleId. Without roles nothing is
    // picked.
    if (!m_grid->m_vItems.empty()) m_grid->item(0)->onBtn();
}

void SelectRoleModule::onBtnLogin()
{
    LoginCSHelper::CSCharacterLogin(m_roleId);
    // The scene module need not be a login screen; the cast then gives null and nobody is set
    // waiting.
    if (auto* login = dynamic_cast<LoginSequence*>(ModuleManager::Instance()->getSceneModule())) login->await();
    remove();
}

} // namespace varn
