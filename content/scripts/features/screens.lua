-- The core asks for a screen that is not shown yet.
local on, modules = require "on", require "modules"

on("showModuleHOOK", function(question) return modules.show(question.moduleId) end)
