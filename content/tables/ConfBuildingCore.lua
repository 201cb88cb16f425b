-- Three cores of one kind in a tower give it the trait of their lowest star: row traitsId + star of ConfBuildingCoreTraits.
return {
    { sn = 1, name = "Frost core", quality = 3, type = 1, initStar = 1, traitsId = 10, traitsIdGrowStep = 1 },
    { sn = 2, name = "Storm core", quality = 3, type = 2, initStar = 1, traitsId = 20, traitsIdGrowStep = 1 },
    { sn = 3, name = "Mind core", quality = 4, type = 3, initStar = 1, traitsId = 30, traitsIdGrowStep = 1 },
}
