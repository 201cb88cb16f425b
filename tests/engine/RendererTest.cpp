// What reaches OpenGL: merged calls, commands, clips, targets, a lost context.
#include "engine/base/Clock.h"
#include "engine/node/Shapes.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/text/Label.h"
#include "tests/support/EngineTest.h"
#include "host/visit/KeepLibraries.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

// Draws small scenes through the director's renderer and checks the pixels, draw calls and texture
// handles that result. Nodes go into the fixture's scene, step() runs frames and shows() compares
// single spots of the window. Two helper nodes do their own OpenGL work through addCommand, so it
// happens when the renderer reaches their turn in the queue and not while the nodes are visited.
// The two tests of render targets skip the scene for that part: they visit nodes by hand between
// begin() and end() and then flush the queue before they use what was read.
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
        // Queued rather than read at once, because the sprite visited just before is itself only
        // queued. The command holds this, so the reader has to live until the flush.
        r.addCommand(globalZ(), [this] { glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel); });
    }
};

// A square of 40 that draws itself: a strip from client arrays, with state of its own.
class Strip : public Node {
public:
    ENGINE_CREATE(Strip)
    bool init(const Color3B& tint, float z)
    {
        setColor(tint);
        setGlobalZ(z);
        setProgramState(ProgramState::create(ProgramCache::instance().get(kProgramPositionColor)));
        return true;
    }
    void draw(Renderer& r, const AffineTransform& transform, uint32_t) override
    {
        // The transform is copied because the command runs after draw() has returned. The arrays
        // below can be locals: OpenGL reads them during glDrawArrays, inside the same command.
        r.addCommand(globalZ(), [this, &r, transform] {
            // In this order the first triangle runs counterclockwise, so the strip survives the
            // culling it turns on itself.
            const float corners[] = {0, 0, 40, 0, 0, 40, 40, 40};
            const Color4B tint(color()), tints[] = {tint, tint, tint, tint};
            r.useProgram(*programState(), transform);
            // Blending and culling stay changed when the command ends. The renderer must set its
            // own state again for whatever comes next.
            r.setBlend({GL_ONE, GL_ZERO});
            r.setCullFace(true);
            r.setAttributes(Renderer::Position | Renderer::Color);
            glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, corners);
            glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, 0, tints);
            glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        });
    }
};

constexpr const char* kVertexText =
    "attribute vec4 a_position; attribute vec2 a_texCoord; uniform mat4 u_matrix; varying vec2 v_at;"
    "void main() { gl_Position = u_matrix * a_position; v_at = a_texCoord; }";

// The colour is a GLSL expression pasted into the fragment shader. It can use v_at and the
// uniforms declared here. The name turns up in the log when compiling fails.
ProgramState* shader(const std::string& color, const std::string& name = "test")
{
    return ProgramState::create(Program::create(
        kVertexText,
        "precision highp float; varying vec2 v_at; uniform sampler2D u_texture, u_other;"
        "uniform vec2 u_pair; uniform vec4 u_tint, u_time; void main() { gl_FragColor = " +
            color + "; }",
        name));
}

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
    // Moving the sprite by -spot puts that spot on the origin, the target's one pixel. The sprite
    // is visited with an identity transform, so the group's (100, 100) does not count, and its
    // place is put back afterwards for the next frame.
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
    // Copies the texels as they are. At x = 15 the alpha is 0 but blue is 7, and that must still
    // count as a hit; x = 25 is zero throughout, and 31 lies past the picture's width of 30.
    sprite->setBlend({GL_ONE, GL_ZERO});
    EXPECT_TRUE(hits({5, 5})); // the place where it stands already
    EXPECT_TRUE(hits({15, 5}));
    EXPECT_FALSE(hits({25, 5}));
    EXPECT_FALSE(hits({31, 5}));
    step();
    EXPECT_TRUE(shows({97, 97}, kRed));
    // The sprite was drawn near the origin for the target, and nothing of that may turn up in the
    // window.
    EXPECT_TRUE(shows({1, 1}, kBlack));
}

