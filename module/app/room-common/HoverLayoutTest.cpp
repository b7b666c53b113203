/*
 * Checks LayOut, which is given boxes in screen pixels, with y growing upwards, and answers in the
 * same vector with a shift, a size and whether there is a place. The tests build boxes by hand, so
 * no camera or scene is needed. Where overlaps matter, Faults goes over the result and returns
 * them as text, so that a failed comparison with an empty string prints who lies on what. Some
 * tests lay out the same vector a second time with a slightly higher free part, as happens when
 * the head nods, and expect the earlier answer to hold.
 */
#include "module/app/room-common/HoverLayout.h"

#include <gtest/gtest.h>

#include <cmath>

namespace VezeZurozu::Net {

namespace {

using Claim = HoverBox::Claim;

// Faults measures against this one, whatever free part a test hands to LayOut, so a test with a
// higher free part has to expect its places below 640.
constexpr engine::Rect screen{0, 0, 1334, 640};

// The kinds are the numbers of HoverKind: 0 is Name, 1 State, 2 Object and 5 Bubble. The id of the
// owner serves as the distance too, so a higher id also means farther away. What isn't given here
// keeps its default until a test sets it.
HoverBox Box(Claim claim, uint32_t over, int kind, engine::Rect home) {
    return {.claim = claim, .distance = float(over), .over = over, .kind = kind, .home = home};
}

// The helper above sets neither edge nor way, so both are read here as the answer of LayOut; home
// is where the box would have hung by itself.
engine::Rect PlaceOf(const HoverBox& box) {
    return {box.edge.x + box.way.x, box.edge.y + box.way.y, box.edge.width, box.edge.height};
}

/// What lies on something, or outside of the screen.
std::string Faults(const std::vector<HoverBox>& all, std::vector<engine::Rect> taken) {
    // The second list is taken by value because it grows: a placed box joins it and is compared
    // with those after it, so a pair is reported once.
    std::string faults;
    for (const HoverBox& box : all) {
        // What got no place isn't drawn and can't cover anything.
        if (!box.hasPlace) continue;
        engine::Rect place = PlaceOf(box);
        std::string name =
            "over " + std::to_string(box.over) + ", kind " + std::to_string(box.kind);
        if (place.x < 0 || place.y < 0 || place.x + place.width > screen.width ||
            place.y + place.height > screen.height)
            faults += name + " is outside\n";
        for (const engine::Rect& other : taken) {
            // The comparisons are strict, so two boxes that share an edge don't count as
            // overlapping.
            if (place.x < other.x + other.width && other.x < place.x + place.width &&
                place.y < other.y + other.height && other.y < place.y + place.height)
                faults += name + " lies on another\n";
        }
        taken.push_back(place);
    }
    return faults;
}

TEST(HoverLayout, AThingsIconStandsOnTheNameElseBesideItAndStaysThere) {
    const engine::Rect name{520, 400, 294, 54};
    // The name ends at 454, and the icon with its gap on top of it at 454 + 7 + 112 = 573. That
    // fits under 640, but not under 520, where the icon has to step aside.
    for (float top : {640.0F, 520.0F}) {
        std::vector<HoverBox> all{Box(Claim::Own, 1, 0, name),
                                  Box(Claim::Reach, 2, 2, {611, 390, 112, 112})};
        HoverSpace space{.free = {0, 0, 1334, top}, .gap = 7};
        LayOut(all, space);
        EXPECT_EQ(Faults(all, {}), "");
        EXPECT_EQ(all[1].way.x == 0, top == 640);
        // The head nods, and what has stepped aside comes back by no pixel more or less.
        engine::Vector2 way = all[1].way;
        // In the second round the free part ends at 590, so the 573 would fit now. The icon must
        // stay aside all the same, because its earlier shift is handed back as before; without
        // that it would jump at each nod.
        space.free.height += 70;
        all[1].before = way;
        LayOut(all, space);
        EXPECT_EQ(all[1].way, way);
    }
}

TEST(HoverLayout, WhatOneCanTouchIsSeenWhereverItIs) {
    // Far out to the left, above, and to the right and below: a box of the Reach claim has to be
    // brought back into the screen instead of being dropped.
    for (engine::Vector2 at : {engine::Vector2(-900, 300), {600, 5000}, {3000, -800}}) {
        std::vector<HoverBox> all{Box(Claim::Reach, 1, 2, {at.x, at.y, 112, 112})};
        LayOut(all, {.free = screen, .gap = 7});
        EXPECT_TRUE(all[0].hasPlace);
        EXPECT_EQ(Faults(all, {}), "");
    }
}

TEST(HoverLayout, AnIconGoesBelowAFaceThatFillsTheScreen) {
    // The head leaves 110 pixels on its left, 100 on its right and none above, as it ends at 1100
    // and the free part at 1060. An icon 112 wide fits only below.
    const engine::Rect head{110, 600, 540, 500};
    std::vector<HoverBox> all{Box(Claim::Own, 1, 0, {240, 1200, 290, 54}),
                              Box(Claim::Reach, 2, 2, {320, 1300, 112, 112})};
    LayOut(all, {.free = {0, 0, 750, 1060}, .faces = {head}, .gap = 7});
    // The upper edge of the icon, 112 above its place, has to be under the chin.
    EXPECT_LT(PlaceOf(all[1]).y + 112, head.y);
}

TEST(HoverLayout, NothingLiesOnAFaceAndWhatIsSaidStandsBesideItOrBelow) {
    struct Case {
        const char* name;
        engine::Rect free, face;
        bool hasName;
    };
    for (const Case& each :
         {Case{"far", screen, {600, 260, 130, 90}, true},
          Case{"near, lying", screen, {520, 380, 240, 200}, false},
          Case{"near, upright", {0, 0, 750, 1060}, {110, 600, 540, 400}, false}}) {
        float middle = each.face.Center().x;
        // Half a face's height over its upper edge, about where the hair ends.
        float top = each.face.y + each.face.height * 1.5F;
        std::vector<HoverBox> all{Box(Claim::Own, 1, 0, {middle - 145, top, 290, 54}),
                                  Box(Claim::Own, 1, 5, {middle - 180, top, 360, 130})};
        for (HoverBox& box : all) box.face = each.face;
        // Hovering::Box sets this for an avatar's Record, Loss and Bubble, so the words get it and
        // the name doesn't.
        all[1].leavesTop = true;
        LayOut(all, {.free = each.free, .faces = {each.face}, .gap = 7});
        EXPECT_EQ(Faults(all, {each.face}), "") << each.name;
        EXPECT_EQ(all[0].hasPlace, each.hasName) << each.name;
        EXPECT_TRUE(all[1].hasPlace) << each.name;
    }
}

// The words are higher than the room over the face: 210 against 640 - 500 = 140 in the first case,
// 288 against 640 - 425 = 215 in the second. They have to shrink rather than cover a board, a
// button or another person.
TEST(HoverLayout, OwnWordsHideNobodyAndAreRatherSmaller) {
    struct Case {
        const char* name;
        engine::Rect face, words;
        std::vector<engine::Rect> taken, others;
    };
    // On a tablet, whose sides are short for their letters.
    for (const Case& each : {Case{"between a party's board and its log",
                                  {175, 460, 40, 40},
                                  {38, 530, 315, 210},
                                  {{21, 75, 420, 240}},
                                  {{295, 460, 40, 120}, {415, 460, 40, 120}, {535, 460, 40, 120}}},
                             Case{"between a world's buttons",
                                  {455, 335, 90, 90},
                                  {284, 470, 432, 288},
                                  {{21, 18, 320, 66}, {50, 92, 166, 166}, {637, 18, 342, 108}},
                                  {{100, 350, 80, 240}, {750, 340, 80, 240}}}}) {
        const float middle = each.face.Center().x;
        std::vector<HoverBox> all{Box(Claim::Own, 1, 0, {middle - 58, each.words.y, 116, 42}),
                                  Box(Claim::Own, 1, 5, each.words)};
        for (HoverBox& box : all) box.face = each.face;
        all[1].leavesTop = true;
        HoverSpace space{.free = {0, 0, 1000, 640},
                         .taken = each.taken,
                         .faces = {each.face},
                         .smallFaces = each.others,
                         .gap = 7};
        LayOut(all, space);
        std::vector<engine::Rect> others = each.others;
        others.insert(others.end(), each.taken.begin(), each.taken.end());
        others.push_back(each.face);
        EXPECT_EQ(Faults(all, others), "") << each.name;
        EXPECT_TRUE(all[1].hasPlace) << each.name;
        const float size = all[1].size;
        // Below 1 proves that the case really forces the words to shrink; otherwise the comparison
        // after the nod would prove little.
        EXPECT_LT(size, 1) << each.name;
        // The head nods.
        space.free.height += 40;
        LayOut(all, space);
        EXPECT_EQ(all[1].size, size) << each.name;
    }
}

TEST(HoverLayout, AButtonOverSomebodyNearIsThereWhateverWentBefore) {
    struct Case {
        const char* name;
        float middle, top;
    };
    const engine::Rect own{460, 360, 80, 70};
    // In the second case the other face spans 485 to 565 and overlaps the user's own, 460 to 540,
    // under a lower top.
    for (const Case& each :
         {Case{"beside the user", 645, 640}, Case{"before the user", 525, 560}}) {
        const engine::Rect face{each.middle - 40, 370, 80, 70};
        // Shifts that an earlier frame may have left behind. An unlucky one must not cost the
        // button its place.
        for (engine::Vector2 before : {engine::Vector2(), {-60, 20}, {0, 51}, {85, 0}}) {
            std::vector<HoverBox> all{Box(Claim::Own, 1, 0, {445, 493, 110, 44}),
                                      Box(Claim::Others, 2, 0, {each.middle - 85, 500, 170, 40}),
                                      Box(Claim::Others, 2, 1, {each.middle - 25, 500, 50, 50})};
            all[0].face = own;
            all[1].face = all[2].face = face;
            all[1].before = before;
            all[2].isButton = true;
            LayOut(all, {.free = {0, 0, 1000, each.top}, .faces = {own, face}, .gap = 6});
            // The button has to be there in all eight runs; whether the names are is left open.
            EXPECT_TRUE(all[2].hasPlace) << each.name << ": " << before.x << ", " << before.y;
            EXPECT_EQ(Faults(all, {own, face}), "") << each.name;
        }
    }
}

TEST(HoverLayout, ATextIsWholeAndOverItsOwnerOrNotThere) {
    struct Case {
        float x;
        bool isSeen;
    };
    // The middle of the text is at x + 150. For -100 and 1150 that is 50 and 1300, inside the 1334
    // pixels, so the text is pushed in whole; for -190 and 1300 it is -40 and 1450, and it goes.
    for (const Case& each : {Case{-100, true}, {-190, false}, {1150, true}, {1300, false}}) {
        std::vector<HoverBox> all{Box(Claim::Others, 1, 5, {each.x, 300, 300, 90})};
        LayOut(all, {.free = screen, .gap = 7});
        EXPECT_EQ(all[0].hasPlace, each.isSeen) << each.x;
        EXPECT_EQ(Faults(all, {}), "");
    }
}

TEST(HoverLayout, InACrowdNothingLiesOnAnything) {
    std::vector<HoverBox> all{
        Box(Claim::Own, 1, 0, {520, 400, 294, 54}), Box(Claim::Own, 1, 1, {639, 400, 56, 56}),
        Box(Claim::Own, 1, 5, {490, 400, 360, 130}), Box(Claim::Reach, 2, 2, {600, 420, 112, 112}),
        Box(Claim::Reach, 3, 2, {640, 420, 112, 112})};
    // Thirty more people with a name and words, 65 boxes in all. The remainder spreads them over
    // the width, so the eighth starts at 1384 - 1300 = 84, and the size falls from 1 to 8 / 37
    // with the distance.
    for (uint32_t i = 4; i < 34; ++i) {
        float x = std::fmod(float(i) * 173, 1300.0F);
        float size = 8 / float(4 + i);
        all.push_back(Box(Claim::Others, i, 0, {x, 380, 250 * size, 54 * size}));
        all.push_back(Box(Claim::Others, i, 5, {x, 380, 300 * size, 90 * size}));
    }
    const engine::Rect log{28, 380, 480, 143};
    const engine::Rect face{600, 260, 130, 130};
    for (size_t i = 0; i < 3; ++i) all[i].face = face;
    all[2].leavesTop = true;
    LayOut(all, {.free = screen, .taken = {log}, .faces = {face}, .gap = 7});
    EXPECT_EQ(Faults(all, {log}), "");
    // The first five are the user's own and what can be touched; these have to keep their places,
    // while the others may be dropped.
    for (size_t i = 0; i < 5; ++i) EXPECT_TRUE(all[i].hasPlace) << i;
}

}  // namespace

}  // namespace VezeZurozu::Net
