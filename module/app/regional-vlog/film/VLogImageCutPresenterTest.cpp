/*
 * Drives the cut page through a simulated screen and checks the frame's size, the size of the
 * saved texture and, by the colours in it, which part was taken. The tests go through Save, so
 * screen units and texture pixels are both covered.
 */
#include "module/app/regional-vlog/film/VLogImageCutPresenter.h"

#include <gtest/gtest.h>

#include "engine/graphics/Image.h"
#include "engine/testing/Pictures.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

class ImageCutTest : public RegionalTest {
protected:
    ImageCutTest() { OpenScreen(); }
    /// Each pixel's colour says where it is.
    static engine::Shared<engine::Texture> MakePicture(int width, int height) {
        engine::Image image(width, height);
        for (int i = 0; i < width * height; ++i) {
            image.pixels[size_t(i) * 4] = uint8_t(i % width * 255 / width);
            // Green grows with the row and stays below 255: in a picture 800 high the last row has
            // 799 * 255 / 800, which is 254.
            image.pixels[size_t(i) * 4 + 1] = uint8_t(i / width * 255 / height);
            image.pixels[size_t(i) * 4 + 3] = 255;
        }
        return engine::Make<engine::Texture>(std::move(image));
    }
    VLogImageCutPresenter& Open() {
        auto& page = *PopupExtensions::OpenPopuphPage<VLogImageCutPresenter>();
        world.Run(0.5);
        return page;
    }
    static engine::Vector2 Cut(VLogImageCutPresenter& page) {
        page.Save();
        return {float(page.Result->Width()), float(page.Result->Height())};
    }
};

TEST_F(ImageCutTest, AWholePictureKeepsItsPixels) {
    VLogImageCutPresenter& page = Open();
    page.Initialize(MakePicture(1080, 1920));
    // The height limits the scale, 952 / 1920, and 1080 times that is 535.5, rounded down.
    EXPECT_EQ(page.mCutMask->Size(), engine::Vector2(535, 952));
    EXPECT_EQ(Cut(page), engine::Vector2(1080, 1920));
}

TEST_F(ImageCutTest, TheFrameHasTheShapeOfItsPlace) {
    VLogImageCutPresenter& page = Open();
    page.Initialize(MakePicture(800, 400), {200, 200});
    EXPECT_FALSE(page.mRatioTab->Active());
    // The picture is fitted to 742 by 371. The square frame covers half its width and all its
    // height, which makes 400 by 400 of its 800 by 400 pixels.
    EXPECT_EQ(page.mCutMask->Size(), engine::Vector2(371, 371));
    EXPECT_EQ(Cut(page), engine::Vector2(400, 400));
}

TEST_F(ImageCutTest, WhatIsMovedBelowTheFrameIsCut) {
    VLogImageCutPresenter& page = Open();
    page.Initialize(MakePicture(600, 800));
    world.Touch({670, 96});  // 16:9
    engine::Vector2 middle = engine::Vector2(375, 842);
    world.Drag(middle, middle - engine::Vector2(0, 900));  // as far as it goes
    world.Step();
    engine::ExpectPicture(world.Picture(), "module/app/regional-vlog/film/pictures/Cut.png");
    // The fitted picture is 714 by 952 and the frame 401 high, so the cut has 401 / 952 of 800
    // rows.
    EXPECT_NEAR(Cut(page).y, 337, 1);
    const engine::Image& cut = page.Result->Content();
    // The green of the last pixel. Rows count from the bottom, and a picture dragged down shows
    // its top, so this is the top row of the whole picture.
    EXPECT_NEAR(cut.pixels[cut.pixels.size() - 3], 254, 2);
    EXPECT_NEAR(cut.pixels[1], 254 - 337 * 255 / 800, 3);
}

}  // namespace

}  // namespace QuveloHesparo
