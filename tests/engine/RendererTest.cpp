// What reaches OpenGL: merged calls, commands, clips, targets, a lost context.
#include "engine/node/Shapes.h"
#include "engine/render/Program.h"
#include "tests/support/EngineTest.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

constexpr Color4B kRed(255, 0, 0), kGreen(0, 255, 0), kBlue(0, 0, 255), kBlack(0, 0, 0), kWhite(255, 255, 255);

class RendererTest : public test::EngineTest {
protected:
    Renderer& renderer = Director::instance().renderer();

    Sprite* add(Node* parent, Texture* texture, const Vec2& position)
    {
        Sprite* sprite = Sprite::create(texture);
        sprite->setPosition(position);
        parent->addChild(sprite);
        return sprite;
    }
};

// Reads the target's only pixel when its turn to be drawn comes.
class PixelReader : public Node {
public:
    ENGINE_CREATE(PixelReader)
    uint8_t pixel[4] = {};
    void draw(Renderer& r, const AffineTransform&, uint32_t) override
    {
        r.addCommand(globalZ(), [this] { glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel); });
    }
};

} // namespace

// The pixel hit test's way of drawing: one node, moved so that the tested spot falls on the target's only pixel.
TEST_F(RendererTest, OnePixelTargetShowsTheSpotAndLeavesTheFrameAlone)
{
    // Left half red, then transparent but coloured, then nothing at all.
    Texture* texture = picture(30, 10, [](int x, int) { return x < 10 ? kRed : x < 20 ? Color4B(0, 0, 7, 0) : Color4B(0, 0, 0, 0); });
    Node* group = Node::create();
    group->setPosition(100, 100);
    scene->addChild(group);
    Sprite* sprite = add(group, texture, {-5, -5});
    sprite->setAnchor({0, 0});
    step();
    ASSERT_TRUE(shows({97, 97}, kRed));

    RenderTarget* target = RenderTarget::create(1, 1);
    PixelReader* reader = PixelReader::create();
    const auto hits = [&](const Vec2& spot) {
        const Vec2 place = sprite->position();
        sprite->setPosition(-spot);
        target->begin();
        sprite->visit(renderer, AffineTransform(), Node::kTransformChanged);
        reader->visit(renderer, AffineTransform(), Node::kTransformChanged);
        target->end();
        renderer.flush();
        sprite->setPosition(place);
        return std::any_of(std::begin(reader->pixel), std::end(reader->pixel), [](uint8_t byte) { return byte != 0; });
    };
    sprite->setBlend({GL_ONE, GL_ZERO});
    EXPECT_TRUE(hits({5, 5}));          // the place where it stands already
    EXPECT_TRUE(hits({15, 5}));
    EXPECT_FALSE(hits({25, 5}));
    EXPECT_FALSE(hits({31, 5}));
    step();
    EXPECT_TRUE(shows({97, 97}, kRed));
    EXPECT_TRUE(shows({1, 1}, kBlack));
}
