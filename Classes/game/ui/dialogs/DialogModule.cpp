#include "game/ui/dialogs/DialogModule.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/event/CoreEvents.h"
#include "game/ui/touch/TapGuard.h"

namespace varn {

namespace {

constexpr int kBehindThePanel = -100;

// Whether an answer is being carried out, which may ask the next question.
bool answering = false;

} // namespace

bool DialogModule::init()
{
    if (!PanelModule::init()) return false;
    DisplayUtil::SetZOrder(m_pCSBNode, "panel_stop", kBehindThePanel);
    listen(Event::CloseDialogs, &DialogModule::onBack);
    return true;
}

// The button that was tapped for the last question may be that of the next one: a hasty second tap confirms nothing.
void DialogModule::open()
{
    m_answered = false;
    if (answering) holdButtons(*this);
    joinBus();
}

void DialogModule::show()
{
    open();
    AudioManager::playPanelOpen();
}

// It lives on to the end of the frame; until then the back key asks for no second answer.
void DialogModule::remove()
{
    m_answered = true;
    removeFromParent();
}

void DialogModule::setCallbacks(Callback yes, Callback no)
{
    m_onYes = std::move(yes);
    m_onNo = std::move(no);
}

void DialogModule::onYesClick(engine::Widget* button)
{
    if (!button || !holdsButtons(*this)) answer(&AudioManager::playConfirmBtn, m_onYes);
}

void DialogModule::onNoClick(engine::Widget*) { answer(&AudioManager::playBackBtn, m_onNo); }
void DialogModule::onCloseClick(engine::Widget*) { answer(&AudioManager::playBackBtn, nullptr); }

// Only the first answer counts. Its callback may ask the next question in this very dialog, which is then shown
// anew and stays.
void DialogModule::answer(int (*cue)(), Callback callback)
{
    if (std::exchange(m_answered, true)) return;
    const engine::RefPtr<engine::Object> held = this;
    cue();
    answering = true;
    if (callback) callback();
    answering = false;
    if (m_answered) remove();
}

} // namespace varn