TEST_F(RendererTest, ATargetShowsItsPartOfTheWindowWithClipsInIt)
{
    Sprite* stencil = Sprite::create(picture(20, 64, kWhite));
    ClippingNode* clip = ClippingNode::create(stencil);
    // The middle of the target, which covers 200 to 264 by 100 to 164. The stencil is 20 wide and
    // the red picture 20 high, so only a square of 20 is left, on the target's pixels 22 to 42.
    clip->setPosition(232, 132);
    add(clip, picture(64, 20, kRed), {});

    std::vector<uint8_t> pixels(64 * 64 * 4);
    RenderTarget* target = RenderTarget::create(64, 64);
    target->setVirtualViewport({200, 100}, {0, 0, kWidth, kHeight}, {0, 0, kWidth, kHeight});
    target->begin({0, 0, 1, 1});
    clip->visit(renderer, AffineTransform(), Node::kTransformChanged);
    // Has to be queued before end(), while the target is still the one being drawn to.
    renderer.addCommand(0, [&] { glReadPixels(0, 0, 64, 64, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data()); });
    target->end();
    renderer.flush();

    // Four times as large, the target covers 112 to 368 by 32 to 288, and its red square 200 to
    // 280 by 120 to 200. The spots below lie a few points to either side of those edges.
    add(scene, Texture::create(Image::fromPixels(64, 64, pixels)), {240, 160})->setScale(4);
    step();
    show("target");
    for (const Vec2& inside : {Vec2(204, 124), Vec2(276, 196)}) EXPECT_TRUE(shows(inside, kRed));
    for (const Vec2& cleared : {Vec2(194, 160), Vec2(240, 206), Vec2(116, 36)}) EXPECT_TRUE(shows(cleared, kBlue));
}

TEST_F(RendererTest, SpritesOfOneTextureAreDrawnTogetherAndHiddenOnesNotAtAll)
{
    std::vector<size_t> calls;
    // A sprite counts as six vertices here, so the sizes are numbers of sprites.
    renderer.setRecorder([&](const DrawCall& call) { calls.push_back(call.vertices.size() / 6); });
    Texture* marker = picture(2, 2, kRed);
    for (int i = 0; i < 3364; ++i) {
        Sprite* sprite = add(scene, marker, {static_cast<float>(i % 58 * 4), static_cast<float>(i / 58 * 4)});
        sprite->setVisible(i % 4 != 0);
        // Back to normal after having been grey, it still belongs to the others.
        if (i % 3 == 0) sprite->setProgramState(ProgramState::create(ProgramCache::instance().get(kProgramPositionTextureColor)));
    }
    add(scene, picture(2, 2, kGreen), {300, 300});
    step();
    // Every fourth of the 3364 is hidden, which leaves 3364 - 841 = 2523 in one call. The green
    // one has another texture and needs its own.
    EXPECT_EQ(calls, (std::vector<size_t>{2523, 1}));

    // More than one call's indices can reach.
    scene->removeAllChildren();
    // Four corners each make 68000, more than the 65536 that 16-bit indices can tell apart. The
    // last sprite stands alone, so that its pixel proves the second call was drawn with the right
    // corners.
    for (int i = 0; i < 17000; ++i) add(scene, marker, i == 16999 ? Vec2(400, 200) : Vec2(5, 5));
    calls.clear();
    step();
    EXPECT_EQ(calls.size(), 2u);
    EXPECT_TRUE(shows({400, 200}, kRed));
    // The recorder refers to the local vector and must not outlive it.
    renderer.setRecorder(nullptr);
}

