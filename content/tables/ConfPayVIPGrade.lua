-- Packs of VIP points, under the numbers of the items that give the same.
local function pack(sn, name, points, price)
    return { sn = sn, name = name, desc = "Gives " .. points .. " VIP points.", icon = "icon_vip_points_" .. sn % 10 .. ".png", grade = points, price = price }
end

return { pack(50011, "VIP badge", 100, 80), pack(50012, "VIP medal", 500, 360), pack(50013, "VIP trophy", 2500, 1600) }
