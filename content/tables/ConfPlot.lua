-- What is said in the tutorial, by the step of ConfGuide: a story, line by line, or the hint that goes with the hand.
local ADJUTANT = { name = "Lieutenant Mara Voss", figure = 1, seat = 1 }
local GENERAL = { name = "General Holt", figure = 2, seat = 2 }
local WARLORD = { name = "Warlord Krag", filename = "tutorial/warlord", seat = 2, color = 7 }
local HIGH, LOW = 0.8, 0.09             -- where a hint stands, as a part of the screen's height

-- A line is its speaker and up to three texts.
local stories = {
    [21001] = { { ADJUTANT, "The general will ask who is in command here. Please give me a name to tell him." } },
    [21003] = {
        { GENERAL, "Commander, you are the last officer I have, and this is the last harbour.", "Your headquarters is on its way by sea. Let us hope it gets through." },
    },
    [11003] = {
        { ADJUTANT, "We made it! Welcome to your base, Commander. I am your adjutant." },
        { WARLORD, "A tent on a beach? I have taken eleven islands. I will have this one by supper." },
        { ADJUTANT, "That was Krag, of the Iron Pact. We had better get to work." },
    },
    [12002] = { { ADJUTANT, "Mines and pumps work on while you are away.", "Now we need eyes. With a radar we can find Krag's outposts." } },
    [14000] = { { ADJUTANT, "The radar is up. Next, the headquarters: each of its levels allows new buildings." } },
    [15000] = {
        { ADJUTANT, "Commander, the radar shows an enemy outpost right off our coast!" },
        { GENERAL, "Then strike first. Train a squad of riflemen." },
    },
    [16000] = { { ADJUTANT, "The squad is ready. Let's pay that outpost a visit." } },
    [17000] = {
        { WARLORD, "One outpost! Enjoy it, Commander. I have a hundred more." },
        { GENERAL, "A fine first victory. Here are diamonds and steel, to make up for what the hurry cost you.", "Build up your base, and take the islands back." },
    },
    [17010] = {
        { WARLORD, "Was that all? Come again any time, Commander." },
        { GENERAL, "A battle lost is a lesson learned. Here are diamonds and steel.", "Fill up your squad, and show him who laughs last." },
    },
    [22002] = { { ADJUTANT, "Our army is growing. Put your yards into squads, and you can give each its own orders in a battle." } },
    [23002] = { { GENERAL, "Your weapon command can spend power to strengthen its strikes. Do that before a hard battle." } },
    [24002] = { { ADJUTANT, "Most buildings draw on our grid. When it is full, only battery houses let you build more." } },
    [25001] = { { ADJUTANT, "The clouds part! The better our radar, the further we look, and the loot grows with the distance." } },
    [30001] = { { ADJUTANT, "Without a radar we cannot see through these clouds. Build one at home, Commander." } },
}

local hints = {
    [12001] = { "Your gold mine has been busy. Tap its bubble.", HIGH },
    [13001] = { "Open the build menu.", HIGH },
    [13002] = { "Choose the radar.", HIGH },
    [13003] = { "This is a good place. Confirm it.", HIGH },
    [13004] = { "Tap the radar.", HIGH },
    [13005] = { "Building takes time, and we have none. Finish it now.", HIGH },
    [13006] = { "The general will make up for the diamonds.", LOW },
    [14002] = { "Tap your headquarters.", HIGH },
    [14003] = { "Upgrade it.", HIGH },
    [15004] = { "Troops gather in the assembly yard. Tap it.", HIGH },
    [15005] = { "Train a squad here.", HIGH },
    [15006] = { "Riflemen are cheap, and strong in numbers.", LOW },
    [15007] = { "Tap the assembly yard.", HIGH },
    [15008] = { "Krag will not wait for us. Finish their training now.", HIGH },
    [16002] = { "Open the world map.", HIGH },
    [16004] = { "There is the outpost. Tap it.", HIGH },
    [16011] = { "First, call in the bombers.", HIGH },
    [16012] = { "Have them strike this gun tower.", HIGH },
    [16013] = { "Now choose your riflemen.", HIGH },
    [16014] = { "Send them in here. They will find their targets.", HIGH },
    [16021] = { "Back to the base, Commander.", HIGH },
    [22003] = { "Tap the assembly yard.", HIGH },
    [22004] = { "Here you choose its squad.", HIGH },
    [23003] = { "Tap the weapon command.", HIGH },
    [23004] = { "Here you can strengthen your strikes, once the weapon command allows it.", HIGH },
    [24003] = { "This gauge shows the load of the grid.", HIGH },
    [31001] = { "Open the build menu.", HIGH },
    [31002] = { "The vehicle factory builds jeeps and tanks.", HIGH },
    [32001] = { "Open the build menu.", HIGH },
    [32002] = { "A cannon stops what drives.", HIGH },
    [33001] = { "Open the build menu.", HIGH },
    [33002] = { "The airfield builds what flies.", HIGH },
}

local rows = {}
for plot, lines in pairs(stories) do
    for order, line in ipairs(lines) do
        local row = { sn = plot * 10 + order, plotID = plot, order = order, content1 = line[2], content2 = line[3], content3 = line[4] }
        for field, value in pairs(line[1]) do row[field] = value end
        rows[#rows + 1] = row
    end
end
for plot, hint in pairs(hints) do rows[#rows + 1] = { sn = plot * 10, plotID = plot, name = hint[1], offsetPerY = hint[2] } end
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
