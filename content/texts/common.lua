return {
    ok = "OK",
}
