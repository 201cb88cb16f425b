// Screens from layout files. Children keep their order in the file; every node passes its opacity on; each root,
// nested ones too, has a timeline of its own that stands still until it is told to play.
//
// A file is JSON: {"root": node, "sheets": ["a.plist"...], "timeline": {...}}. Colours are [r,g,b] or [r,g,b,a].
//
// kind            keys beside those of every node
// node
// sprite          image
// image           image slice insets[x,y,w,h]
// text            text font fontsize textcolor outline outlinecolor shadow shadowx shadowy shadowblur glow
// bitmaptext        align(left,center,right) valign(top,center,bottom); w wraps
// button          image pressed disabled slice insets zoom; its title: the keys of a text
// panel           clip
// widget
// field           maxlength password placeholder, and the keys of a text
// check           image cross selected
// slider          image progress ball percent
// bar             image slice insets direction(left,right: the side that stays) percent
// scroll list     clip direction(vertical,horizontal,both,none) innerw innerh
// pages             the same; the widgets in a list are its items, those in pages its pages
// particles       file
// layout          file: another layout, whose root this node is
//
// every node      name tag z x y w h ax ay sx sy rotation skewx skewy opacity(0..255) color visible children[...]
//                 place {left right top bottom: points to the parent's edges; px py pw ph: parts of its size, 0..1}
// every widget    touch swallow enabled
//
// timeline        length, animations {name: [first, last]}, tracks [{node: "path.of.names", property, keys}]
//   keys          [frame, value] or [frame, value, ease]; see engine/base/Easing.h for the numbers
//   property      x y scale scalex scaley rotation skewx skewy opacity color, gliding; visible image, jumping
#pragma once

#include "engine/layout/Timeline.h"
#include "engine/node/Node.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {

class LayoutLoader {
public:
    // A fresh tree each time; null when the file is missing or broken.
    static Node* load(const std::string& path);
    // From the file's bytes; the path still names the layout to whoever puts texts into it.
    static Node* loadBytes(std::string_view bytes, const std::string& path);
    // Null when the file has none.
    static Timeline* timeline(const std::string& path);
    static Timeline* timelineFromBytes(std::string_view bytes, const std::string& path);
    // The one that runs on this node, or null.
    static Timeline* runningTimeline(Node* node);

    // Runs for every tree made, nested ones too, with the path of its file.
    static void setCreatedCallback(std::function<void(const std::string&, Node*)> callback);
    // Places and stretches the children by their layout data, after the node's size was set.
    static void layOutAgain(Node* root);
};

} // namespace engine
