-- What a bonus does, in words.
local function effect(sn, name, unit) return { sn = sn, effectName = name, effectInfo = name .. " +%d" .. (unit or "%%") } end

return {
    effect(1001, "Gold output"),
    effect(2001, "Oil output"),
    effect(3001, "Steel output"),
    effect(4001, "All mines' output"),
    effect(5001, "Towers' damage"),
    effect(6001, "Buildings' hit points"),
    effect(7001, "Command points", ""),
    effect(9001, "Power output"),
    effect(13001, "Troops' hit points"),
    effect(14001, "Troops' damage"),
}
