/*
 * Reads the family and first names for the configured language and joins a random pair into a
 * proposal. The label holds the current name: the dice writes it and shownName reads it back.
 * buildNameField must run first, since it loads the lists.
 */
#include "game/login/RoleNaming.h"

#include "engine/files/Files.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/core/script/ScriptManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

std::vector<std::string> readNames(const char* file)
{
    const std::string text = engine::files::read(StringUtil::Format(file, ScriptManager::Instance()->getReleaseConfigVal("LANG")));
    std::vector<std::string> names;
    // Skips whole runs of line ends, so blank lines give no empty names: "Li\r\n\r\nWu" yields Li
    // and Wu. After a last line without a line end, end is npos and the next search stops the
    // loop.
    for (size_t begin = 0, end = 0; (begin = text.find_first_not_of("\r\n", end)) != std::string::npos;) {
        end = text.find_first_of("\r\n", begin);
        names.push_back(text.substr(begin, end - begin));
    }
    return names;
}

// The list must not be empty, as the result refers to one of its elements.
const std::string& anyOf(const std::vector<std::string>& names)
{
    return names[static_cast<size_t>(CalculateUtil::RandomInt(0, static_cast<int32_t>(names.size())))];
}

} // namespace

engine::EditBox* RoleNaming::buildNameField(const PanelPart& content, int maxLength)
{
    m_familyNames = readNames("name/%s/familyName.txt");
    m_firstNames = readNames("name/%s/firstName.txt");
    onDiceName();
    content.click("btn_dice", &RoleNaming::onDiceName);

    // Both layouts come with a preview of a picture that these screens have no use for.
    DisplayUtil::PauseNodeAnimation(content.node("node_photo_item"), 0);
    content.visible("node_photo_item", false);
    content.visible("panel_close_self", false);
    return placeInputOver(content.find<engine::Label>("txt_name"), {.maxLength = maxLength});
}

std::string RoleNaming::RowName() const
{
    if (m_familyNames.empty()) return {};
    const std::string& family = anyOf(m_familyNames);
    // With fewer than two first names, the family name stands alone.
    return m_firstNames.size() < 2 ? family : family + anyOf(m_firstNames);
}

void RoleNaming::onDiceName() { DisplayUtil::SetTextString(m_pContentNode, "txt_name", RowName()); }

std::string RoleNaming::shownName() const
{
    const auto* label = DisplayUtil::find<engine::Label>(m_pContentNode, "txt_name");
    return label ? label->text() : std::string();
}

} // namespace varn
