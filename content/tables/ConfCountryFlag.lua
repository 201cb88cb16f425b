return {
    { sn = 1, localeId = "DEFAULT", country = "World", flagName = "flag_default.png", localeMatcher = "" },
}
