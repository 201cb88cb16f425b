// What it costs to open a screen again: its file is in memory, and its nodes are made anew.
#include "benchmarks/Bench.h"

#include "engine/layout/Layout.h"
#include "engine/node/Node.h"
#include "engine/render/Texture.h"

#include <rapidjson/document.h>

#include <cmath>
#include <string>

using namespace engine;

namespace {

// A list of fifty rows with a frame, a picture, two texts and a button each, as the content compiler writes them.
std::string listOfRows()
{
    std::string rows;
    for (int i = 0; i < 50; ++i) {
        const std::string number = std::to_string(i);
        rows += (i ? "," : "") + (R"({"kind":"node","name":"node_row_)" + number + R"(","x":0,"y":)" + std::to_string(i * 64)) +
                R"(,"w":640,"h":60,"children":[
{"kind":"image","name":"img_frame","image":"frame.png","slice":true,"insets":[12,12,8,8],"w":640,"h":60,"x":320,"y":30},
{"kind":"image","name":"img_icon","image":"icon.png","x":36,"y":30},
{"kind":"text","name":"txt_name","text":"Member )" +
                number + R"(","font":"font/default.ttf","fontsize":20,"textcolor":[240,232,210],"ax":0,"ay":0.5,"x":80,"y":38},
{"kind":"text","name":"txt_value","text":"12,500","font":"font/default.ttf","fontsize":18,"textcolor":[180,200,220],"outline":1,"outlinecolor":[20,30,40],"x":400,"y":30},
{"kind":"button","name":"btn_visit","image":"button.png","text":"Visit","fontsize":20,"slice":true,"insets":[12,12,8,8],"w":110,"h":44,"x":570,"y":30,"swallow":false}]})";
    }
    return R"({"root":{"kind":"node","name":"root","w":640,"h":3200,"children":[)" + rows + "]}}";
}

} // namespace

BENCH(layout, 4.0, "RapidJSON parsing the text of the same 300 nodes once")
{
    for (const char* name : {"frame.png", "icon.png", "button.png"}) {
        Texture* texture = Texture::create(Image::fromPixels(32, 32, std::vector<uint8_t>(32 * 32 * 4, 255)));
        FrameCache::instance().add(SpriteFrame::create(texture, {0, 0, 32, 32}), name);
    }
    const std::string bytes = listOfRows();
    const Node* first = LayoutLoader::loadBytes(bytes, "rows.csb");
    if (!first || first->childCount() != 50) return INFINITY;
    const auto ours = [&] {
        const double start = bench::cpuTime();
        LayoutLoader::loadBytes(bytes, "rows.csb");
        const double seconds = bench::cpuTime() - start;
        drainAutoreleasePool();
        return seconds;
    };
    const auto parse = [&] {
        const double start = bench::cpuTime();
        rapidjson::Document document;
        document.Parse(bytes.data(), bytes.size());
        return bench::cpuTime() - start;
    };
    return bench::ratioOfTimes(ours, parse, 300);
}
