/*
 * Draws small scenes and compares single pixels, recorded calls or points with values worked out
 * by hand. The helpers set up a world in which one metre is one pixel: `AddCamera` looks at ten by
 * ten metres, `SmallTarget` has ten by ten pixels, and `At` reads one of them as text. Each test
 * makes its `TestWorld` before anything else. Besides cameras, the cases cover leases, blits,
 * textures and render targets.
 */
#include "engine/graphics/Camera.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "engine/device/Screen.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/Transfer.h"
#include "engine/jobs/Jobs.h"
#include "engine/testing/TestWorld.h"

namespace engine {

namespace {

/// A square of one metre that faces a camera without a turn.
Shared<Mesh> Square() {
    Geometry geometry;
    geometry.positions = {{-0.5F, -0.5F, 0}, {-0.5F, 0.5F, 0}, {0.5F, 0.5F, 0}, {0.5F, -0.5F, 0}};
    geometry.uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    // Two triangles along the diagonal from corner 0 to corner 2, clockwise as seen from -Z, where
    // the camera stands.
    geometry.parts = {{0, 1, 2, 0, 2, 3}};
    return Make<Mesh>(std::move(geometry));
}

Model& AddSquare(Vector3 position, Color color, std::string_view shader = "Unlit") {
    SceneObject& object = SceneObject::Create("Square");
    object.SetPosition(position);
    return object.Add<Model>([&](Model& model) {
        model.mesh = Square();
        model.materials = {Make<Material>(shader)};
        model.materials[0]->SetColor("_Color", color);
    });
}

/// Sees ten by ten metres, a pixel each, from z = -10.
Camera& AddCamera(const Shared<RenderTarget>& target) {
    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 0, -10});
    return object.Add<Camera>([&](Camera& camera) {
        camera.target = target;
        camera.orthographic = true;
        // Half the height, so x from -5 to 5 falls on pixels 0 to 9. A square around 0.5 covers 0
        // to 1 and thus exactly pixel 5; one around -1.5 covers pixel 3.
        camera.orthographicSize = 5;
        camera.background = {0, 0, 0, 1};
    });
}

Shared<RenderTarget> SmallTarget() { return Make<RenderTarget>(10, 10); }

/// "#RRGGBBAA" of a pixel.
std::string At(RenderTarget& target, int x, int y) {
    Image image = target.Read();
    const uint8_t* pixel = image.pixels.data() + (size_t(y) * image.width + x) * 4;
    return Color(Color32(pixel[0], pixel[1], pixel[2], pixel[3])).Hex();
}

constexpr Color red{1, 0, 0, 1};
constexpr Color green{0, 1, 0, 1};
constexpr Color blue{0, 0, 1, 1};

}  // namespace

TEST(Camera, DrawsWhatItsLayersShowNearestOnTop) {
    TestWorld world;
    Camera& camera = AddCamera(SmallTarget());
    AddSquare({0.5F, 0.5F, 0}, red);
    // Farther away but added later: red must win by depth, not by order.
    AddSquare({0.5F, 0.5F, 1}, green);
    AddSquare({-1.5F, 0.5F, 0}, blue).Object().SetLayer(3);
    AddSquare({2.5F, 0.5F, -20}, blue);  // behind the camera
    camera.layers = ~(1 << 3);
    camera.DrawNow();
    EXPECT_EQ(At(*camera.target, 5, 5), "FF0000FF");
    EXPECT_EQ(At(*camera.target, 3, 5), "000000FF");
    EXPECT_EQ(At(*camera.target, 7, 5), "000000FF");

    camera.layers = -1;
    Scenes::Find("Square")->SetLocalScale({-1, 1, 1});  // the front stays in front in a mirror
    // `DrawNow` works for a hidden object as well; `Draw::Cameras` would pass it over.
    camera.Object().SetActive(false);
    camera.DrawNow();
    EXPECT_EQ(At(*camera.target, 3, 5), "0000FFFF");
    EXPECT_EQ(At(*camera.target, 5, 5), "FF0000FF");
}

TEST(Camera, CamerasOnOneTargetShareThePictureByOrder) {
    TestWorld world;
    // Made first but drawn second. It keeps the colours and clears depth alone, so its square
    // shows over a nearer one.
    Camera& later = AddCamera(SmallTarget());
    later.order = 2;
    later.clearing = Clearing::Depth;
    later.layers = 1 << 1;
    Camera& first = AddCamera(later.target);
    first.background = {0, 0, 1, 1};
    first.layers = 1;
    Camera& corner = AddCamera(later.target);
    corner.order = 3;
    corner.viewport = {0.5F, 0.5F, 0.5F, 0.5F};
    // Sees nothing and only clears the upper right quarter to black.
    corner.layers = 0;
    AddSquare({-0.5F, -0.5F, 0}, red);
    // Five metres behind the red one on the same pixel, yet on top since depth was cleared in
    // between.
    AddSquare({-0.5F, -0.5F, 5}, green).Object().SetLayer(1);
    // Drawn by the first camera at pixel 6, then wiped out by the corner's clearing.
    AddSquare({1.5F, 1.5F, 0}, red);

    Draw::Frame();
    EXPECT_EQ(At(*later.target, 4, 4), "00FF00FF");
    EXPECT_EQ(At(*later.target, 2, 4), "0000FFFF");
    EXPECT_EQ(At(*later.target, 6, 6), "000000FF");
}

