-- Looking at another city.
return {
    check_information = "Player card",
    back_home = "Home",
}
