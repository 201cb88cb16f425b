return {
    -- A player's base. Its ground is the 58 x 58 cells that the server counts in; the sea lies before it.
    { sn = 1, type = 1, name = "base_map", bgWide = 6656, bgHigh = 4096, offsetx = 256, offsety = 1640, groundWide = 65, groundHigh = 82,
      attackArea = 4, groundArea = "0,24,58,58", airArea = "0,24,58,58", seaArea = "0,0,65,14", beachArea = "8,14,24,8", portArea = "39,14,8,8",
      decoGroup = "58,28,7,34", battleMapSn = 2, isSpyShot = 1, defaultCenterPos = "2840,1920" },
    -- Where battles are fought: on land, and on a coast whose water ends at row 24.
    { sn = 2, type = 2, name = "battle_land", bgWide = 5440, bgHigh = 3120, offsetx = 400, offsety = 1560, groundWide = 58, groundHigh = 58,
      groundArea = "0,0,58,58", airArea = "0,0,58,58", battleMapSn = 2, isGroundMap = 1, defaultCenterPos = "2720,1560" },
    { sn = 3, type = 2, name = "battle_sea", bgWide = 5440, bgHigh = 3120, offsetx = 400, offsety = 1560, groundWide = 58, groundHigh = 58,
      groundArea = "0,24,58,34", airArea = "0,0,58,58", shipArea = "0,0,58,12", seaArea = "0,0,58,24", beachArea = "0,24,58,3", seaTag = 1,
      battleMapSn = 3, defaultCenterPos = "2480,1440" },
    -- The middle of the land, 1120 and 659 points from its corner, for a defence.
    { sn = 4, type = 2, name = "battle_near", bgWide = 3200, bgHigh = 1802, offsetx = -720, offsety = 901, groundWide = 58, groundHigh = 58,
      groundArea = "0,0,58,58", airArea = "0,0,58,58", battleMapSn = 4, isGroundMap = 1, defaultCenterPos = "1600,901" },
    -- A resource city of the world map.
    { sn = 11, type = 1, name = "outpost_map", bgWide = 6144, bgHigh = 3584, offsetx = 752, offsety = 1792, groundWide = 58, groundHigh = 58,
      attackArea = 4, groundArea = "0,0,58,58", airArea = "0,0,58,58", battleMapSn = 2, isGroundMap = 1 },
}
