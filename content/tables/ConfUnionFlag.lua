-- The flags that a league may choose from.
local rows = {}
for sn = 1, 12 do
    rows[sn] = { sn = sn, flagIcon = string.format("Un_flag_%02d.png", sn), defaultFlag = sn == 1 and 1 or 0 }
end
return rows
