// The engine's own classes for the scripts, under the table "engine". Functions have the names that they have
// here; sizes, points and colours are tables ({x = 1, y = 2}, {r = 255, g = 0, b = 0}).
//
// A node made by a script lives to the end of the frame unless it was added somewhere or retained. A function
// that a node was given is let go with it.
#include "engine/files/Settings.h"
#include "engine/layout/Layout.h"
#include "engine/net/Http.h"
#include "engine/node/Actions.h"
#include "engine/node/Layer.h"
#include "engine/node/Particles.h"
#include "engine/node/Skeleton.h"
#include "engine/node/Sprite.h"
#include "engine/platform/Application.h"
#include "engine/script/Binder.h"
#include "engine/text/Label.h"
#include "engine/text/RichText.h"
#include "engine/widget/Controls.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollView.h"
#include "engine/widget/VideoPlayer.h"

namespace engine {

namespace {

using Name = const std::string&;

// Gives T::create a plain type without parameters, T* (), so that its address can be a template
// argument of fn() even where T::create has overloads or default arguments. Callable then takes it
// for a static function with a kCount of 0. Because the result has to convert to T*, a class that
// merely inherits a create() returning its base does not compile here.
template <class T>
T* create()
{
    return T::create();
}

// Scripts hear every touch phase through one function, by its name.
const char* phaseName(TouchPhase phase)
{
    // The order has to follow the values of TouchPhase from 0 to 3, because the phase itself is
    // the index. A phase added to the enum needs its name at the same place here.
    constexpr const char* kNames[] = {"began", "moved", "ended", "cancelled"};
    return kNames[static_cast<int>(phase)];
}

// `began` answers whether the node takes the touch; the function gets phase, x, y and the touch, for what asks for one.
Listener* listenToTouches(Node& node, ScriptFunction function, std::optional<bool> swallow)
{
    // The script's function is copied into each of the four handlers, so the listener keeps it for
    // as long as it keeps them.
    TouchListener* listener = TouchListener::create();
    // Left out by the script, swallow is false.
    listener->swallow = swallow.value_or(false);
    // Builds the handler for a phase that needs no answer. The handler keeps the bare pointer to
    // the phase's name, which is sound as long as hear() is given string literals: they last as
    // long as the program.
    const auto hear = [function](const char* phase) {
        return [function, phase](Touch* touch, Event*) { function(phase, touch->location().x, touch->location().y, touch); };
    };
    // Not made by hear(), since the result counts here: call<bool> turns what the script returns
    // into the answer that the other three phases do without. The values are the same four in the
    // same order, so one script function can serve all phases.
    listener->began = [function](Touch* touch, Event*) {
        return function.call<bool>("began", touch->location().x, touch->location().y, touch);
    };
    listener->moved = hear("moved");
    listener->ended = hear("ended");
    listener->cancelled = hear("cancelled");
    // The result goes back to the script, which can hand it to removeListener or switch it with
    // setEnabled.
    return node.addListener(listener);
}

// The function gets the key and whether it went down.
Listener* listenToKeys(Node& node, ScriptFunction function)
{
    // Both handlers share one script function and differ in the second value alone: true from
    // pressed, false from released. Unlike the touch handler for "began", neither takes an answer
    // from the script.
    KeyListener* listener = KeyListener::create();
    listener->pressed = [function](Key key, Event*) { function(key, true); };
    listener->released = [function](Key key, Event*) { function(key, false); };
    return node.addListener(listener);
}

// The constants in this file exist for their initialisers: at start-up each constructor puts a
// ScriptClassPart in place through addScriptClass, and the chained calls fill it. The constant
// holds no more than a reference to that part. The functions reach a Lua state later, through
// registerScriptModule. Object itself is not marked as counted, or it would become its own base.
const auto object =
    ScriptClass<Object>("engine", "engine.Object")
        .fn<&Object::retain>("retain")
        .fn<&Object::release>("release")
        .fn<&Object::referenceCount>("referenceCount")
        // False for nil and for an object that is gone.
        .fn<[](const ScriptValue& value) {
            // The parameter is a ScriptValue and not an Object&, which makes this a static
            // function; a method would answer nil with an argument error before getting here. With
            // obj:isAlive() there is one value, not more than the kCount of 1, so Static::first
            // gives 1 and the object is the argument. With engine.Object.isAlive(obj) the class
            // table comes first and the argument is found at 2. For a value of another kind get_if
            // gives null, hence false.
            const auto* held = std::get_if<ScriptObjectValue>(&value.data);
            return held && held->object;
        }>("isAlive");

// The only form in which scripts answer an event with a text.
const auto string =
    ScriptClass<StringObject>("engine", "engine.String").fn<&StringObject::create>("create").fn<&StringObject::text>("text");

// ---- The scene tree

const auto node =
    ScriptClass<Node>("engine", "engine.Node")
        .fn<&create<Node>>("create")
        .fn<overload<Node*>(&Node::addChild), overload<Node*, int>(&Node::addChild), overload<Node*, int, int>(&Node::addChild),
            overload<Node*, int, Name>(&Node::addChild)>("addChild")
        .fn<[](Node& self, std::optional<bool> cleanUp) { self.removeFromParent(cleanUp.value_or(true)); }>("removeFromParent")
        .fn<[](Node& self) { self.removeAllChildren(); }>("removeAllChildren")
        .fn<&Node::parent>("parent")
        .fn<&Node::children>("children")
        .fn<&Node::childByName>("childByName")
        .fn<&Node::childByTag>("childByTag")
        .fn<&Node::name>("name")
        .fn<&Node::setName>("setName")
        .fn<&Node::tag>("tag")
        .fn<&Node::setTag>("setTag")
        .fn<&Node::localZ>("localZ")
        .fn<&Node::setLocalZ>("setLocalZ")
        .fn<&Node::position>("position")
        .fn<overload<const Vec2&>(&Node::setPosition), overload<float, float>(&Node::setPosition)>("setPosition")
        .fn<&Node::setPositionX>("setPositionX")
        .fn<&Node::setPositionY>("setPositionY")
        .fn<&Node::scale>("scale")
        .fn<&Node::scaleX>("scaleX")
        .fn<&Node::scaleY>("scaleY")
        .fn<overload<float>(&Node::setScale), overload<float, float>(&Node::setScale)>("setScale")
        .fn<&Node::rotation>("rotation")
        .fn<&Node::setRotation>("setRotation")
        .fn<&Node::anchor>("anchor")
        .fn<&Node::setAnchor, [](Node& self, float x, float y) { self.setAnchor({x, y}); }>("setAnchor")
        .fn<&Node::contentSize>("contentSize")
        .fn<&Node::setContentSize, [](Node& self, float width, float height) { self.setContentSize({width, height}); }>("setContentSize")
        .fn<&Node::boundingBox>("boundingBox")
        .fn<&Node::toWorld>("toWorld")
        .fn<&Node::toNode>("toNode")
        .fn<&Node::isVisible>("isVisible")
        .fn<&Node::isShown>("isShown")
        .fn<&Node::setVisible>("setVisible")
        .fn<&Node::opacity>("opacity")
        .fn<&Node::setOpacity>("setOpacity")
        .fn<&Node::setPassOpacityOn>("setPassOpacityOn")
        .fn<&Node::color>("color")
        .fn<&Node::setColor>("setColor")
        // Once after a delay, or every so many seconds under a key.
        .fn<[](Node& self, std::function<void(float)> function, float delay, Name key) {
            // A method, so the node is value 1 and function, delay and key are values 2 to 4. None
            // of them is optional: a call without the key raises the argument error.
            self.scheduleOnce(std::move(function), delay, key);
        }>("scheduleOnce")
        .fn<[](Node& self, std::function<void(float)> function, Name key, std::optional<float> interval) {
            // The key comes before the interval here, while scheduleOnce has the delay before the
            // key. The interval has to stay last to be left out: node:schedule(f, "tick") passes
            // 0, node:schedule(f, "tick", 0.5) passes 0.5.
            self.schedule(std::move(function), key, interval.value_or(0));
        }>("schedule")
        .fn<[](Node& self, Name key) { self.unschedule(key); }>("unschedule")
        .fn<[](Node& self, Name key) { return self.isScheduled(key); }>("isScheduled")
        .fn<&Node::runAction>("runAction")
        .fn<&Node::stopAction>("stopAction")
        .fn<&Node::stopActionByTag>("stopActionByTag")
        .fn<&Node::stopAllActions>("stopAllActions")
        .fn<&Node::clone>("clone")
        .fn<&listenToTouches>("onTouches")
        .fn<&listenToKeys>("onKeys")
        .fn<&Node::removeListener>("removeListener");

// The type that onTouches and onKeys return.
const auto listener = ScriptClass<Listener>("engine", "engine.Listener").fn<&Listener::setEnabled>("setEnabled");

// A derived class declares its own create, because the one of its base would give an object of the
// base: Node's makes a plain Node.
const auto layer = ScriptClass<Layer>("engine", "engine.Layer").base<Node>().fn<&create<Layer>>("create");
const auto scene = ScriptClass<Scene>("engine", "engine.Scene").base<Node>().fn<&create<Scene>>("create");
// A colour is a table, as is the class in front of a ":" call. Static::first tells them apart with
// isScriptClassTable, so ColorLayer.create({r = 255, g = 0, b = 0}) has its arguments from 1 and
// ColorLayer:create(...) from 2.
const auto colorLayer =
    ScriptClass<ColorLayer>("engine", "engine.ColorLayer").base<Layer>().fn<[](const Color4B& color, std::optional<Size> size) {
        // Two calls instead of value_or, so that the size used when none is given remains the
        // choice of ColorLayer::create.
        return size ? ColorLayer::create(color, *size) : ColorLayer::create(color);
    }>("create");

// The number of values picks the create. Sprite.create() fits the first, as the second requires a
// path; Sprite.create("a.png") fits the second, as the first takes nothing. Sprite.create(nil)
// counts as the empty call: trailing nils beyond kCount are dropped, which leaves 0 conversions,
// and on equal terms the function listed first wins.
const auto sprite =
    ScriptClass<Sprite>("engine", "engine.Sprite")
        .base<Node>()
        .fn<&create<Sprite>, [](Name path) { return Sprite::create(path); }>("create")
        .fn<&Sprite::createWithFrame>("createWithFrame")
        .fn<[](Sprite& self, Name frame) { self.setSpriteFrame(frame); }>("setSpriteFrame")
        .fn<[](Sprite& self, Name path) { self.setTexture(path); }>("setTexture")
        .fn<&Sprite::setFlippedX>("setFlippedX")
        .fn<&Sprite::setFlippedY>("setFlippedY");

// There is no empty particle system for scripts: this create, under the same name as Node's,
// requires a path.
const auto particles =
    ScriptClass<ParticleSystem>("engine", "engine.ParticleSystem")
        .base<Node>()
        .fn<[](Name path) { return ParticleSystem::create(path); }>("create")
        .fn<&ParticleSystem::restart>("restart")
        .fn<&ParticleSystem::stop>("stop");

// Here too the path is required. Skeleton.create() finds 0 values where kRequired is 1, so
// dispatch raises the argument error with 0 found and 1 expected.
const auto skeleton =
    ScriptClass<Skeleton>("engine", "engine.Skeleton")
        .base<Node>()
        .fn<[](Name path) { return Skeleton::create(path); }>("create")
        .fn<&Skeleton::setAnimation>("setAnimation")
        .fn<&Skeleton::hasAnimation>("hasAnimation")
        .fn<&Skeleton::setTimeScale>("setTimeScale");

// ---- What is kept of pictures. A frame or a picture that is asked for again is loaded again.

const auto frameCache =
    ScriptClass<FrameCache>("engine", "engine.FrameCache").fn<[](Name list) { FrameCache::instance().removeList(list); }>("removeList");

// The instance is asked for inside the lambda, at the time of the script's call. Asking for it in
// the declaration would create or use the cache while the program's constants are still being
// initialised.
const auto textureCache =
    ScriptClass<TextureCache>("engine", "engine.TextureCache").fn<[] { TextureCache::instance().removeUnused(); }>("removeUnused");

// ---- Texts

const auto label =
    ScriptClass<Label>("engine", "engine.Label")
        .base<Node>()
        .fn<[](Name text, std::optional<std::string> font, std::optional<float> size) {
            // The text alone is enough: kRequired is the position of the last parameter that is
            // not optional, here 1 of 3. The font comes before the size, the other way round than
            // in RichText's pushText.
            return Label::create(text, font.value_or(""), size.value_or(Label::kDefaultFontSize));
        }>("create")
        .fn<&Label::text>("text")
        .fn<&Label::setText>("setText")
        .fn<&Label::setFontName>("setFontName")
        .fn<&Label::fontSize>("fontSize")
        .fn<&Label::setFontSize>("setFontSize")
        .fn<&Label::setTextColor>("setTextColor")
        .fn<&Label::setDimensions>("setDimensions")
        .fn<[](Label& self, const Color4B& color, std::optional<int> width) {
            // The colour is required; a width that is left out becomes the label's own default.
            self.enableOutline(color, width.value_or(Label::kDefaultOutline));
        }>("enableOutline")
        .fn<[](Label& self, std::optional<Color4B> color) { self.enableShadow(color.value_or(Color4B{0, 0, 0, 255})); }>("enableShadow")
        .fn<&Label::disableEffects>("disableEffects");

// Elements are appended one at a time through push(), so the order of the script's calls is the
// order in which the text receives them.
const auto richText =
    ScriptClass<RichText>("engine", "engine.RichText")
        .base<Widget>()
        .fn<&create<RichText>>("create")
        .fn<[](RichText& self, Name text, std::optional<Color3B> color, std::optional<float> size, std::optional<std::string> font) {
            // Scripts give colour, size, font; makeText takes the font before the size, so the two
            // change places here. Without a colour the text is white. The plain 0 and 255 are
            // fixed, with no argument through which a script could change them.
            self.push(RichElement::makeText(
                0, color.value_or(Color3B{255, 255, 255}), 255, text, font.value_or(""), size.value_or(Label::kDefaultFontSize)));
        }>("pushText")
        .fn<[](RichText& self, Name frame) {
            // For an image the element's text field carries the name of the frame. Fields that are
            // not set here keep the defaults of RichElement.
            RichElement element;
            element.kind = RichElement::Kind::Image;
            element.text = frame;
            self.push(element);
        }>("pushImage")
        .fn<[](RichText& self) {
            // The kind says it all; the other fields stay at their defaults.
            RichElement element;
            element.kind = RichElement::Kind::NewLine;
            self.push(element);
        }>("pushNewLine")
        .fn<&RichText::clearElements>("clearElements")
        .fn<&RichText::setFitsContent>("setFitsContent")
        .fn<&RichText::setVerticalSpace>("setVerticalSpace")
        .fn<&RichText::formatNow>("formatNow");

// ---- Widgets

const auto widget =
    ScriptClass<Widget>("engine", "engine.Widget")
        .base<Node>()
        .fn<&create<Widget>>("create")
        .fn<&Widget::isTouchEnabled>("isTouchEnabled")
        .fn<&Widget::setTouchEnabled>("setTouchEnabled")
        .fn<&Widget::setSwallowTouches>("setSwallowTouches")
        .fn<&Widget::onClick>("onClick")
        .fn<[](Widget& self, ScriptFunction function) {
            // The function gets the widget first and then the name of the phase, unlike that of
            // Node's onTouches, which gets the phase first and the coordinates after it. A script
            // that needs the place asks the sender for touchBeganPosition or touchEndedPosition.
            self.onTouch([function](Widget* sender, TouchPhase phase) { function(sender, phaseName(phase)); });
        }>("onTouch")
        .fn<&Widget::isHighlighted>("isHighlighted")
        .fn<&Widget::setHighlighted>("setHighlighted")
        .fn<&Widget::isEnabled>("isEnabled")
        .fn<&Widget::setEnabled>("setEnabled")
        .fn<&Widget::restWhile>("restWhile")
        .fn<&Widget::isBright>("isBright")
        .fn<&Widget::setBright>("setBright")
        .fn<&Widget::touchBeganPosition>("touchBeganPosition")
        .fn<&Widget::touchEndedPosition>("touchEndedPosition")
        .fn<&Widget::hitTest>("hitTest")
        .fn<[](Widget&, bool) {}>("setCellTouchEnabled") // nobody asks for it
        .fn<&Widget::onTouchBegan>("onTouchBegan")
        .fn<&Widget::onTouchMoved>("onTouchMoved")
        .fn<&Widget::onTouchEnded>("onTouchEnded")
        .fn<&Widget::onTouchCancelled>("onTouchCancelled");

// ScrollView names Panel as its base, and ListView and PageView name ScrollView, so a change to
// setClipping concerns those as well.
const auto panel =
    ScriptClass<Panel>("engine", "engine.Panel").base<Widget>().fn<&create<Panel>>("create").fn<&Panel::setClipping>("setClipping");

// As with Sprite, one create without arguments and one with a name, told apart by the number of
// values. Default arguments are not part of a member pointer's type; the lambda around setSliced
// fixes the script's call at exactly one bool.
const auto imageView =
    ScriptClass<ImageView>("engine", "engine.ImageView")
        .base<Widget>()
        .fn<&create<ImageView>, [](Name frame) { return ImageView::create(frame); }>("create")
        .fn<&ImageView::loadTexture>("loadTexture")
        .fn<&ImageView::textureSize>("textureSize")
        .fn<&ImageView::setIgnoresContentSize>("setIgnoresContentSize")
        .fn<[](ImageView& self, bool sliced) { self.setSliced(sliced); }>("setSliced");

const auto button =
    ScriptClass<Button>("engine", "engine.Button")
        .base<Widget>()
        .fn<[](std::optional<std::string> normal, std::optional<std::string> pressed, std::optional<std::string> disabled) {
            // All three names are optional, so kRequired is 0 and this one function serves
            // Button.create() as well as Button.create("up.png"). Names left out arrive as empty
            // texts.
            return Button::create(normal.value_or(""), pressed.value_or(""), disabled.value_or(""));
        }>("create")
        .fn<&Button::loadTextures>("loadTextures")
        .fn<&Button::title>("title")
        .fn<&Button::setTitle>("setTitle")
        .fn<&Button::setTitleColor>("setTitleColor")
        .fn<&Button::setTitleSize>("setTitleSize")
        .fn<&Button::setZoomOnPress>("setZoomOnPress")
        .fn<[](Button& self, bool sliced) { self.setSliced(sliced); }>("setSliced");

// Pictures come through loadTextures and not through create: CheckBox.create("box.png") raises the
// argument error, with 1 value found and 0 expected.
const auto checkBox =
    ScriptClass<CheckBox>("engine", "engine.CheckBox")
        .base<Widget>()
        .fn<&create<CheckBox>>("create")
        .fn<&CheckBox::loadTextures>("loadTextures")
        .fn<&CheckBox::isSelected>("isSelected")
        .fn<&CheckBox::setSelected>("setSelected")
        .fn<&CheckBox::onChange>("onChange");

// percent and setPercent are declared here and again for Slider, because the two classes have no
// more than Widget in common.
const auto loadingBar =
    ScriptClass<LoadingBar>("engine", "engine.LoadingBar")
        .base<Widget>()
        .fn<&create<LoadingBar>>("create")
        .fn<&LoadingBar::loadTexture>("loadTexture")
        .fn<&LoadingBar::percent>("percent")
        .fn<&LoadingBar::setPercent>("setPercent");

// onChange is bound without a lambda in between, so the values that the script's function gets
// follow from the parameter type of Slider::onChange. Changing that type changes what scripts
// receive.
const auto slider =
    ScriptClass<Slider>("engine", "engine.Slider")
        .base<Widget>()
        .fn<&create<Slider>>("create")
        .fn<&Slider::loadTextures>("loadTextures")
        .fn<&Slider::percent>("percent")
        .fn<&Slider::setPercent>("setPercent")
        .fn<&Slider::onChange>("onChange");

// Not related to EditBox except through Widget: a function added to one of them does not appear in
// the other.
const auto textField =
    ScriptClass<TextField>("engine", "engine.TextField")
        .base<Widget>()
        .fn<&create<TextField>>("create")
        .fn<&TextField::text>("text")
        .fn<&TextField::setText>("setText")
        .fn<&TextField::setPlaceholder>("setPlaceholder")
        .fn<&TextField::setMaxLength>("setMaxLength")
        .fn<&TextField::setPassword>("setPassword");

// The size is required and the background becomes an empty text when left out. Both parameters are
// converted to native values before the call; the reference to the size points to the copy that
// Invoke::run keeps until create returns.
const auto editBox =
    ScriptClass<EditBox>("engine", "engine.EditBox")
        .base<Widget>()
        .fn<[](const Size& size, std::optional<std::string> background) { return EditBox::create(size, background.value_or("")); }>(
            "create")
        .fn<&EditBox::text>("text")
        .fn<&EditBox::setText>("setText")
        .fn<&EditBox::setPlaceholder>("setPlaceholder")
        .fn<&EditBox::setMaxLength>("setMaxLength")
        .fn<&EditBox::setFont>("setFont")
        .fn<&EditBox::setFontColor>("setFontColor");

// The base of ListView and PageView, so what is added here reaches both. Registration puts bases
// first, which for a list means Node, Widget, Panel, ScrollView and then ListView, whatever the
// order in this file.
const auto scrollView =
    ScriptClass<ScrollView>("engine", "engine.ScrollView")
        .base<Panel>()
        .fn<&create<ScrollView>>("create")
        .fn<&ScrollView::innerSize>("innerSize")
        .fn<&ScrollView::setInnerSize>("setInnerSize")
        .fn<&ScrollView::innerPosition>("innerPosition")
        .fn<&ScrollView::setInnerPosition>("setInnerPosition")
        .fn<&ScrollView::setDirection>("setDirection")
        .fn<&ScrollView::jumpToPercentVertical>("jumpToPercentVertical")
        .fn<&ScrollView::jumpToPercentHorizontal>("jumpToPercentHorizontal")
        .fn<&ScrollView::scrollToPercentVertical>("scrollToPercentVertical")
        .fn<&ScrollView::scrollToPercentHorizontal>("scrollToPercentHorizontal")
        .fn<&ScrollView::onScroll>("onScroll");

// Its methods require a ListView as their first value: Method asks scriptObject<ListView> for it,
// and a plain ScrollView gets the argument error.
const auto listView =
    ScriptClass<ListView>("engine", "engine.ListView")
        .base<ScrollView>()
        .fn<&create<ListView>>("create")
        .fn<&ListView::setItemModel>("setItemModel")
        .fn<&ListView::pushBackDefaultItem>("pushBackDefaultItem")
        .fn<&ListView::pushBackItem>("pushBackItem")
        .fn<&ListView::setItemMargin>("setItemMargin")
        .fn<&ListView::items>("items")
        .fn<&ListView::removeAllItems>("removeAllItems");

// onTurn comes in addition to the onScroll of its base ScrollView, which stays under its own name.
const auto pageView =
    ScriptClass<PageView>("engine", "engine.PageView")
        .base<ScrollView>()
        .fn<&create<PageView>>("create")
        .fn<&PageView::addPage>("addPage")
        .fn<&PageView::removeAllPages>("removeAllPages")
        .fn<&PageView::pageCount>("pageCount")
        .fn<&PageView::currentPage>("currentPage")
        .fn<&PageView::scrollToPage>("scrollToPage")
        .fn<&PageView::onTurn>("onTurn");

// create takes no arguments; the file is given afterwards with setFile.
const auto videoPlayer =
    ScriptClass<VideoPlayer>("engine", "engine.VideoPlayer")
        .base<Widget>()
        .fn<&create<VideoPlayer>>("create")
        .fn<&VideoPlayer::setFile>("setFile")
        .fn<&VideoPlayer::play>("play")
        .fn<&VideoPlayer::stop>("stop")
        .fn<&VideoPlayer::onEvent>("onEvent");

// ---- Layouts

const auto timeline =
    ScriptClass<Timeline>("engine", "engine.Timeline")
        .base<Action>()
        .fn<overload<int, bool>(&Timeline::play), overload<int, int, bool>(&Timeline::play), overload<Name, bool>(&Timeline::play)>("play")
        .fn<&Timeline::pauseAt>("pauseAt")
        .fn<&Timeline::pause>("pause")
        .fn<&Timeline::resume>("resume")
        .fn<&Timeline::isPlaying>("isPlaying")
        .fn<&Timeline::hasAnimation>("hasAnimation")
        .fn<&Timeline::duration>("duration")
        .fn<&Timeline::setTimeSpeed>("setTimeSpeed")
        .fn<&Timeline::setLastFrameCallback>("setLastFrameCallFunc");

// Whether such a function is called on the class or on an object follows from its native
// declaration: Callable treats a pointer to a non-static member as a method and a plain function
// pointer as static. Making a member static, or the reverse, changes how scripts have to call it.
const auto layouts =
    ScriptClass<LayoutLoader>("engine", "engine.LayoutLoader")
        .fn<&LayoutLoader::load>("load")
        .fn<&LayoutLoader::timeline>("timeline")
        .fn<&LayoutLoader::runningTimeline>("runningTimeline")
        .fn<&LayoutLoader::layOutAgain>("layOutAgain");

// ---- Actions

const auto action =
    ScriptClass<Action>("engine", "engine.Action")
        .fn<&Action::setTag>("setTag")
        .fn<&actions::delay>("delay")
        .fn<&actions::call>("call")
        .fn<&actions::sequence>("sequence")
        .fn<&actions::spawn>("spawn")
        .fn<&actions::repeatForever>("repeatForever")
        .fn<[](Action* what, int times) { return actions::repeat(what, times); }>("repeat")
        .fn<overload<float, const Vec2&>(&actions::moveTo)>("moveTo")
        .fn<overload<float, float>(&actions::scaleTo), overload<float, float, float>(&actions::scaleTo)>("scaleTo")
        .fn<&actions::fadeTo>("fadeTo")
        .fn<&actions::fadeIn>("fadeIn")
        .fn<&actions::fadeOut>("fadeOut")
        .fn<&actions::tintTo>("tintTo")
        .fn<&actions::bezierTo>("bezierTo")
        .fn<&actions::value>("value")
        .fn<&actions::progressTo>("progressTo")
        // The curve by its number; see Easing.h.
        .fn<&actions::eased>("eased")
        .fn<&actions::show>("show")
        .fn<&actions::hide>("hide")
        .fn<&actions::removeSelf>("removeSelf");

// ---- What is kept from start to start, under names that the game shares

// Where an earlier version has left the login, the scripts have entries of their own.
std::string scriptKey(Name key) { return key == "username" || key == "password" ? "script_" + key : key; }

// One lambda for each pair of type and function. It captures nothing, which is what lets it be a
// template argument of fn(). Without a second argument the fallback is Value(): false, 0 or an
// empty text. So getInt("coins") asks for "coins" with 0, and getText("username") asks for
// "script_username" with "".
template <class Value, auto function>
constexpr auto read = [](Name key, std::optional<Value> otherwise) { return function(scriptKey(key), otherwise.value_or(Value())); };
// Has to pass the key through scriptKey just as read does; otherwise a script would not find again
// what it stored as "username" or "password". The value is required, and the script gets no
// result.
template <class Value, auto function>
constexpr auto write = [](Name key, const Value& value) { function(scriptKey(key), value); };

// With void as its type the part has neither a type tag nor an instance check, so the functions
// are called on the table. The name of the function picks the stored type, as a Lua number does
// not tell an int from a float.
const auto store =
    ScriptClass<void>("engine", "engine.Settings")
        .fn<read<bool, &settings::getBool>>("getBool")
        .fn<read<int, &settings::getInt>>("getInt")
        .fn<read<float, &settings::getFloat>>("getFloat")
        .fn<read<std::string, &settings::getText>>("getText")
        .fn<write<bool, &settings::setBool>>("setBool")
        .fn<write<int, &settings::setInt>>("setInt")
        .fn<write<float, &settings::setFloat>>("setFloat")
        .fn<write<std::string, &settings::setText>>("setText")
        .fn<&settings::flush>("flush");

// ---- The rest

const auto touch = ScriptClass<Touch>("engine", "engine.Touch").fn<&Touch::id>("id").fn<&Touch::location>("location");
// Declared without functions. The touch and key handlers above do not hand their event on to
// scripts either.
const auto event = ScriptClass<Event>("engine", "engine.Event");

// What leads back, on a phone and on a keyboard.
const auto key = ScriptClass<void>("engine", "engine.Key").value("Back", Key::Back).value("Escape", Key::Escape);

// A static function, since its first parameter is a text and not an Application&. The instance is
// looked up at each call and used at once, so the application has to exist before a script copies
// anything.
const auto application = ScriptClass<Application>("engine", "engine.Application")
                             .fn<[](Name text) { Application::instance()->copyToClipboard(text); }>("copyToClipboard");

} // namespace

} // namespace engine
