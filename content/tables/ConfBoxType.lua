-- Supply boxes on the world map. The first is opened where it lies; the others want their key, and up to "limit" of them
-- wait in the store. A batch has "refreshNum" of each. The store writes its count right behind the name, hence the blank.
local HOUR = 3600
return {
    { sn = 1, boxName = "Supply box", desc = "A few diamonds, a crate of gold, and the key of a green box.", refreshNum = 1,
      diamondLower = 2, diamonUpper = 5, itemId1 = 10001, itemId2 = 60001, disappearTime = 3 * HOUR },
    { sn = 2, boxName = "Green box ", desc = "Diamonds, oil, a little overtime, and the key of a blue box.", unlockItem = 60001, refreshNum = 2,
      diamondLower = 5, diamonUpper = 12, itemId1 = 10002, itemId2 = 20001, itemId3 = 60002, limit = 3, disappearTime = 3 * HOUR },
    { sn = 3, boxName = "Blue box ", desc = "Diamonds, steel, a blueprint, and the key of a violet box.", unlockItem = 60002, refreshNum = 1,
      diamondLower = 12, diamonUpper = 30, itemId1 = 10003, itemId2 = 40001, itemId3 = 60003, limit = 2, disappearTime = 2 * HOUR },
    { sn = 4, boxName = "Violet box ", desc = "Diamonds, crystal, a pioneer company, and the key of a green box.", unlockItem = 60003,
      refreshNum = 1, diamondLower = 30, diamonUpper = 60, itemId1 = 10004, itemId2 = 20003, itemId3 = 60001, limit = 1, disappearTime = HOUR },
}
