#include "game/login/CreateRoleModule.h"

#include "engine/base/Log.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginSequence.h"
#include "game/model/GuideModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/net/requests/NameCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <account.pb.h>
#include <profile.fwd.h>

namespace varn {

namespace {

constexpr int32_t kDefaultHead = 1001;
constexpr int32_t kLongestNameRow = 37;

bool isFinished(GuideModel::Step step) { return GuideModel::Instance()->isFinished(step); }

// Who has no name yet must take one.
bool mayClose() { return isFinished(GuideModel::SpecialStep) && !isFinished(GuideModel::UnnamedStep); }

// Without the row a name is as long as the server allows.
int longestName() { return constantOf(kLongestNameRow); }

} // namespace

MODULE(CreateRoleModule, ModuleId::CreateRole)

PANEL(CreateRoleModule, "csd/login/creatrole.csb")
{
    m_headId = PlayerModel::Instance()->getSelectedHeadImg();
    bg.text("node_content.node_title.lab_title", "playerheader_title");
    for (const char* path : {"node_content.btn_close", "node_content.node_title.btn_close", "panel_close_self"})
        bg.click(path, &CreateRoleModule::onClose);
    content.click("btn_back", &CreateRoleModule::onClose);
    content.click("btn_yes", &CreateRoleModule::onLoginBtn, MsgId::CSChangeNameAndPhoto);

    if (auto* scroll = content.find<engine::ScrollView>("scroll")) {
        m_grid = makeFlowGrid<PlayerHeaderItem::Grid>(scroll, 6, {20, 0});
        m_grid->m_fStartX = 50;
    }
    if (engine::EditBox* input = buildNameField(content, longestName())) {
        const engine::Node* field = content.node("input_bg_ip_0");
        input->setContentSize(
            field ? engine::Size(field->contentSize().width - 100, field->contentSize().height - 20) : engine::Size(359, 59));
        input->setPosition(field ? field->position() + engine::Vec2(20, 0) : engine::Vec2(564, 187));
        input->setAnchor(field ? field->anchor() : engine::Vec2(0.5f, 0.5f));
    }

    listen(Event::HeadImagePicked, &CreateRoleModule::onHeadPicked);
    listen(Event::RoleNameChanged, &CreateRoleModule::onNamed);
    listen(Event::SCQueryCharactersResult, &CreateRoleModule::onRoles);
    listen(Event::SCCharacterCreateResult, &CreateRoleModule::onRoleCreation);
    listen(Event::SCCharacterLoginResult, &CreateRoleModule::onRoleLogin);
    listen(Event::CityReceived, &CreateRoleModule::onCityReceived);
}

void CreateRoleModule::show()
{
    for (const char* path : {"node_content.node_title.btn_close", "node_content.node_title.img_btn_bg"})
        DisplayUtil::SetNodeVisible(m_pBgNode, path, mayClose());
    PanelModule::show();
    updateDataView();
}

void CreateRoleModule::updateDataView()
{
    std::vector<ConfHeadImg> free;
    for (const auto& [sn, row] : ConfHeadImg::m_rows)
        if (row.costType == 0) free.push_back(row);
    if (m_grid) m_grid->setDatas(free);
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    DisplayUtil::SetTextString(m_pContentNode, "txt_level", StringUtil::Format("LV.%d", human.level()));
    showHead(human.imageid());
    if (m_headId == 0) return;
    // Chosen before the screen was closed; its tile takes the mark.
    showHead(m_headId);
    ResponderManager::dispatch(Event::HeadImagePicked, m_headId);
}

void CreateRoleModule::showHead(int32_t sn)
{
    if (const ConfHeadImg* row = rowOf<ConfHeadImg>(sn)) DisplayUtil::SetImg(m_pContentNode, "img_head", row->HeadImg);
}

void CreateRoleModule::updateView(EState state)
{
    DisplayUtil::SetTextString(m_pContentNode, "txt_info",
                               state == CheckingData ? "login success, check data..."
                               : state == Refused    ? "ip is wrong ..."
                                                     : "");
    DisplayUtil::SetNodeVisible(m_pContentNode, "btn_yes", state != Refused);
}

void CreateRoleModule::onHeadPicked(int32_t sn)
{
    if (sn == m_headId) return;
    m_headId = sn;
    showHead(sn);
}

void CreateRoleModule::onLoginBtn()
{
    const std::string name = StringUtil::trimmed(shownName());
    if (name.empty()) return;
    engine::log("========================nameStr:%s, id:%d", name, m_headId);
    if (m_headId == 0) m_headId = kDefaultHead;
    NameCSHelper::CSChangeNameAndPhoto(name, m_headId);
}

void CreateRoleModule::onNamed() { ModuleManager::Instance()->removeModule(ModuleId::CreateRole); }

// The tutorial asks for the name again.
void CreateRoleModule::onClose()
{
    if (!isFinished(GuideModel::StepOfRoleName)) ResponderManager::dispatch(Event::RolePanelClosed);
    AudioManager::playBackBtn();
    remove();
}

bool CreateRoleModule::goBack()
{
    if (!mayClose()) return false;
    onClose();
    return true;
}

void CreateRoleModule::onRoles(const msg::SCQueryCharactersResult* roles)
{
    engine::log("characters num:%d", roles->characters_size());
    if (roles->characters_size() == 0) {
        constexpr const char* kNone = "characters size is 0,create new one";
        engine::log(kNone);
        ModuleManager::Instance()->showNotice(kNone, {255, 255, 255});
        return;
    }
    engine::log("CreateRoleModule blacklist");
    PlayerModel::Instance()->saveRoleList(*roles);
    LoginCSHelper::CSCharacterLogin(roles->characters(0).id());
}

void CreateRoleModule::onRoleCreation(const msg::SCCharacterCreateResult* result)
{
    if (result->resultcode() > 0) {
        LoginCSHelper::CSQueryCharacters();
        return;
    }
    LoginSequence::tellRefusedRole(*result);
    updateView(Silent);
}

void CreateRoleModule::onRoleLogin(const msg::SCCharacterLoginResult* result)
{
    if (result->resultcode() < 0) MsgManager::Instance()->disconnect();
    updateView(result->resultcode() < 0 ? Refused : CheckingData);
}

void CreateRoleModule::onCityReceived()
{
    clearEvent();
    ModuleManager::Instance()->enterScene();
}

} // namespace varn
