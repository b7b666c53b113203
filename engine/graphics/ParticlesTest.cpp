/*
 * Runs particle systems in a test world and checks their state over time, their behaviour at huge
 * rates and limits, and one drawn picture. Times are compared loosely or with a margin, since the
 * world advances in steps.
 */
#include "engine/graphics/Particles.h"

#include "engine/graphics/Camera.h"
#include "engine/testing/TestWorld.h"

namespace engine {

TEST(Particles, PlayOnceThenFadeOut) {
    TestWorld world;
    auto& sparks = world.Create("Sparks").Add<Particles>([](Particles& particles) {
        particles.duration = 1;
        particles.loop = false;
        particles.life = {0.5F, 0.5F};
    });
    auto& below =
        SceneObject::Create("More", sparks.Object()).Add<Particles>([](Particles& particles) {
            particles.playWhenEnabled = false;
        });
    world.Run(0.6);
    EXPECT_TRUE(sparks.Playing());
    EXPECT_NEAR(sparks.Time(), 0.6, 0.04);
    EXPECT_FALSE(below.Playing());
    // Now 1.2 s have passed and the round of 1 s is over, but particles made shortly before its
    // end live until about 1.5 s. At 1.8 s none are left.
    world.Run(0.6);
    EXPECT_FALSE(sparks.Playing());
    EXPECT_TRUE(sparks.Alive());
    world.Run(0.6);
    EXPECT_FALSE(sparks.Alive());

    // The time stood at the duration, so this starts from 0. It also reaches the object below,
    // which didn't play by itself.
    sparks.Play();
    world.Step();
    EXPECT_TRUE(sparks.Playing());
    EXPECT_TRUE(below.Playing());
    EXPECT_LT(sparks.Time(), 0.1);
    sparks.Stop();
    EXPECT_FALSE(below.Playing());
}

TEST(Particles, FillTheirRoomHoweverManyAreDue) {
    TestWorld world;
    auto& sparks = world.Create("Sparks").Add<Particles>([](Particles& particles) {
        particles.rate = 1e12F;
        particles.most = 3;
        // Lives are shorter than the run, so the first particles die and others must take their
        // room.
        particles.life = {0.1F, 0.1F};
    });
    world.Run(0.3);
    EXPECT_TRUE(sparks.Alive());
}

TEST(Particles, AFileCantAskForMoreThanAMachineHasRoomFor) {
    TestWorld world;
    auto& sparks = world.Create("Sparks").Add<Particles>([](Particles& particles) {
        particles.rate = 1e12F;
        // Emit holds this at 10,000; otherwise the vector would grow until memory ran out.
        particles.most = 2'000'000'000;
        particles.life = {0.1F, 0.1F};
    });
    world.Run(0.3);
    EXPECT_TRUE(sparks.Alive());
}

TEST(Particles, FaceTheCameraAndShowTheirCellOfTheSheet) {
    TestWorld world;
    Image cells(2, 2);  // red and green above, blue and white below
    // Pixels begin with the lowest row: blue and white, then red and green. Picture 1, counted
    // from the top left, is therefore the green one.
    cells.pixels = {0, 0, 255, 255, 255, 255, 255, 255, 255, 0, 0, 255, 0, 255, 0, 255};
    auto& confetti = world.Create("Confetti").Add<Particles>([&](Particles& particles) {
        particles.material = Make<Material>("UnlitTransparent");
        particles.material->SetTexture("_MainTex", Make<Texture>(cells));
        particles.columns = particles.rows = 2;
        particles.cell = 1;
        particles.speed = {0, 0};
        // One particle from the burst and none from the rate; without speed it stays in the middle
        // of the picture.
        particles.burst = 1;
        particles.rate = 0;
    });
    // Turned a quarter, a picture that followed its object would stand edge-on to the camera and
    // be missing from the middle.
    confetti.Object().SetAngles({0, 90, 0});
    auto& camera = world.Create("Camera").Add<Camera>();
    camera.Object().SetPosition({0, 0, -5});
    camera.target = Make<RenderTarget>(9, 9);
    camera.orthographic = true;
    camera.orthographicSize = 1;
    world.Step();
    camera.DrawNow();
    Image image = camera.target->Read();
    // Row 4, column 4 of 9 by 9 is the very middle, at 4 bytes a pixel.
    const uint8_t* middle = image.pixels.data() + (4 * 9 + 4) * 4;
    EXPECT_EQ(std::vector(middle, middle + 3), (std::vector<uint8_t>{0, 255, 0}));
    EXPECT_EQ(image.pixels[0], 0);
}

}  // namespace engine
