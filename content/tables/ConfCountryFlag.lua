-- Flags, by the country in a player's locale.
local rows = { { sn = 1, localeId = "DEFAULT", country = "World", flagName = "flag_default.png" } }
for _, country in ipairs { { "DE", "Germany" }, { "FR", "France" }, { "IT", "Italy" }, { "JP", "Japan" }, { "NL", "Netherlands" }, { "SE", "Sweden" } } do
    rows[#rows + 1] = { sn = #rows + 1, localeId = country[1], country = country[2], flagName = "flag_" .. country[1]:lower() .. ".png" }
end
return rows
