-- Defines the global tables that the core reads.
TemplateData = { ConfFilterMsgId = { size = 1, { sn = 4999 } } }
