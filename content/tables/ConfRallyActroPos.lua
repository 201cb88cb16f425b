-- The guards of a flag stand in two rows, before and behind its pole.
local rows = {}
for _, yard in ipairs(require "tables.ConfTroopActroPos") do rows[#rows + 1] = { sn = yard.sn, row = 2, line = 4, size = 34, orientation = yard.orientation } end
return rows
