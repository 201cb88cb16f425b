// What the naming screen and the rename screen share: the name that stands in "txt_name", the input that lies over
// it, and the dice that proposes another from the name files of the player's language.
#pragma once

#include "game/ui/PanelModule.h"

#include <string>
#include <vector>

namespace engine {
class EditBox;
}

namespace varn {

class RoleNaming : public PanelModule {
public:
    // A family name and a first name, by chance.
    std::string RowName() const;
    void onDiceName();

protected:
    // Proposes the first name too. The owner gives the input its place; null without the label.
    engine::EditBox* buildNameField(const PanelPart& content, int maxLength);
    std::string shownName() const;

private:
    std::vector<std::string> m_familyNames, m_firstNames;
};

} // namespace varn
