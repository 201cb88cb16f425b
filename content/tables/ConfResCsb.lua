-- What triggers, heroes and changes of form show on a unit. The layouts lie in layouts/battle/ani/; times in milliseconds.
local IN_MAP, MULTIPLIER, VANISH, STAY_UNSEEN, APPEAR, HARDEN, STAY_HARD, SOFTEN, LOCK_DIRECTION, FREE_DIRECTION = 1, 10, 11, 12, 13, 14, 15, 16, 17, 18
local UNDER, OVER = 1, 2
local UNTIL_STOPPED = 3600 * 1000

local function once(sn, layout, location, duration) return { sn = sn, aniName = layout .. ".csb", location = location, duration = duration } end
local function with(row, fields)
    for field, value in pairs(fields) do row[field] = value end
    return row
end
local function looping(sn, layout, location) return with(once(sn, layout, location, UNTIL_STOPPED), { isLoop = 1 }) end

return {
    -- The game asks for these three by their numbers: a shield, and the wading super weapon's way to the land and into the sea.
    looping(88, "shield", OVER),
    once(104, "splash", UNDER, 540),
    once(105, "splash", UNDER, 540),

    once(501, "heal", OVER, 670),
    once(502, "spark", OVER, 340),
    with(once(503, "shock", UNDER, 500), { parent = 1, isDisableScale = true, playAfterDeath = true }),
    once(504, "splash", UNDER, 540),
    once(505, "surge", OVER, 600),
    with(once(506, "shock", UNDER, 500), { type = IN_MAP, playAfterDeath = true }),

    looping(511, "shield", OVER),
    looping(512, "frost", UNDER),
    looping(513, "rage", UNDER),
    looping(514, "dazed", OVER),
    looping(515, "link", UNDER),
    looping(516, "shimmer", UNDER),
    with(once(517, "multiplier", OVER, 0), { type = MULTIPLIER }),

    once(521, "hero_sign", OVER, 1200),
    once(522, "hero_base", UNDER, 1200),
    once(523, "hero_drop", OVER, 2400),
    looping(524, "pickup", OVER),
    once(525, "fetched", OVER, 600),
    looping(526, "hero_ring", UNDER),
    looping(527, "hero_badge", OVER),

    { sn = 531, type = VANISH }, { sn = 532, type = STAY_UNSEEN }, { sn = 533, type = APPEAR },
    { sn = 534, type = HARDEN, duration = 1000 }, { sn = 535, type = STAY_HARD }, { sn = 536, type = SOFTEN },
    { sn = 537, type = LOCK_DIRECTION }, { sn = 538, type = FREE_DIRECTION },
}
