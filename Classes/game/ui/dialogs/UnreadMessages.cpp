#include "game/ui/dialogs/UnreadMessages.h"

#include "game/config/ModuleId.h"
#include "game/core/app/Managers.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"

namespace varn {

MANAGER(UnreadMessages)

// The same once more, as a server says it to each of several taps, is read once.
TipsPanelInfoModule* UnreadMessages::add(Message message)
{
    if (!m_messages.empty() && m_messages.back().text == message.text) m_messages.pop_back();
    m_messages.push_back(std::move(message));
    ProcessManager::add(this);
    return showFirst();
}

void UnreadMessages::process(float)
{
    const auto isPointless = [](const Message& message) { return message.stands && !message.stands(); };
    const bool isOver = !m_messages.empty() && isPointless(m_messages.front());
    std::erase_if(m_messages, isPointless);
    BaseUIModule* dialog = ModuleManager::Instance()->getModule(ModuleId::InfoDialog);
    if (m_messages.empty()) {
        ProcessManager::remove(this);
        if (isOver && dialog) dialog->remove();
    } else if (isOver || !dialog) {
        showFirst();
    }
}

TipsPanelInfoModule* UnreadMessages::showFirst()
{
    auto* dialog = dynamic_cast<TipsPanelInfoModule*>(ModuleManager::Instance()->showModule(ModuleId::InfoDialog));
    if (dialog) dialog->setContentText(m_messages.front().title, m_messages.front().text, m_messages.front().button, [this] { read(); });
    else m_messages.clear();
    return dialog;
}

void UnreadMessages::read()
{
    const auto onRead = std::move(m_messages.front().onRead);
    m_messages.pop_front();
    if (onRead) onRead();
    if (!m_messages.empty()) showFirst();
}

} // namespace varn
