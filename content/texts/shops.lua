-- The shop and the arena shop.
return {
    shop_time_title = "Shop",
    shop_nothing = "Nothing is on offer now.",
    shop_vip_tip = "From VIP 3 you can refresh more often, and with VIP time you see when new goods arrive.",
    shop_next_delivery = "New goods in",
    shop_bar = "Time left for these offers",
    shop_refreshes_left = "Refreshes left",
    shop_refresh_price = "New goods at once",
    shop_sold_out = "Sold out",
    shop_amount = "Amount",
    shop_price = "Price",
    shopmall_buy_title = "Buy goods",
    activity_refresh_amount = "%d/%d",
    buy = "Buy",
    refresh = "Refresh",
    world_res_not_enough_tip = "You can't afford this.",

    arena_shop = "Arena shop",
    battlearena_vip_txt = "The arena shop has the same offers for everybody.",
    refresh_shop_arena = "Spend %d of your diamonds on new goods?",
    refresh_shop_arena_num = "You can't refresh any more today.",
}
