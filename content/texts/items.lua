-- Names of currencies, and how numbers and levels are written.
return {
    currency_1 = "Diamonds",
    currency_2 = "Diamonds",
    currency_3 = "Gold",
    currency_4 = "Oil",
    currency_5 = "Steel",
    currency_6 = "Crystal",
    currency_7 = "Power",
    currency_1001 = "Sea gold",
    currency_1002 = "Sea oil",
    common_x_num = "x %d",
    common_lv_format = "Level %d",
}
