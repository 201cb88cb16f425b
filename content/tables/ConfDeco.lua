return {
    { sn = 451001, gradeID = 1, name = "Founder's statue", gradeName = "Stone", grade = 1, level = 1, infoDesc = "Whoever began all this is forgotten. The statue is not.",
      buildingCsdImage = "4501", buildingClass = 14, buildingType1 = 45, buildingType2 = 1, width = 3, height = 3, hp = 500 },
}
