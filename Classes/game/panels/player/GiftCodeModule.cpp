/*
 * Takes a gift code from an input field, strips the blanks around it, sends it to the server and
 * closes the panel without waiting for the answer; an empty code sends nothing and leaves the
 * panel open.
 */
#include "game/panels/player/GiftCodeModule.h"

#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/net/requests/GiftCSHelper.h"
#include "game/ui/PanelKit.h"

#include <gifts.fwd.h>

namespace varn {

MODULE(GiftCodeModule, ModuleId::GiftCode)
PANEL(GiftCodeModule, "csd/panel/cdkey_content_write.csb")
{
    bindCloseButtons();
    content.click("btn_1", &GiftCodeModule::onExchange, MsgId::CSGift);
    m_input = placeInput(content.node("input_bg_port"), {.maxLength = 32, .fontSize = 32});
    if (m_input) m_input->setDelegate(this);
}

std::string GiftCodeModule::trim()
{
    if (!m_input) return {};
    const std::string code = StringUtil::trimmed(m_input->text());
    // The field is rewritten only if trimming changed something, so the player sees the code as it
    // is sent.
    if (code != m_input->text()) m_input->setText(code);
    return code;
}

void GiftCodeModule::onExchange()
{
    const std::string code = trim();
    if (code.empty()) return;
    GiftCSHelper::CSGift(code);
    remove();
}

} // namespace varn
