/*
 * Draws one head image and decides what a tap on it does: pick it, or offer to buy it. isForSale
 * makes that decision. A pick is stored in PlayerModel before HeadImagePicked goes out; the tiles
 * that hear the event compare the stored pick with their own image, so the mark moves without
 * refilling the list.
 */
#include "game/login/PlayerHeaderItem.h"

#include "game/core/base/StringUtil.h"
#include "game/login/LoginEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/NameCSHelper.h"
#include "game/ui/Prices.h"
#include "game/ui/PanelKit.h"

#include <profile.fwd.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr engine::Size kTile{131, 202};
constexpr int32_t kLongestPrice = 99999;

} // namespace

bool PlayerHeaderItem::init()
{
    if (!loadLayout("csd/panel/player_photo_item_small.csb")) return false;
    // The layout gives the tile its size; kTile steps in when the node is missing.
    const engine::Node* area = root().node("node_content.size");
    const engine::Size size = area ? area->contentSize() : kTile;
    m_fWidth = size.width;
    m_fHeight = size.height;
    // Both buttons share one handler. A pick sends nothing to the server, so a request under way
    // matters only to tiles for sale.
    for (const char* button : {"node_content.btn_1", "node_buy.btn_buy"})
        root().tap(button, &PlayerHeaderItem::onBtnBuy, [this] { return isForSale() && isUnderWay(MsgId::CSChangeImageId); });
    // It lies on the other, which would take the same tap.
    DisplayUtil::setSwallowTouches(m_pCSBNode, "node_buy.btn_buy", true);
    ResponderManager::add(this);
    return true;
}

void PlayerHeaderItem::setData(const ConfHeadImg& row)
{
    m_data = row;
    // This is the image the player has now, not the last pick, which handleResponder marks later.
    const bool isCurrent = row.sn == PlayerModel::Instance()->getHuman().imageid();
    const bool isOffered = !isCurrent && isForSale();
    DisplayUtil::SetImg(m_pCSBNode, "node_content.img_photo", row.PhotoImg);
    root().visible("node_content.img_selected", isCurrent);
    root().visible("node_buy", isOffered);
    root().visible("txt_title_1", !isOffered);
    if (isOffered) showPrice();
    if (!isCurrent && row.costType > 0) DisplayUtil::SetImg(m_pCSBNode, "cr_photo_frame", "cr_photo_frame_12.png");
    root().plain("txt_title", row.name);
    root().plain("txt_title_1", row.name1);
}

void PlayerHeaderItem::showPrice()
{
    const int32_t price = m_data.useCost;
    MainCityModel::setupResIcon(m_pCSBNode, "node_buy.icon_res", m_data.costType);
    // 99999 is still written in full, 100000 becomes 100k, and 123999 becomes 123k, since the
    // division drops the rest.
    root().plain("node_buy.txt_prize", price > kLongestPrice ? StringUtil::Format("%dk", price / 1000) : StringUtil::Format("%d", price));
}

bool PlayerHeaderItem::isForSale() const { return m_data.costType > 0 && PlayerModel::Instance()->isBuyHeadImg(m_data.sn); }

// Challenge points are left to the server.
bool PlayerHeaderItem::checkExceed() const
{
    return m_data.costType != CurrencyType::Challenge && isTooDear(m_data.costType, m_data.useCost);
}

void PlayerHeaderItem::onBtnBuy()
{
    if (isForSale()) {
        offerPurchase();
        return;
    }
    // Stored before the dispatch, because handleResponder reads the model and not the event's
    // argument.
    PlayerModel::Instance()->setSelectedHeadImg(m_data.sn);
    ResponderManager::dispatch(Event::HeadImagePicked, m_data.sn);
}

void PlayerHeaderItem::offerPurchase() const
{
    if (isDiamond(m_data.costType) && checkExceed()) return offerCharge(leaveOnlyCharge);
    const LangManager& texts = *LangManager::Instance();
    const std::string currency = texts.getStr(m_data.costType == CurrencyType::Gold ? "currency_3" : "currency_diamond");
    // The number is copied, as the answer comes later, when the tile may hold another row.
    askYesNo({}, texts.getFormatStr("head_buy_img", m_data.useCost, currency), [sn = m_data.sn] { NameCSHelper::CSChangeImageId(sn); });
}

void PlayerHeaderItem::listResponder() { m_ids = {Event::HeadImagePicked}; }

void PlayerHeaderItem::handleResponder(int, const EventArgs&)
{
    root().visible("node_content.img_selected", PlayerModel::Instance()->getSelectedHeadImg() == m_data.sn);
}

} // namespace varn
