/*
 * Gives panels their common steps: asking and paying, laying out rows, placing inputs and pictures
 * over layout nodes, and showing times. Questions and payments go through ModuleManager, and a
 * purchase runs from askSpend() to payDiamonds(), which either sends or leads by offerCharge() to
 * the charge panel. Inputs and pictures take their position, parent and depth from a placeholder,
 * and yield null if it is missing or has no parent. Little state is kept here: a countdown lives
 * in the schedule of its text node, and a typed text in the label under its box.
 */
#include "game/ui/PanelKit.h"

#include "engine/base/Clock.h"
#include "engine/node/Sprite.h"
#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/PlayerModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPart.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"

namespace varn {

namespace {

// Starting and stopping must use the same name, or stopCountDown() wouldn't find what countDown()
// scheduled.
constexpr const char* kCountdown = "countDown";

template <class Values, class Write>
std::string join(const Values& values, const char* separator, Write write)
{
    std::string text;
    for (const auto& value : values) text += (text.empty() ? "" : separator) + write(value);
    return text;
}

// Shows neither itself nor the label while the system's input line lies over them.
class LabelInput : public engine::EditBox, public engine::EditBoxDelegate {
public:
    void follow(engine::Label* label, bool startsEmpty)
    {
        // Called once the box is placed. The box becomes its own delegate, so the two methods
        // below get its begin and end of typing.
        m_text = label;
        m_startsEmpty = startsEmpty;
        setDelegate(this);
    }
    void editBoxBegan(engine::EditBox*) override
    {
        if (m_text && !m_startsEmpty) setText(m_text->text());
        showBoth(false);
    }
    void editBoxEnded(engine::EditBox*) override
    {
        // The label must take the text before the box is cleared; the other way round it would
        // always end up empty.
        if (m_text) m_text->setText(text());
        setText({});
        showBoth(true);
    }

private:
    void showBoth(bool shown)
    {
        setVisible(shown);
        if (m_text) m_text->setVisible(shown);
    }
    // Weak, since the label may go before the box does. Each use checks it.
    engine::WeakPtr<engine::Label> m_text;
    bool m_startsEmpty = false;
};

template <class Box>
Box* place(engine::Node* place, const InputStyle& style)
{
    if (!place || !place->parent()) return nullptr;
    // The larger of the two counts for each side alone: a label of 30 x 28 with a least size of
    // 200 x 20 gets a box of 200 x 28.
    const engine::Size &size = place->contentSize(), &least = style.leastSize;
    Box* box = engine::make<Box>(engine::Size(std::max(size.width, least.width), std::max(size.height, least.height)), "tt");
    box->setAnchor(place->anchor());
    box->setPosition(place->position());
    box->setFont({}, style.fontSize);
    box->setFontColor({255, 255, 255});
    box->setMaxLength(style.maxLength);
    box->setPlaceholder(style.placeholder);
    box->setMode(style.mode);
    box->setFlag(style.password ? engine::EditBox::Flag::Password : engine::EditBox::Flag::CapitalSentences);
    box->setReturnKey(engine::EditBox::ReturnKey::Done);
    place->parent()->addChild(box, place->localZ());
    return box;
}

} // namespace

// ---- Telling and asking

void notify(const char* key) { notifyPlain(LangManager::Instance()->getStr(key)); }
void notifyPlain(const std::string& text) { ModuleManager::Instance()->showNotice(text, {255, 255, 255}); }

BaseUIModule* askYesNo(const std::string& title, const std::string& text, std::function<void()> yes, const char* yesKey)
{
    const LangManager& texts = *LangManager::Instance();
    return ModuleManager::Instance()->showTipAskModule(
        title, text, {}, texts.getStr(yesKey), texts.getStr("cancel"), std::move(yes), nullptr);
}

void askOnlyWhile(std::function<bool()> condition, BaseUIModule* question)
{
    // Takes null, so the result of askYesNo() or askSpend() can be passed on unchecked.
    if (question) question->standWhile(std::move(condition));
}

void showCount(const PanelPart& mark, int64_t count, const char* text)
{
    if (mark.node()) mark.node()->setVisible(count > 0);
    mark.plain(text, std::to_string(count));
    constexpr float kInside = 0.8f; // of a circle's width
    engine::Node* number = mark.node(text);
    // Without a mark the room is 0, and the number keeps its scale. The width is that of the
    // number as now scaled, so the new scale builds on the present one: in a mark 50 wide there is
    // room for 40, and a number 80 wide at scale 1 goes to 0.5.
    const float room = mark.node() ? kInside * mark.node()->contentSize().width : 0, width = number ? number->boundingBox().width : 0;
    if (room > 0 && width > room) number->setScale(number->scale() * room / width);
}

bool hide(engine::Node* node)
{
    const bool isShown = node && node->isVisible();
    if (isShown) node->setVisible(false);
    return isShown;
}

// ---- Paying

void openChargePanel(const std::function<void()>& makeRoom)
{
    ModuleManager& modules = *ModuleManager::Instance();
    modules.showModule(ModuleId::Charge);
    // Checked before anything is closed, so that the player isn't left without panels when the
    // charge panel didn't open.
    if (!modules.isModuleShow(ModuleId::Charge)) return;
    modules.removeModule(ModuleId::Vip);
    if (makeRoom) makeRoom();
}

void offerCharge(std::function<void()> makeRoom)
{
    askYesNo({}, LangManager::Instance()->getStr("goto_charge"), [makeRoom = std::move(makeRoom)] { openChargePanel(makeRoom); });
}

void leaveOnlyCharge() { ModuleManager::Instance()->removeNormalModules(ModuleId::Charge); }

void payDiamonds(int64_t price, const std::function<void()>& send)
{
    // Only compares with the balance known here and deducts nothing. `send` is called unchecked,
    // so it must hold a function.
    if (PlayerModel::Instance()->isCurrencyEnough(CurrencyType::Diamond, price)) send();
    else offerCharge();
}

BaseUIModule* askSpend(const std::string& title, const std::string& text, int64_t price, std::function<void()> send)
{
    // The balance is checked on confirming, not on asking, so diamonds gained or spent meanwhile
    // count. With questions turned off, showTipsTradeModule() runs this at once, and `send` may be
    // done before null is returned.
    return ModuleManager::Instance()->showTipsTradeModule(
        title, text, std::to_string(price), [price, send = std::move(send)] { payDiamonds(price, send); }, nullptr);
}

void sendMissing(int funcType, const std::vector<ResPair>& missing, const std::vector<int64_t>& values, const engine::ScriptArray& objects)
{
    // All values travel as text. Missing 500 of type 3 and 20 of type 4 become "3,500|4,20"; the
    // values 7 and 9 become "7,9".
    Cpp2LuaManager::Instance()->send2Lua(
        Cpp2LuaType::ResourceOffer,
        {{"enterType", "8"},
         {"funcType", std::to_string(funcType)},
         {"currencys",
          join(missing, "|", [](const ResPair& pair) { return std::to_string(pair.type) + "," + std::to_string(pair.amount); })},
         {"params", join(values, ",", [](int64_t value) { return std::to_string(value); })}},
        objects);
}

// ---- Lists

void fitRows(engine::Node* rows)
{
    engine::Node* container = rows ? rows->parent() : nullptr;
    auto* scroll = dynamic_cast<engine::ScrollView*>(container ? container->parent() : nullptr);
    if (!scroll) return;
    // Distance of the rows from the top of the scrolled area. It must be taken before the inner
    // size changes, because y counts from the bottom.
    const float top = scroll->innerSize().height - rows->position().y;
    float height = scroll->contentSize().height;
    for (const engine::Node* row : rows->children()) {
        float lowest = 0;
        for (const engine::Node* part : row->children()) lowest = std::min(lowest, part->boundingBox().y);
        // Parts hang below their row's origin, so `lowest` is 0 or negative. With `top` 20, a row
        // at -300 and a part down to -40, 360 are needed; a view 400 high stays at 400, and the
        // rows go to 380. Hidden rows take no room.
        if (row->isVisible()) height = std::max(height, top - row->position().y - lowest);
    }
    scroll->setInnerSize({scroll->contentSize().width, height});
    rows->setPositionY(height - top);
}

// ---- Typing

engine::EditBox* placeInput(engine::Node* node, const InputStyle& style) { return place<engine::EditBox>(node, style); }

engine::EditBox* placeInputOver(engine::Label* label, InputStyle style)
{
    auto* box = place<LabelInput>(label, style);
    if (box) box->follow(label, style.startsEmpty);
    return box;
}

// ---- Pictures

engine::Sprite* placePhoto(engine::Node* placeholder, const Placing& placing)
{
    // The cast is sound because placeModel() returns either the very sprite it was given or null.
    return static_cast<engine::Sprite*>(placeModel(placeholder, engine::Sprite::create(), placing));
}

engine::Node* placeModel(engine::Node* placeholder, engine::Node* model, const Placing& placing)
{
    // Checked before the placeholder is hidden, so it stays in sight when nothing can take its
    // place.
    if (!model || !placeholder || !placeholder->parent()) return nullptr;
    placeholder->setVisible(false);
    model->setPosition(placeholder->position() + placing.offset);
    model->setScale(placing.scale.x, placing.scale.y);
    placeholder->parent()->addChild(model, placeholder->localZ());
    return model;
}

std::string itemIcon(int32_t item)
{
    const ConfItem* row = rowOf<ConfItem>(item);
    return row ? row->iconId + ".png" : std::string();
}

// ---- Time

std::string clockTime(int64_t milliseconds)
{
    // Negative times count as 0 and parts of a second are cut off: 3723900 gives 3723 seconds,
    // shown as 01:02:03.
    const int64_t seconds = std::max<int64_t>(0, milliseconds) / 1000;
    return engine::format("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::string timeInWords(int64_t milliseconds) { return TimeUtil::GetFormatStrOfSecondsChar(saturated(milliseconds / 1000)); }

std::function<std::string(int64_t)> countdownIn(const char* key)
{
    // Holds only the pointer, so `key` must outlive the function, as a string literal does.
    return [key](int64_t milliseconds) {
        const int64_t seconds = milliseconds / 1000;
        return LangManager::Instance()->getFormatStr(key, seconds / 3600, seconds / 60 % 60, seconds % 60);
    };
}

void countDown(engine::Node* text, int64_t milliseconds, CountdownStyle style)
{
    constexpr int64_t kLongest = int64_t{INT32_MAX} * 1000;
    if (!text) return;
    if (!style.words) style.words = clockTime;
    // The end is fixed once, so slow frames don't lengthen the time. The upper limit keeps the
    // seconds within 32 bits, even after rounding up.
    const int64_t end = engine::now() + std::clamp<int64_t>(milliseconds, 0, kLongest);
    // Every frame, so that all that show the same time change together. A second that has begun counts.
    auto tick = [text, end, style = std::move(style), shown = int64_t{-1}](float) mutable {
        // Rounded up: 2001 ms show as 3 seconds, 1 ms as 1, and 0 appears only when the time is
        // over. `shown` starts at -1, so the first run always writes the text.
        const int64_t left = std::max<int64_t>(0, end - engine::now()), seconds = (left + 999) / 1000;
        if (std::exchange(shown, seconds) != seconds) DisplayUtil::SetTextString(text, style.words(seconds * 1000));
        if (left > 0) return;
        // Copied out first, because unscheduling may destroy the function that holds `style`. It
        // is called last, so it may start a new countdown on the same text.
        const auto over = style.over;
        stopCountDown(text);
        if (over) over();
    };
    text->schedule(tick, kCountdown);
    // Run at once so the text needn't wait for a frame. It must follow schedule(): with no time
    // left it unschedules and calls `over` before countDown() returns, and in the other order the
    // tick would stay scheduled and call it again.
    tick(0);
}

void stopCountDown(engine::Node* text)
{
    // Stopping by hand leaves the last text standing and doesn't call `over`.
    if (text) text->unschedule(kCountdown);
}

} // namespace varn
