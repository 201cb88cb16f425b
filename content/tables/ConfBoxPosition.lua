-- Where boxes may lie on the world map, once that cloud has gone.
local rows = {}
for sn, spot in ipairs { { 2130, 1560 }, { 2660, 1420 }, { 2420, 1180 }, { 2560, 1790 }, { 1900, 1250 } } do
    rows[sn] = { sn = sn, cloud = 1001000, positionX = spot[1], positionY = spot[2] }
end
return rows
