-- The lines that triggers draw between units: lightning, and a beam that binds.
return {
    { sn = 1, duration = 300, isLinkedAfterDeath = true, colorR = 0.65, colorG = 0.9, colorB = 1, colorA = 1 },
    { sn = 2, duration = 1500, colorR = 0.7, colorG = 0.55, colorB = 1, colorA = 0.8 },
}
