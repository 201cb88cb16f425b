#include "game/ui/dialogs/DialogModule.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/event/CoreEvents.h"

namespace varn {

namespace {

constexpr int kBehindThePanel = -100;

// Whether an answer is being carried out, which may ask the next question.
bool answering = false;
engine::WeakPtr<DialogModule> newest;

} // namespace

bool DialogModule::init()
{
    if (!PanelModule::init()) return false;
    DisplayUtil::SetZOrder(m_pCSBNode, "panel_stop", kBehindThePanel);
    listen(Event::CloseDialogs, [this] { goBack(); });
    return true;
}

// What comes while another question is read or answered may lie under a finger that was meant for that one.
void DialogModule::open()
{
    if (answering || (newest && newest->isShowing())) holdTaps();
    newest = this;
    standWhile(nullptr);
    joinBus();
}

void DialogModule::show()
{
    open();
    AudioManager::playPanelOpen();
}

void DialogModule::setCallbacks(Callback yes, Callback no)
{
    m_onYes = std::move(yes);
    m_onNo = std::move(no);
}

void DialogModule::onYesClick(engine::Widget*) { answer(&AudioManager::playConfirmBtn, m_onYes); }
void DialogModule::onNoClick(engine::Widget*) { answer(&AudioManager::playBackBtn, m_onNo); }
void DialogModule::onCloseClick(engine::Widget*) { answer(&AudioManager::playBackBtn, nullptr); }

// Only the first answer counts. Its callback may ask the next question in this very dialog, which is then shown
// anew and stays.
void DialogModule::answer(int (*cue)(), Callback callback)
{
    if (!leave()) return;
    const engine::RefPtr<engine::Object> held = this;
    cue();
    answering = true;
    if (callback) callback();
    answering = false;
    if (isLeaving()) remove();
}

} // namespace varn