TEST(Camera, PointsGoToTheScreenAndBack) {
    TestWorld world;
    for (bool orthographic : {false, true}) {
        Camera& camera = AddCamera(Make<RenderTarget>(300, 200));
        camera.orthographic = orthographic;
        camera.angle = 90;
        // The right half: 150 by 200 pixels, with its middle at 225, 100.
        camera.viewport = {0.5F, 0, 0.5F, 1};
        camera.Object().SetAngles({0, 90, 0});  // looks along +X
        camera.Object().SetPosition({2, 1, 3});

        camera.shift = {0.1F, -0.2F};
        // The point lies on the axis, ten metres ahead. The shift takes 0.1 * 150 = 15 pixels off
        // x and adds 0.2 * 200 = 40 to y: 210, 140.
        EXPECT_NEAR(glm::distance(Vector2(camera.ToScreen({12, 1, 3})), {210, 140}), 0, 0.01);
        camera.shift = {};
        Vector3 middle = camera.ToScreen({12, 1, 3});
        EXPECT_NEAR(middle.x, 225, 0.01);
        EXPECT_NEAR(middle.y, 100, 0.01);
        EXPECT_NEAR(middle.z, 10, 0.01);
        EXPECT_GT(camera.ToScreen({12, 1, 2}).x, 225);  // -Z is to the right now
        Vector3 back = camera.FromScreen(camera.ToScreen({9, 3, 4}));
        EXPECT_NEAR(glm::distance(back, Vector3(9, 3, 4)), 0, 0.001);
        Ray ray = camera.ScreenRay(Vector2(camera.ToScreen({9, 3, 4})));
        // The length of the cross product with a direction of length 1 is the point's distance
        // from the ray's line.
        EXPECT_NEAR(glm::length(glm::cross(Vector3(9, 3, 4) - ray.origin, ray.direction)), 0,
                    0.001);
        for (const Plane& plane : camera.Planes()) EXPECT_GT(plane.DistanceTo({12, 1, 3}), 0);
    }
}

TEST(Camera, TheMainOneDrawsTheScreenIfAnyDoes) {
    TestWorld world;
    auto& elsewhere = world.Create("Portrait");
    elsewhere.tag = "MainCamera";
    elsewhere.Add<Camera>().target = Make<RenderTarget>(4, 4);
    EXPECT_EQ(&Camera::Main()->Object(), &elsewhere);
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<Camera>();
    EXPECT_EQ(&Camera::Main()->Object(), &eye);
}

TEST(Camera, TransparentPicturesAreReadWithStraightAlpha) {
    TestWorld world;
    Camera& camera = AddCamera(Make<RenderTarget>(10, 10, TargetOptions{.samples = 4}));
    camera.background = {0, 0, 0, 0};
    AddSquare({0.5F, 0.5F, 0}, {1, 0.5F, 0, 0.5F}, "UnlitTransparent");
    AddSquare({-2, 0.5F, 0}, red);  // half of each pixel that it touches
    camera.DrawNow();
    // Half transparent, but the colour isn't darkened by its alpha: red stays FF, green 80.
    EXPECT_EQ(At(*camera.target, 5, 5), "FF800080");
    // The square spans x from -2.5 to -1.5, half of pixel 2. Coverage goes into alpha and red
    // stays full.
    EXPECT_EQ(At(*camera.target, 2, 5), "FF000080");
    EXPECT_EQ(At(*camera.target, 8, 8), "00000000");

    // Shown over white, the edges don't darken.
    RenderTarget white(10, 10);
    Draw::Into into(white);
    Draw::Clear(Color{1, 1, 1, 1});
    Material over("UnlitTransparent");
    over.SetTexture("_MainTex", camera.target);
    Draw::Mesh(*Square(), over, 0, Placement({}, {}, Vector3(2)));
    // An alpha of 80 leaves 255 - 128 = 127 of white, or 7F, in green and blue, while red stays
    // FF.
    EXPECT_EQ(At(white, 2, 5), "FF7F7FFF");
}

