return {
    { sn = 1, type = 1, name = "Home", bgWide = 2048, bgHigh = 1536, groundWide = 48, groundHigh = 48, battleMapSn = 1, isGroundMap = 1, defaultCenterPos = "1024,768" },
}
