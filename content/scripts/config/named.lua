-- Makes a table of rows that other tables name: { "name", field = value, ... }. A row without an sn gets the next after
-- its predecessor's. rows.snOf(name) answers one sn, rows.listOf(name, ...) the text of a list field.
return function(entries)
    local rows, sns = {}, {}
    for i, entry in ipairs(entries) do
        local row = { sn = i > 1 and rows[i - 1].sn + 1 or 1 }
        for field, value in pairs(entry) do
            if type(field) == "string" then row[field] = value end
        end
        rows[i], sns[entry[1]] = row, row.sn
    end

    function rows.snOf(name) return assert(sns[name], "no row is named " .. tostring(name)) end
    function rows.listOf(...)
        local list = {}
        for i, name in ipairs { ... } do list[i] = rows.snOf(name) end
        return table.concat(list, ",")
    end
    return rows
end
