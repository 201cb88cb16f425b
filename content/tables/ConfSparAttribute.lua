-- What a statue has when it has drawn an effect.
local effects = require "tables.ConfSparEffect"

local rows = {}
for sn, effect in ipairs(effects) do
    rows[sn] = { sn = sn, miracleID = effect.statueId, effectId = effect.effectId, effectInfo = effect.desc, effectTypeId = effect.effectTypeId, effectNum = effects.amounts[sn] }
end
return rows
