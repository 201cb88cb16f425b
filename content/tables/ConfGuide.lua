-- The steps of the tutorial, lesson by lesson. What is said in them stands in ConfPlot; their kinds, the first number of
-- a target, in guide/StepTarget.h.
--
-- The line may be cut between a deed and the saving of its step. So a lesson begins with a step that asks the scripts
-- how things stand (scripts/features/tutorial.lua), and a player who comes back in the middle of it begins there. What he has
-- paid for may come at any moment, also after he was led back: a step that has nothing to point at then asks how to go on.
local MAIN, TRIGGERED, ASKED_FOR = 1, 2, 3
local ONCE = 7
local DIAMOND, STEEL = 2, 5
local HEADQUARTERS, GOLD_MINE, RADAR, YARD = "11001", "181001", "301001", "21001"
local NORTHERN_CLOUD = 2001000
local BARE, PLAIN = 1, 2                                                    -- rows of ConfButtonHide
local LOWER_RIGHT, LOWER_LEFT, UPPER_RIGHT, UPPER_LEFT = 7, 8, 9, 10        -- where the hand comes from

local hasPlot = {}
for _, line in ipairs(require "tables.ConfPlot") do hasPlot[line.plotID] = true end

local function with(row, more)
    for field, value in pairs(more or {}) do row[field] = value end
    return row
end

local function step(sn, target, more) return with({ sn = sn, target = target }, more) end
local function story(sn, more) return step(sn, "", more) end
local function ask(sn, question, more) return with({ sn = sn, target = "80", smallTarget = question }, more) end
local function hand(from, row) return with(row, { arrowType = 1, arrow = from, arrowTarget = 2 }) end

local rows = {}

