#include "game/login/ChangeRoleNameModule.h"

#include "engine/base/Log.h"
#include "engine/widget/EditBox.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/ui/ModuleManager.h"

#include <bag.fwd.h>
#include <profile.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr int32_t kRenameCard = 30001;
constexpr int kLongestName = 11;
// Where the layout has no place for the input.
constexpr engine::Size kInputSize{359, 59};
constexpr engine::Vec2 kInputPlace{564, 187};

const msg::DItem* renameCard() { return ItemModel::Instance()->getItemBySnId(kRenameCard); }

} // namespace

MODULE(ChangeRoleNameModule, ModuleId::ChangeRoleName)

PANEL(ChangeRoleNameModule, "csd/panel/player_info_rename_free.csb")
{
    bg.click("btn_yes", &ChangeRoleNameModule::onvisibleBtn, MsgId::CSItemUse, [] { return renameCard() ? renameCard()->itemid() : 0; });
    bg.click("btn_no", &ChangeRoleNameModule::close);
    engine::EditBox* input = buildNameField(content, kLongestName);
    const engine::Node* field = content.optional("input_bg_ip");
    if (input) {
        input->setContentSize(field ? engine::Size(field->contentSize().width - 60, field->contentSize().height) : kInputSize);
        input->setPosition(field ? field->position() : kInputPlace);
        input->setAnchor(field ? field->anchor() : engine::Vec2(0.5f, 0.5f));
    }
    listen(Event::SCChangeNameResult, &ChangeRoleNameModule::onResult);
}

void ChangeRoleNameModule::show() { joinBus(); }

void ChangeRoleNameModule::onvisibleBtn()
{
    const std::string name = shownName();
    if (const msg::DItem* card = renameCard()) ItemCSHelper::CSItemUse(card->itemid(), 1, 0, name);
    else engine::log("[ChangeRoleNameModule] the bag holds no rename card");
}

void ChangeRoleNameModule::onResult(const msg::SCChangeNameResult* result)
{
    if (!result->result()) return;
    ModuleManager::Instance()->showNotice(LangManager::Instance()->getStr("change_role_name"), {255, 255, 255});
    remove();
}

} // namespace varn
