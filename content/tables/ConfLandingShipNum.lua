-- The names of the buildings of this kind, by their serial number.
local rows = {}
for sn = 1, 8 do rows[sn] = { sn = sn, name = "Landing ship " .. sn, romanNum = tostring(sn) } end
return rows
