-- The back key. What lies uppermost takes a step back; where there is nothing to go back from, the game asks whether to leave it.
return function(key, pressed)
    if not pressed or key ~= engine.Key.Back and key ~= engine.Key.Escape then return end
    local manager, layers = varn.ModuleManager:Instance(), varn.LayerManager:Instance()
    if not manager or manager:goBack() then return end
    layers:onBackCancle()           -- another question may have taken the last one's place unanswered
    layers:onBack()
end
