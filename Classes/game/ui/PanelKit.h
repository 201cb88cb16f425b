// What most panels need beside their own content.
#pragma once

#include "engine/script/ScriptValue.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollView.h"
#include "game/config/CurrencyIcons.h"
#include "game/config/PaidFunction.h"
#include "game/core/config/LangManager.h"
#include "game/model/Types.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace engine {
class Sprite;
}

namespace varn {

class BaseUIModule;
class PanelPart;

// ---- Telling and asking
// A white line that floats over the screen, by its language key.
void notify(const char* key);
void notifyPlain(const std::string& text);
template <class First, class... More>
void notify(const char* key, const First& first, const More&... more)
{
    notifyPlain(LangManager::Instance()->getFormatStr(key, first, more...));
}
// No does nothing.
BaseUIModule* askYesNo(const std::string& title, const std::string& text, std::function<void()> yes, const char* yesKey = "ok");
// The question, if one is shown, closes without an answer when that has ended.
void askOnlyWhile(std::function<bool()> condition, BaseUIModule* question);
// A red mark with its number, hidden at 0. Many digits are smaller.
void showCount(const PanelPart& mark, int64_t count, const char* text = "txt");
// False when it isn't shown.
bool hide(engine::Node* node);

// ---- Paying
// What the plus of the diamonds opens. Once it is there the VIP window, which would cover it, closes, and `makeRoom` closes
// others. Where diamonds are not on sale everything stays.
void openChargePanel(const std::function<void()>& makeRoom = nullptr);
// Says that there are too few diamonds. Who wants more gets the charge panel.
void offerCharge(std::function<void()> makeRoom = nullptr);
// Makes room by closing all other panels.
void leaveOnlyCharge();
// Sends when there are enough, else offers more. The server takes them.
void payDiamonds(int64_t price, const std::function<void()>& send);
// Asks first, unless the player has turned such questions off. Null when nothing is shown.
BaseUIModule* askSpend(const std::string& title, const std::string& text, int64_t price, std::function<void()> send);
// By language keys. The text's values are the price and what follows it.
template <class... Values>
BaseUIModule* askSpend(const char* titleKey, const char* textKey, int64_t price, std::function<void()> send, const Values&... values)
{
    const LangManager& texts = *LangManager::Instance();
    return askSpend(texts.getStr(titleKey), texts.getFormatStr(textKey, price, values...), price, std::move(send));
}
// The scripts sell what is missing for one of the server's functions, and send its request with these values.
void sendMissing(int funcType, const std::vector<ResPair>& missing, const std::vector<int64_t>& values,
                 const engine::ScriptArray& objects = {});

// ---- Lists, as children of a scroll view: makeFlowGrid<DataGrid<MailViewItem, msg::DMail>>(scroll)
template <class List>
List* makeFlowGrid(engine::ScrollView* scroll, int columns = 1, const engine::Vec2& gap = {})
{
    List* list = List::create();
    list->m_nCols = columns;
    list->m_fGapX = gap.x;
    list->m_fGapY = gap.y;
    list->m_fDropRate = 1;
    if (scroll) scroll->addChild(list);
    return list;
}

// Side by side on the view's lower edge, as pages of one cell.
template <class List>
List* makeStrip(engine::ScrollView* scroll)
{
    List* list = makeFlowGrid<List>(scroll);
    list->m_nRows = 1;
    list->m_bFlow = false;
    return list;
}

// For many records; see DataGridSuper.
template <class List>
List* makeRecycleGrid(engine::ScrollView* scroll, const engine::Size& cell, int columns = 1)
{
    List* list = makeFlowGrid<List>(scroll, columns);
    list->m_fCellWidth = cell.width;
    list->m_fCellHeight = cell.height;
    list->follow(scroll);
    return list;
}

// For the lines of common/property_rows.layout, or others in a scroll view: they begin as far below its top as the layout
// has them, and it scrolls no further than those that are shown. What is read now stays in sight.
void fitRows(engine::Node* rows);

// ---- Typing
struct InputStyle {
    int maxLength = 0; // characters; 0 = any
    float fontSize = 24;
    std::string placeholder = {};
    engine::EditBox::Mode mode = engine::EditBox::Mode::SingleLine;
    bool password = false;
    engine::Size leastSize = {}; // for a label that is only as large as its words
    bool startsEmpty = false;    // over a label: what it has is not typed on, but replaced
};
// At the place of a picture or a text field of the layout, which stays as it is. Null without one.
engine::EditBox* placeInput(engine::Node* place, const InputStyle& style);
// Over a label. The label has the text, also for who sends it; the box has it only while it is typed.
engine::EditBox* placeInputOver(engine::Label* label, InputStyle style);

// ---- Pictures in place of a placeholder of the layout, which is hidden. Null without one.
struct Placing {
    Placing() = default;
    // As rows of buildings, decorations and technologies say.
    template <class Row>
    explicit Placing(const Row& row) : offset(row.imageLocationX, row.imageLocationY), scale(row.imageScaleX, row.imageScaleY)
    {}

    engine::Vec2 offset;
    engine::Vec2 scale{1, 1};
};
// Give it its picture with DisplayUtil::SetSpriteImg.
engine::Sprite* placePhoto(engine::Node* placeholder, const Placing& placing = {});
engine::Node* placeModel(engine::Node* placeholder, engine::Node* model, const Placing& placing = {});

// ---- Icons, by the name of their picture; empty without one. currencyIcon() has those of currencies.
std::string itemIcon(int32_t item);

// ---- Time
// "01:02:03", with as many hours as it takes.
std::string clockTime(int64_t milliseconds);
// As "2 days 3 hours".
std::string timeInWords(int64_t milliseconds);
// Shows in a text how long something still takes, a second at a time: as "00:12:34", or in other words. It ends with
// the text's node, or when the time is over, and then says so. Started again, it begins anew.
struct CountdownStyle {
    std::function<std::string(int64_t milliseconds)> words = {};
    std::function<void()> over = {};
};
// Its words by a language text that takes hours, minutes and seconds.
std::function<std::string(int64_t milliseconds)> countdownIn(const char* key);
void countDown(engine::Node* text, int64_t milliseconds, CountdownStyle style = {});
void stopCountDown(engine::Node* text);

} // namespace varn
