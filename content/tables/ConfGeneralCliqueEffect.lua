local IRON_COMPANY = 1

return {
    { sn = 1, type = IRON_COMPANY, minlevel = 2, maxlevel = 9, heroid = require("tables.ConfGeneral").snOf "Iron Company", star = 1 },
}
