-- What a missing amount costs: the larger, the cheaper. Each further price is that of ten times as much.
return function(amount, ...)
    local rows = {}
    for sn, price in ipairs { ... } do rows[sn] = { sn = sn, resource = amount * 10 ^ (sn - 1), diamond = price } end
    return rows
end