TEST_F(RendererTest, GalleryOfShaders)
{
    setManualTime(3'600'000'000);
    Texture* orange = picture(100, 100, Color4B(255, 128, 0));
    const auto shaded = [&](const Vec2& position, ProgramState* state) {
        add(scene, orange, position)->setProgramState(state);
        return state;
    };
    shaded({80, 230}, ProgramState::create(Program::createFromFiles("shader/gray.vsh", "shader/gray.fsh")));
    // In the middle v_at is (0.5, 0.5), so red is 1 * 0.5 and green 0.5 * 0.5, on top of the blue
    // tint: (128, 64, 255).
    ProgramState* tinted = shaded({200, 230}, shader("u_tint + vec4(u_pair * v_at, 0.0, 0.0)"));
    tinted->setVec4("u_tint", {0, 0, 1, 1});
    tinted->setVec2("u_pair", {1, 0.5f});
    ProgramState* other = shaded({320, 230}, ProgramState::create(tinted->program()));
    other->setVec4("u_tint", {0, 1, 0, 1});
    other->setVec2("u_pair", {});
    // Orange times the second picture: red stays on the left half, and on the right only the green
    // 128 is left.
    shaded({80, 90}, shader("texture2D(u_texture, v_at) * texture2D(u_other, v_at)"))
        ->setTexture("u_other", picture(100, 1, [](int x, int) { return x < 50 ? kRed : kGreen; }));
    // After one step of 0.25 the expected values are 0.25 and 0.5, or 64 and 128. The large time
    // set at the start must not show in them.
    shaded({200, 90}, shader("vec4(u_time.y, u_time.z, 0.0, 1.0)"));
    // A program that does not compile is still an object that can be cached and set. Its sprite
    // stays black, and the plain one added after it must draw as usual.
    ProgramCache::instance().add(shaded({320, 90}, shader("no such thing", "broken.fsh"))->program(), "broken");
    add(scene, orange, {430, 90});
    step(1, 0.25f);
    show("shaders");
    // 0.299 * 255 + 0.587 * 128 is about 151.
    EXPECT_TRUE(shows({80, 230}, {151, 151, 151}));
    EXPECT_TRUE(shows({200, 230}, {128, 64, 255}));
    EXPECT_TRUE(shows({320, 230}, kGreen)); // one program, but values of its own
    EXPECT_TRUE(shows({60, 90}, kRed));
    EXPECT_TRUE(shows({100, 90}, {0, 128, 0}));
    EXPECT_TRUE(shows({200, 90}, {64, 128, 0}));
    EXPECT_TRUE(shows({320, 90}, kBlack));
    EXPECT_TRUE(logged("shader broken.fsh does not compile"));
    EXPECT_NE(ProgramCache::instance().get("broken"), nullptr);
    EXPECT_TRUE(shows({430, 90}, {255, 128, 0}));
}

TEST_F(RendererTest, CommandsTakeTheirTurnByGlobalZAndLeaveNoState)
{
    const auto strip = [&](const Color3B& color, float z, const Vec2& position) {
        Strip* node = Strip::create(color, z);
        node->setPosition(position);
        scene->addChild(node);
    };
    strip({255, 0, 0}, 1, {100, 100});
    strip({0, 255, 0}, 0, {120, 100});
    // Mirrored, so that a culling left on would drop it; half transparent, so that the blending shows.
    add(scene, picture(40, 40, Color4B(255, 255, 255, 128)), {170, 120})->setScale(-1, 1);
    // Added last but drawn first. By global z the order is blue, green, the sprite, red, so the
    // sprite lies over green and blue and under red.
    strip({0, 0, 255}, -1, {170, 100});
    step();
    show("commands");
    EXPECT_TRUE(shows({130, 120}, kRed));
    EXPECT_TRUE(shows({145, 120}, kGreen));
    EXPECT_TRUE(shows({155, 120}, {128, 255, 128}));
    EXPECT_TRUE(shows({180, 120}, {128, 128, 255}));
    EXPECT_TRUE(shows({200, 120}, kBlue));
}

TEST_F(RendererTest, EverythingStandsAgainAfterALostContext)
{
    // Swapping red and blue turns the red picture blue, so a blue pixel later means that this very
    // shader was built again and not replaced by the usual one.
    add(scene, picture(40, 40, kRed), {100, 100})->setProgramState(shader("texture2D(u_texture, v_at).bgra"));
    // Large enough for the letter's stroke to cover the label's middle, where the pixel is tested.
    Label* label = Label::create("I", "", 200);
    label->setPosition(300, 160);
    scene->addChild(label);
    step();

    // Without a context the frames go on; the next window has another one.
    visit::keepLibrariesLoaded();
    Director::instance().setWindow(nullptr);
    step();
    Director::instance().setWindow(Window::create("again", {0, 0, kWidth, kHeight}).release());
    renderer.setContext(true);
    step();
    EXPECT_TRUE(shows({100, 100}, kBlue));
    EXPECT_TRUE(shows({300, 160}, kWhite));
}

TEST_F(RendererTest, FramesThatAreNotDrawnLeaveTheContextAsItIs)
{
    Texture* texture = picture(40, 40, kRed);
    Sprite* sprite = add(scene, texture, {100, 100});
    step();
    // The same handle at the end shows that the texture was kept and not loaded again.
    const unsigned handle = texture->handle();

    renderer.setDrawing(false);
    sprite->setPosition(200, 100);
    step(2);
    // The node has moved, but the window keeps the last picture drawn. The move shows with the
    // first frame after drawing is allowed again.
    EXPECT_TRUE(shows({100, 100}, kRed));
    EXPECT_EQ(texture->handle(), handle);

    renderer.setDrawing(true);
    step();
    EXPECT_TRUE(shows({200, 100}, kRed));
    EXPECT_TRUE(shows({100, 100}, kBlack));
    EXPECT_EQ(texture->handle(), handle);
}
