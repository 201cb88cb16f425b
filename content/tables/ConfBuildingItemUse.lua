-- Which item may be used on which building types, and in what state they must be.
local AT_WORK, IDLE, RESEARCHING = 1, 2, 3
local RESEARCH_AGENCY, COLLECTOR = 5, 10

local function typesOf(class)
    local types, listed = {}, {}
    for _, row in ipairs(require "tables.ConfBuilding") do
        if not listed[row.buildingType1] and (not class or row.buildingClass == class) then
            listed[row.buildingType1] = true
            table.insert(types, row.buildingType1)
        end
    end
    return table.concat(types, ",")
end

return {
    { sn = 20001, buildingState = AT_WORK, buildingType = typesOf() },
    { sn = 20002, buildingState = AT_WORK, buildingType = typesOf() },
    { sn = 20003, buildingState = AT_WORK, buildingType = typesOf() },
    { sn = 20011, buildingState = RESEARCHING, buildingType = tostring(RESEARCH_AGENCY) },
    { sn = 20021, buildingState = IDLE, buildingType = typesOf(COLLECTOR), showTime = true },
}