namespace {

class Recorder : public Component, public CameraListener {
public:
    void OnBeforeDraw(Camera& camera) override {
        record.push_back("before");
        // The test gives the camera no layers, so the square is seen only if this change counts
        // for the very picture.
        camera.layers = 1;
    }
    void OnAfterDraw(Camera&) override { record.push_back("after"); }
    bool WantsImage() const override { return true; }
    void OnImage(RenderTarget& source, RenderTarget& destination) override {
        record.push_back("image");
        // A region of no size: every pixel gets the one at 0.55 * 10 = 5.5, which is pixel 5,
        // where the square lies.
        Draw::Blit(source, destination, nullptr, 0, {0.55F, 0.55F, 0, 0});
    }

    std::vector<std::string> record;
};

}  // namespace

TEST(Camera, TheScreenIsSmoothWhenThatIsWished) {
    TestWorld world;
    Screen::SetSize(10, 10);
    AddCamera(nullptr);
    AddSquare({0, 0.5F, 0}, red);  // half of each pixel that it touches
    auto edge = [&] {
        world.Step();
        world.Picture();
        return At(RenderTarget::Screen(), 5, 5);
    };
    Screen::SetSamples(1);
    // With one sample the pixel is either red or black. Half red, 80, takes smoothing.
    EXPECT_NE(edge(), "800000FF");
    Screen::SetSamples(4);
    EXPECT_EQ(edge(), "800000FF");
}

TEST(Camera, FramesGetSmoothEdgesAndSharpSurfaces) {
    TestWorld world;
    Screen::SetSize(40, 40);
    Screen::SetSamples(4);
    AddCamera(nullptr);
    Model& square = AddSquare({0, 0, 0}, red);
    // 40 pixels over 10 metres make 4 a metre, so the square has 24 * 24 = 576 pixels, and 1600 -
    // 576 = 1024 remain black. The bounds below leave room for edge pixels.
    square.Object().SetLocalScale({6, 6, 1});
    square.Object().SetLocalAngles({0, 0, 20});
    world.SetDraws(true);
    world.Step();
    Image picture = RenderTarget::Screen().Read();
    std::map<uint8_t, int> reds;
    for (size_t i = 0; i < picture.pixels.size(); i += 4) ++reds[picture.pixels[i]];
    EXPECT_GT(reds[255], 400);
    EXPECT_GT(reds[0], 900);
    EXPECT_GT(reds.size(), 4U);
}

TEST(Camera, ListenersChangeThePictureAndCommandsRunInsideIt) {
    TestWorld world;
    Camera& camera = AddCamera(SmallTarget());
    camera.layers = 0;
    AddSquare({0.5F, 0.5F, 0}, red);
    auto& listener = camera.Object().Add<Recorder>();
    auto note = [&](const char* text) {
        return std::make_shared<CommandList>(
            text, std::vector<std::function<void()>>{
                      [&listener, text] { listener.record.emplace_back(text); }});
    };
    // Added first but run last of the commands: the moment decides, and the order of adding only
    // within it.
    camera.Add(CommandMoment::AfterAll, note("all"));
    auto removed = note("removed");
    camera.Add(CommandMoment::BeforeOpaque, removed);
    camera.Add(CommandMoment::BeforeOpaque, note("opaque"));
    camera.Remove(removed);

    camera.DrawNow();
    EXPECT_EQ(listener.record,
              (std::vector<std::string>{"before", "opaque", "all", "image", "after"}));
    EXPECT_EQ(At(*camera.target, 0, 0), "FF0000FF");
    EXPECT_EQ(At(*camera.target, 9, 9), "FF0000FF");
}

TEST(Draw, ALeaseGivesTheCameraBackAsItWas) {
    TestWorld world;
    Camera& camera = AddCamera(nullptr);
    {
        Draw::Lease lease(camera);
        camera.target = SmallTarget();
        camera.Object().SetPosition({1, 2, 3});
        camera.SetEnabled(false);
        // Taken of the camera as already changed. It ends first and gives back layers and
        // background, then the outer one the rest.
        Draw::Lease inner(camera);
        camera.layers = 0;
        camera.background = red;
    }
    EXPECT_FALSE(camera.target);
    EXPECT_TRUE(camera.Enabled());
    EXPECT_EQ(camera.layers, -1);
    EXPECT_EQ(camera.background, Color(0, 0, 0, 1));
    EXPECT_EQ(camera.Object().Position(), Vector3(0, 0, -10));
}

