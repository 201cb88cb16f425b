-- Cards of VIP time, under the numbers of the items that give the same.
local function card(sn, name, days, price)
    return { sn = sn, name = name, desc = "Gives " .. days .. (days == 1 and " day" or " days") .. " of VIP time.", icon = "icon_vip_card_" .. sn % 10 .. ".png",
             days = days, price = price }
end

return { card(50021, "VIP day card", 1, 50), card(50022, "VIP week card", 7, 280), card(50023, "VIP month card", 30, 1000) }