-- Each step leads to the one after it, unless it names another; the last one to `last`.
local function lesson(all, steps, last)
    for i, own in ipairs(steps) do
        local row = { type = MAIN, nextID = steps[i + 1] and steps[i + 1].sn or last, lockScreen = true, showMainCity = true,
                      hideMainInterface = 1, front = hasPlot[own.sn] and own.sn or 0 }
        rows[#rows + 1] = with(with(row, all), own)
    end
end

-- ---- The main chain

-- The name, the film, and the headquarters arrive.
lesson({ hide = BARE, hideBase = true }, {
    ask(10001, "named>21003 always>21002", { lockScreen = false }),
    story(21001, { restartID = 10001 }),
    step(21002, "100", { nextID = 0, lockScreen = false }),
    story(21003),
    step(10002, "48;arrival"),
    step(11002, "0", { hideBase = false, autoRun = true, autoRunTime = 15 }),
    story(11003, { hideBase = false }),
}, 12000)

-- Collecting.
lesson({ hide = PLAIN }, {
    ask(12000, "calm>12001"),
    hand(LOWER_RIGHT, ask(12001, "gold_bubble always>12002", { autoMove = GOLD_MINE })),
    step(12003, "200;1"),
    story(12002),
}, 13000)

-- Building.
lesson({ hide = PLAIN, restartID = 13000, cancelRestartID = 13000 }, {
    ask(13000, "calm+radar_stands>14000 calm+radar_begun>13004 calm+radar_in_hand>13003 calm>13001"),
    hand(UPPER_RIGHT, step(13001, "2;1")),
    hand(LOWER_RIGHT, step(13002, "58;30")),
    ask(13008, "radar_in_hand>13003 answered>13000"),
    hand(LOWER_RIGHT, ask(13003, "radar_begun>13000 place_ok", { nextID = 13005 })),
    hand(LOWER_RIGHT, step(13004, "6;" .. RADAR, { autoClear = true, autoMove = RADAR })),
    hand(UPPER_RIGHT, ask(13005, "radar_stands>13000 finish_button answered>13000")),
    hand(LOWER_RIGHT, ask(13006, "radar_stands>13000 spending_ok answered>13000")),
    ask(13007, "answered>13000"),
})

-- Upgrading.
lesson({ hide = PLAIN, restartID = 14001 }, {
    story(14000, { autoClear = true }),
    ask(14001, "calm+headquarters_raised>15000 calm>14002"),
    hand(LOWER_RIGHT, ask(14002, "headquarters_raised>14007 headquarters", { autoClear = true, autoMove = HEADQUARTERS })),
    hand(UPPER_RIGHT, ask(14003, "headquarters_raised>14007 upgrade_button answered>14001")),
    hand(UPPER_RIGHT, ask(14004, "headquarters_raised>14007 upgrade_now answered>14001")),
    hand(LOWER_RIGHT, ask(14005, "headquarters_raised>14007 spending_ok answered>14001")),
    hand(UPPER_RIGHT, ask(14007, "unlocked_ok answered>14001")),
}, 15000)

-- Training.
lesson({ hide = PLAIN, restartID = 15001 }, {
    story(15000, { autoClear = true }),
    ask(15001, "calm+army_trains>15007 calm+army_stands>16000 calm>15004"),
    hand(LOWER_RIGHT, step(15004, "101;1", { autoClear = true, autoMove = YARD })),
    hand(UPPER_RIGHT, ask(15005, "army_trains>15001 army_stands>15001 train_button")),
    hand(LOWER_RIGHT, ask(15006, "army_trains>15001 army_stands>15001 first_soldier list_closed+answered>15001", { nextID = 15008 })),
    hand(LOWER_RIGHT, step(15007, "101;1", { autoClear = true, autoMove = YARD })),
    hand(UPPER_RIGHT, ask(15008, "army_stands>15001 finish_button answered>15001")),
    hand(LOWER_RIGHT, ask(15009, "army_stands>15001 spending_ok answered>15001")),
    ask(15010, "answered>15001"),
})

-- The first victory. Who loses is comforted, and goes on all the same.
lesson({ hide = PLAIN, restartID = 16001, battleSkipID = "1;16020" }, {
    story(16000, { autoClear = true }),
    ask(16001, "battle>16017 calm+won>17000 calm+army_stands>16002 calm>17010"),
    hand(UPPER_LEFT, ask(16002, "battle>16017 world_button")),
    hand(LOWER_RIGHT, ask(16004, "battle>16017 border_post")),
    hand(LOWER_RIGHT, ask(16005, "battle>16017 attack_button answered+in_world>16001")),
    ask(16010, "battle>16017 answered+in_world>16001"),
    step(16017, "13;41,45;56,55", { autoRun = true, autoRunTime = 1.2 }),       -- to the gun tower
    hand(UPPER_LEFT, step(16011, "12;0")),
    hand(LOWER_RIGHT, step(16012, "15;50,47;62,64")),
    hand(UPPER_RIGHT, step(16013, "14;0")),
    hand(LOWER_RIGHT, step(16014, "15;38,60;50,76")),
    hand(UPPER_RIGHT, ask(16015, "result_button", { lockScreen = false })),
    ask(16020, "in_world>16021 calm>16022"),
    hand(UPPER_LEFT, step(16021, "16")),
    ask(16022, "calm+won+overview>17000 calm+overview>17010"),
})

local farewell = { hide = PLAIN, nextID = 17001, pointX = 568, pointY = 240,
                   getResourceType1 = DIAMOND, getResourceValue1 = 40, getResourceType2 = STEEL, getResourceValue2 = 500 }
lesson({}, {
    story(17000, farewell),
    story(17010, farewell),
    step(17001, "51", { autoRun = true, autoRunTime = 0.3 }),
    hand(LOWER_RIGHT, ask(17002, "what_next_ok always=17002", { lockScreen = false, restartID = 17001 })),
})

-- ---- Triggered guides

lesson({ type = TRIGGERED }, { story(25001, { trigger = ONCE, parameter1 = NORTHERN_CLOUD }) })

-- Of a higher headquarters. It waits until the player has nothing else in hand and its building rests, and counts as given when
-- its story has been told.
local function lessonOfLevel(headquarters, sn, moment, steps)
    table.insert(steps, 1, ask(sn, moment .. ">" .. sn + 1, { trigger = ONCE, parameter1 = headquarters, lockScreen = false,
                                                              nextID = steps[1].sn }))
    table.insert(steps, 2, story(sn + 1, { autoClear = true }))
    table.insert(steps, 3, ask(sn + 9, "always=" .. sn))
    lesson({ type = TRIGGERED }, steps)
end

lessonOfLevel(11003, 24001, "idle", { hand(UPPER_RIGHT, step(24003, "50")) })

lessonOfLevel(11004, 22001, "idle+yard_rests", {
    hand(LOWER_RIGHT, step(22003, "53;2")),
    hand(UPPER_RIGHT, step(22004, "54")),
    hand(LOWER_RIGHT, step(22005, "102;2")),
    hand(UPPER_RIGHT, step(22006, "103")),
})

lessonOfLevel(11005, 23001, "idle+weapons_rest", {
    hand(LOWER_RIGHT, step(23003, "53;27")),
    hand(UPPER_RIGHT, step(23004, "57")),
})

-- ---- The world without a radar, and what the tips of ConfGuideTips start

lesson({ type = ASKED_FOR }, { story(30001) })
lesson({ type = ASKED_FOR }, { hand(UPPER_RIGHT, step(31001, "2;2")), hand(LOWER_RIGHT, step(31002, "58;32")) })
lesson({ type = ASKED_FOR }, { hand(UPPER_RIGHT, step(32001, "2;3")), hand(LOWER_RIGHT, step(32002, "58;14")) })
lesson({ type = ASKED_FOR }, { hand(UPPER_RIGHT, step(33001, "2;2")), hand(LOWER_RIGHT, step(33002, "58;33")) })

return rows