TEST(Draw, IntoPutsTheFormerTargetBackAndBlitsCanBeTheirOwnSource) {
    TestWorld world;
    RenderTarget outer(4, 4);
    RenderTarget inner(4, 4);
    Draw::Into into(outer);
    {
        Draw::Into other(inner);
        Draw::Clear(green);
    }
    EXPECT_EQ(Draw::Target(), &outer);
    Draw::Clear(red);
    EXPECT_EQ(At(outer, 3, 3), "FF0000FF");
    EXPECT_EQ(At(inner, 3, 3), "00FF00FF");

    Image halves(4, 4);
    // A row has 16 bytes; its first 8, two pixels, are white and the rest transparent black.
    for (size_t i = 0; i < halves.pixels.size(); ++i) halves.pixels[i] = i % 16 < 8 ? 255 : 0;
    Texture texture(halves);
    texture.filter = Filter::Nearest;
    Draw::Blit(texture, outer);
    EXPECT_EQ(At(outer, 1, 0), "FFFFFFFF");
    EXPECT_EQ(At(outer, 2, 0), "00000000");
    // Stretches the right half, transparent, over the whole, reading and writing the same target.
    Draw::Blit(outer, outer, nullptr, 0, {0.5F, 0, 0.5F, 1});
    EXPECT_EQ(At(outer, 1, 0), "00000000");
}

TEST(Texture, MayGetMipmapsAfterItWasSent) {
    TestWorld world;
    Image white(4, 4);
    std::ranges::fill(white.pixels, 255);
    Texture texture(white);
    texture.Prepare();
    // Asked for after `Prepare`; the picture shrinks from 4 by 4 to one pixel, where the smaller
    // levels count.
    texture.mipmaps = true;
    RenderTarget target(1, 1);
    Draw::Blit(texture, target);
    EXPECT_EQ(At(target, 0, 0), "FFFFFFFF");
}

TEST(Texture, WorkersSendWhatIsShownAndAfterwardsOnlyWhatChanged) {
    TestWorld world;
    RenderTarget target(2, 2);
    Image white(2, 2);
    std::ranges::fill(white.pixels, 255);
    auto sent = Jobs::Run([white] { return SentImage::Send(white); });
    world.RunUntil([&] { return sent.Ready(); });
    auto made = MakeTexture(white, *sent.Get());
    Texture& texture = *made;
    texture.filter = Filter::Nearest;
    // Changes only the copy in memory: the next blit still shows white, until `UploadRows` sends
    // row 1.
    std::ranges::fill(texture.Pixels(), 0);
    Draw::Blit(texture, target);
    EXPECT_EQ(At(target, 0, 0), "FFFFFFFF");
    UploadRows(texture, 1, 1);
    Draw::Blit(texture, target);
    EXPECT_EQ(At(target, 1, 0), "FFFFFFFF");
    EXPECT_EQ(At(target, 1, 1), "00000000");
}

TEST(RenderTarget, IsReadLaterAsItWas) {
    TestWorld world;
    RenderTarget target(2, 2, {.samples = 4});
    auto clear = [&](Color color) {
        Draw::Into into(target);
        Draw::Clear(color);
    };
    clear(red);
    Answer<Image> picture = ReadLater(target);
    // Drawn over before the answer is there. Its 255 in red shows that the picture is the one from
    // the time of asking.
    clear(green);
    EXPECT_FALSE(picture.Ready());
    world.RunUntil([&] { return picture.Ready(); });
    EXPECT_EQ(picture.Get()->pixels[0], 255);
    EXPECT_EQ(At(target, 0, 0), "00FF00FF");
}

TEST(RenderTarget, ReadsPartsWithOffsetsRoundedDown) {
    TestWorld world;
    Image rows(4, 4);
    for (size_t i = 0; i < rows.pixels.size(); ++i)
        rows.pixels[i] = uint8_t(i / 4);  // each pixel its number
    Texture texture(rows);
    texture.filter = Filter::Nearest;
    RenderTarget target(4, 4);
    Draw::Blit(texture, target);

    Texture part(3, 3, PixelFormat::R8);
    // The offsets become 1 and 2, and the 10 by 10 are cut to what fits: 9, 10 and 13, 14 land at
    // column 1, row 1 of the part, whose first row and column stay 0.
    target.ReadInto(part, {1.9F, 2.9F, 10, 10}, 1, 1);
    std::vector<uint8_t> expected = {0, 0, 0, 0, 9, 10, 0, 13, 14};
    EXPECT_EQ(std::vector(part.Pixels().begin(), part.Pixels().end()), expected);
}

TEST(RenderTarget, WhatIsGivenBackIsGoneForItsHolders) {
    TestWorld world;
    Ref<RenderTarget> old;
    {
        auto borrowed = RenderTarget::Borrow(64, 64);
        EXPECT_NE(borrowed->name.find("Temp"), std::string::npos);
        old = borrowed.ToRef();
    }
    auto next = RenderTarget::Borrow(64, 64);
    // The holder's `Ref` is empty though the same size was borrowed again.
    EXPECT_FALSE(old);
    EXPECT_THROW(RenderTarget(64, 64, {.format = PixelFormat::Rgb565}), std::invalid_argument);
}

}  // namespace engine
