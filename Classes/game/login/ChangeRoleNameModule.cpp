#include "game/login/ChangeRoleNameModule.h"

#include "engine/base/Log.h"
#include "engine/widget/EditBox.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/ItemModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/ui/ModuleManager.h"

#include <payment_mail.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr int32_t kRenameCard = 30001;
constexpr int kLongestName = 11;

} // namespace

MODULE(ChangeRoleNameModule, ModuleId::ChangeRoleName)

PANEL(ChangeRoleNameModule, "csd/panel/player_info_rename_free.csb")
{
    bg.click("btn_yes", &ChangeRoleNameModule::onvisibleBtn);
    bg.click("btn_no", &ChangeRoleNameModule::onClose);
    engine::EditBox* input = buildNameField(content, kLongestName);
    if (const engine::Node* field = content.node("input_bg_ip"); input && field) {
        input->setContentSize({field->contentSize().width - 60, field->contentSize().height});
        input->setPosition(field->position());
        input->setAnchor(field->anchor());
    }
    listen(Event::SCChangeNameResult, &ChangeRoleNameModule::onResult);
}

void ChangeRoleNameModule::show() { ResponderManager::add(this); }

void ChangeRoleNameModule::remove()
{
    clearEvent();
    removeFromParent();
}

void ChangeRoleNameModule::onvisibleBtn()
{
    const msg::DItem* card = ItemModel::Instance()->getItemBySnId(kRenameCard);
    if (card) ItemCSHelper::CSItemUse(card->itemid(), 1, 0, shownName());
    else engine::log("[ChangeRoleNameModule] the bag holds no rename card");
}

void ChangeRoleNameModule::onClose()
{
    AudioManager::playBackBtn();
    remove();
}

void ChangeRoleNameModule::onResult(const msg::SCChangeNameResult* result)
{
    if (!result->result()) return;
    ModuleManager::Instance()->showNotice(LangManager::Instance()->getStr("change_role_name"), {255, 255, 255});
    remove();
}

} // namespace varn
