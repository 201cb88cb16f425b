-- Who may do what in a league, as the server has it. The first row has the headings; below it a number is a check box.
local rows = {}
for sn, row in ipairs {
    "Right, Leader, Deputy, Marshal, Others",
    "Sign in, 1, 1, 1, 1",
    "Invite and accept, 1, 1, 1, 0",
    "Notices and mail, 1, 1, 1, 0",
    "Edit and advertise, 1, 1, 1, 0",
    "Remove lower ranks, 1, 1, 1, 0",
    "Promote up to, Leader, Deputy, Marshal, -",
    "Hand over the lead, 1, 0, 0, 0",
    "Impeach the leader, 0, 1, 1, 1",
} do
    rows[sn] = { sn = sn, row = row }
end
return rows
