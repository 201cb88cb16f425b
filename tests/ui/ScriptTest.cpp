// What the scripts may call of panels, layers and drawing nodes, in the game's own script state.
#include "tests/ui/UiTest.h"

namespace varn {

using ScriptTest = test::UiTest;

// Looks up each name in the class's table in the script state and collects those that are no
// function, so a failure lists all that a class lacks at once. The lookup follows metatables, so
// an inherited function such as addChild counts too.
TEST_F(ScriptTest, EveryNameIsThere)
{
    struct {
        const char* type;
        // Names are split at spaces, and neighbouring literals are glued together: a piece that is
        // followed by another must end with a space, or two names become one. The spelling has to
        // match what scripts call, letter for letter.
        const char* names;
    } const classes[] = {
        {"BaseUIModule",
         "create clearEvent doNormalPanelInit getBgNode getCSBNode getContentNode getModuleType setModuleType listResponder show remove "
         "onFadeInOver onFadeOutOver playNormaPanelFadeInAni playNormaPanelFadeOutAni setEventEnabled addChild"},
        {"BaseTabsUIModule", "showTab getTabIndex getModuleType"},
        {"ModuleManager",
         "Instance addLogicModule addSceneModule creatLogicModule createNORemoveModule createSceneModule destoryNOTRemoveModule "
         "destorySpecialModule enterScene getBuildingInfoModule getCurrentModule getFaceName getModule getModuleTypeBelong getPreModule "
         "getSceneModule getTipsPanelTradeModule isHaveModuleShowOnMainFace isModuleShow playBattleReport pushModuleType removeAllModules "
         "removeModule removeModuleIndex removeNormalModules setTipsPanelTradeModule showArmyProduce showArmyProduceChange "
         "showBuildingInfoModule showModule showNORemoveModule showNotice showWaitModule showWaitModuleByNetFunc showTechUpgradeModule "
         "showBuildingBuildMenu createTechItem cleanDatas"},
        {"TechModule", "showTab"},
        {"TechItem", "addChild"},
        {"BuildingItem", "getCSBNode"},
        {"WorldCityMenuUi", "onBtnSpeedUp onBtnItemSpeedUp onBtnCloud"},
        {"FuncRef", "doFunc"},
        {"GameLayer",
         "create onETouchBegan onETouchMoved onETouchEnded onETouchCancelled removeOneTouchEvent removeMultiTouchEvent setMultiTouch "
         "setEventEnabled setEventSwallow setChildrenEventEnabled"},
        {"DragLayer",
         "create isInRect onDragBegan onDragMove onDragEnd onDragCancel process setDragBeginData setDragData setDragPosition setDragRange "
         "setDragRect setDragSize setDragWithInertance clearDragInertance setInertance setMoveRate validDragPosition"},
        {"DragNode",
         "create getDragRange isInRect isInBigRect onDragBegan onDragMove onDragEnd onDragCancel setDragData setDragPosition setDragRange "
         "setDragSize startDrag stopDrag validDragPosition"},
        {"InteractLayer",
         "create init isLocked clearMultiTouches2Lua onTouched onLongTap onMultiTouchesBegan onMultiTouchesMoved onMultiTouchesEnded "
         "onMultiTouchesCancelled setDragData setScaleRange setMoveRate setEventSwallow"},
        {"CSBAnimation", "new create play stop onEnd isRunning getNode"},
        {"CsbCache", "Instance new addCsb removeCsb isCsbCached clearAll dumpAllCache"},
        {"CustomShaderManager", "Instance new init getShader"},
        {"TexturedRing",
         "new create init initWithTexture buildGeometry onDraw getTexture setTexture getBlendFunc setBlendFunc getStrokeScale "
         "setStrokeScale getIsTextureRepeated setIsTextureRepeated"},
        {"SpriteEx", "new create setTextureOffset setFlippedX"},
        {"RichTextEx", "new create enableOutline removeAllElement adaptRenderers pushText"},
        {"ParticleEmitter", "new Create initWithFrame stop"},
    };
    // An empty answer means that nothing is missing. The names stand between single quotes in the
    // chunk, so they must not contain one.
    for (const auto& [type, names] : classes)
        EXPECT_EQ(script(std::string("local missing = '' for name in ('") + names + "'):gmatch('%S+') do if type(varn." + type +
                         "[name]) ~= 'function' then missing = missing .. name .. ' ' end end return missing"),
                  "")
            << type;
}

// Each chunk is run as a script and its result compared as text; nil reads as an empty string.
// Cases that expect "" therefore mostly check that odd arguments, such as a nil module or a nil
// touch, are accepted.
TEST_F(ScriptTest, CallsDoWhatTheySay)
{
    // The drag layer cuts 12.7 and -3.9 towards zero, to 12 and -3. With its size of 20 by 10 it
    // ends at (32, 7), and that corner still counts as inside. validDragPosition() changes the
    // table it is given: 99 is held to the upper limit of 50, while 0.5 is not rounded.
    struct {
        // A map of 2000 by 1500 in a view of 1136 by 640 can go no further than 1136 - 2000 = -864
        // and 640 - 1500 = -860. At half scale it is 1000 by 750: the height allows -110, while
        // the width is less than the view's and x goes to 0. The "+ 0" there turns a minus zero
        // into a plain one.
        const char* chunk;
        // An animation takes its node along when the script's last reference is collected, so a
        // script must hold it for as long as it should be seen. A ring is 16 wider than twice its
        // first number, 216 for 100 and 116 for 50. An outline of 3 adds 3 on both sides, hence 6.
        const char* answer;
    } const cases[] = {
        {"return varn.BaseUIModule:create():getModuleType() .. ' ' .. varn.BaseUIModule:create(130):getModuleType()", "-1 130"},
        {"local own = varn.BaseUIModule:create(130) own:doNormalPanelInit() own:doNormalPanelInit() own:clearEvent()"
         "manager:addLogicModule(own, 130, varn.LayerManager:Instance():getPanelLayer())"
         "local found = manager:getModule(130) == own own:playNormaPanelFadeOutAni(true)"
         "return tostring(found) .. #own:children() .. tostring(manager:isModuleShow(130)) .. tostring(own:getBgNode('x'))",
         "true1falsenil"},
        {"manager:addLogicModule(nil, 130, nil) return manager:getBuildingInfoModule()", ""},
        {"local packs = manager:showModule(136) packs:showTab(2) return packs:getTabIndex()", "2"},
        {"local trade = manager:showModule(804) manager:setTipsPanelTradeModule(trade) local same = manager:getTipsPanelTradeModule() == trade "
         "trade:remove() return tostring(same) .. tostring(manager:getTipsPanelTradeModule())",
         "truenil"},
        {"local layer = varn.DragLayer:create() layer:setDragData({ x = -50, y = -50, width = 100, height = 100 }, { width = 20, height = 10 })"
         "layer:setDragPosition({ x = 12.7, y = -3.9 }) local valid = { x = 0.5, y = 99 } layer:validDragPosition(valid)"
         "return table.concat({ layer:position().x, layer:position().y, valid.x, valid.y, tostring(layer:isInRect({ x = 32, y = 7 })) }, ' ')",
         "12 -3 0.5 50 true"},
        {"local map = varn.InteractLayer:create() map:setDragData(2000, 1500, 0, 0, 1) map:setDragPosition({ x = -5000, y = -5000 })"
         "local before = map:position() map:setScale(0.5) return table.concat({ before.x, before.y, map:position().x + 0, map:position().y }, ' ')",
         "-864 -860 0 -110"},
        {"for _, class in ipairs({ varn.DragLayer, varn.DragNode, varn.InteractLayer }) do local node = class:create() "
         "node:onDragBegan(nil, nil) node:onDragMove(nil, nil) node:onDragEnd(nil, nil) node:onDragCancel(nil, nil) end "
         "local map = varn.InteractLayer:create() map:onMultiTouchesBegan() map:onMultiTouchesMoved() map:onMultiTouchesEnded() map:onLongTap(0)",
         ""},
        {"local parent, effect = engine.Node:create(), varn.CSBAnimation:create('csd/common/TipsPopup.csb') effect:play(0, true, parent)"
         "local playing = effect:getNode():parent() == parent effect = nil collectgarbage() return tostring(playing) .. #parent:children()",
         "true0"},
        {"varn.CsbCache:new():addCsb('csd/common/frame.csb') varn.CustomShaderManager:new() collectgarbage()"
         "local shaders = varn.CustomShaderManager:Instance()"
         "return tostring(varn.CsbCache:Instance():isCsbCached('csd/common/frame.csb') and shaders:getShader(2) ~= nil and shaders:getShader(3) == nil)",
         "true"},
        {"local ring = varn.TexturedRing:create(100, 50, 'common/red_128.png') local copy = varn.TexturedRing:new() copy:initWithTexture(50, 8, ring:getTexture())"
         "ring:setTexture(ring:getTexture()) ring:setBlendFunc({ src = 1, dst = 1 }) ring:onDraw({}, 0)"
         "return table.concat({ ring:contentSize().width, copy:contentSize().width, ring:getBlendFunc().dst, tostring(varn.TexturedRing:create(100, 3, ring:getTexture())) }, ' ')",
         "216 116 1 nil"},
        {"local text = varn.RichTextEx:create() text:pushText('Hello') local plain = text:contentSize().width "
         "text:enableOutline({ r = 0, g = 0, b = 0, a = 255 }, 3) text:adaptRenderers() local outlined = text:contentSize().width "
         "text:removeAllElement() return (outlined - plain) .. ' ' .. text:contentSize().width",
         "6 0"},
        {"local line = varn.SpriteEx:create('common/red_128.png') line:setTextureOffset({ x = 0.1, y = 0 }) return line:contentSize().width",
         "128"},
        {"return varn.ParticleEmitter:Create({ maxParticles = 5 }, nil)", ""},
    };
    for (const auto& [chunk, answer] : cases) {
        // All chunks share one script state, so they keep their values in locals; a global would
        // live on into the next case and keep its objects from being collected.
        EXPECT_EQ(script(chunk), answer) << chunk;
        // Collecting here releases what the chunk has dropped, and the frame after it runs without
        // those objects. A mistake in ownership then shows up at the case that caused it.
        script("collectgarbage()");
        step();
    }
}

// The touch that a script hears is the one that the layers' own functions take.
TEST_F(ScriptTest, TouchesCanBeHandedOn)
{
    // The pad is global because a later chunk reads its position; the table of functions can be
    // local, since the closure keeps it. The drag functions are taken from the layer itself and
    // called with the touch as it came. The pad covers the screen's 1136 by 640, so the finger
    // lands on it.
    script("pad = varn.DragLayer:create() varn.LayerManager:Instance():getGuideLayer():addChild(pad)"
           "pad:setDragData({ x = 0, y = 0, width = 300, height = 200 }, { width = 1136, height = 640 })"
           "local hear = { began = pad.onDragBegan, moved = pad.onDragMove, ended = pad.onDragEnd, cancelled = pad.onDragCancel }"
           "pad:onTouches(function(phase, x, y, touch) return hear[phase](pad, touch, nil) end, true)");
    events().touch(Phase::Began, {{1, {500, 300}}});
    // The finger moves by (40, 30), and the pad, which starts at the origin, may go as far as 300
    // by 200, so no limit cuts the way short.
    events().touch(Phase::Moved, {{1, {540, 330}}});
    events().touch(Phase::Ended, {{1, {540, 330}}});
    // Read without a step after the finger is lifted, so this is the drag alone, with no frame in
    // which the pad could glide on.
    EXPECT_EQ(script("return pad:position().x .. ' ' .. pad:position().y"), "40 30");
}

} // namespace varn
