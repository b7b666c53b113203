/*
 * Builds the table that pairs the names of Quvelo::QuveloBlendShapes with their numbers, and
 * registers the enum with the engine. All names stand in one string with single spaces between
 * them; the first call to EnumTableOf cuts it up and counts as it goes. A name's place in the
 * string is therefore its value, from Unknown at 0 onward. Later calls return the same table, so
 * callers may keep the reference.
 */
#include "module/QUVELO/body/QuveloBlendShapes.h"

#include "engine/base/Enum.h"

// Too many for the macro; the values follow each other.
template <>
const engine::EnumTable& engine::EnumTableOf<Quvelo::QuveloBlendShapes>() {
    // Built on the first call and not at program start, so code that asks while other globals are
    // still being set up gets a whole table. C++ runs such an initializer once, even when several
    // threads arrive together.
    static const auto* table = [] {
        // Adjacent literals are joined with nothing between them, so each one but the last has to
        // end in a space. Without it two names would melt into one and all later values would drop
        // by one. A name put into the middle pushes the later ones up by one.
        constexpr std::string_view names =
            "Unknown BrowDownLeft BrowDownRight BrowInnerUp BrowOuterUpLeft BrowOuterUpRight "
            "CheekPuff CheekSquintLeft CheekSquintRight EyeBlinkLeft EyeBlinkRight EyeLookDownLeft "
            "EyeLookDownRight EyeLookInLeft EyeLookInRight EyeLookOutLeft EyeLookOutRight "
            "EyeLookUpLeft EyeLookUpRight EyeSquintLeft EyeSquintRight EyeWideLeft EyeWideRight "
            "JawForward JawLeft JawOpen JawRight MouthClose MouthDimpleLeft MouthDimpleRight "
            "MouthFrownLeft MouthFrownRight MouthFunnel MouthLeft MouthLowerDownLeft "
            "MouthLowerDownRight MouthPressLeft MouthPressRight MouthPucker MouthRight "
            "MouthRollLower "
            "MouthRollUpper MouthShrugLower MouthShrugUpper MouthSmileLeft MouthSmileRight "
            "MouthStretchLeft MouthStretchRight MouthUpperUpLeft MouthUpperUpRight NoseSneerLeft "
            "NoseSneerRight TongueOut TongueOutHalf TongueOutJawOpen TongueOutMouthClose "
            "TongueOutMouthFunnel TongueOutMouthLeft TongueOutMouthRight TongueOutMouthPucker "
            "FaceLong FaceShort FaceWide FaceNarrow HeadUp HeadDown HeadWide HeadNarrow "
            "ForeheadFoward ForeheadBackward CheekboneWide CheekboneNarrow CheekWide CheekNarrow "
            "JawWide JawNarrow JawOuterDown JawOuterUp JawMiddleDown JawMiddleUp ChinLong "
            "ChinShort "
            "ChinForward ChinBackward ChinWide ChinNarrow EyebrowUp EyebrowDown EyebrowInside "
            "EyebrowOutside EyebrowInnerUp EyebrowInnerDown EyebrowMiddleUp EyebrowMiddleDown "
            "EyebrowOuterUp EyebrowOuterDown EyeBig EyeSmall EyeWide EyeNarrow EyeForward "
            "EyeBackWard "
            "EyeUp EyeDown EyeInside EyeInnerUp EyeInnerDown EyeInnerWide EyeInnerNarrow "
            "EyeFrontUpperUp EyeFrontUpperDown EyeMiddleUpperUp EyeMiddleUpperDown EyeOuterUpperUp "
            "EyeOuterUpperDown EyeFrontLowerUp EyeFrontLowerDown EyeMiddleLowerUp "
            "EyeMiddleLowerDown "
            "EyeOuterLowerUp EyeOuterLowerDown EyeOuterUp EyeOuterDown EyeOuterWide EyeOuterNarrow "
            "EyeOutside EyelashLong NoseBig NoseSmall NoseWide NoseNarrow NoseForward NoseBackward "
            "NoseHeightUp NoseHeightDown NoseBridgeWide NoseBridgeNarrow NoseBridgeUp "
            "NoseBridgeDown "
            "NoseLong NoseShort NoseTipWide NoseTipNarrow NoseTipAngleUp NoseTipAngleDown "
            "NoseWingWide NoseWingNarrow NoseWingDown NoseWingUpperUp NoseHoleWide NoseSneer "
            "MouthBig "
            "MouthSmall MouthWide MouthNarrow MouthUp MouthDown MouthForward MouthBackward "
            "MouthCornerUp MouthCornerDown LipPhiltrumUp LipPhiltrumDown LipPhiltrumNarrow "
            "LipPhiltrumWide LipUpperThin LipUpperThick LipUpperFrontUp LipUpperFrontDown "
            "LipUpperOutUp LipUpperOutDown LipInnerFrontUp LipInnerFrontDown LipInnerOutUp "
            "LipInnerOutDown LipLowerThin LipLowerThick LipLowerFrontUp LipLowerFrontDown "
            "LipLowerOutUp LipLowerOutDown FemaleBody BrowUpAL BrowUpAR BrowDownAL BrowDownAR "
            "BrowUpBL BrowUpBR BrowDownBL BrowDownBR BrowUpCL BrowUpCR BrowDownCL BrowDownCR "
            "EyeHalfL "
            "EyeHalfR CheekPuffL CheekPuffR LipLowerUpL LipLowerUpR LipLowerDownL LipLowerDownR "
            "EyeBlinkLeftEyeLookDownLeft EyeBlinkRightEyeLookDownRight EyeBlinkLeftEyeLookUpLeft "
            "EyeBlinkRightEyeLookUpRight EyeBlinkLeftEyeSquintLeft EyeBlinkRightEyeSquintRight "
            "EyeBlinkLeftEyeWide EyeBlinkRightEyeWide EyeBlinkLeftEyeNarrow EyeBlinkRightEyeNarrow "
            "EyeBlinkLeftEyeInnerUp EyeBlinkRightEyeInnerUp EyeBlinkLeftEyeInnerDown "
            "EyeBlinkRightEyeInnerDown EyeBlinkLeftEyeOuterUp EyeBlinkLeftEyeOuterDown "
            "EyeBlinkRightEyeOuterUp EyeBlinkRightEyeOuterDown EyeBlinkLeftEyeFrontUpperUp "
            "EyeBlinkLeftEyeFrontUpperDown EyeBlinkLeftEyeMiddleUpperUp "
            "EyeBlinkLeftEyeMiddleUpperDown EyeBlinkLeftEyeOuterUpperUp "
            "EyeBlinkLeftEyeOuterUpperDown "
            "EyeBlinkLeftEyeFrontLowerUp EyeBlinkLeftEyeFrontLowerDown "
            "EyeBlinkLeftEyeMiddleLowerUp "
            "EyeBlinkLeftEyeMiddleLowerDown EyeBlinkLeftEyeOuterLowerUp "
            "EyeBlinkLeftEyeOuterLowerDown "
            "EyeBlinkRightEyeFrontUpperUp EyeBlinkRightEyeFrontUpperDown "
            "EyeBlinkRightEyeMiddleUpperUp EyeBlinkRightEyeMiddleUpperDown "
            "EyeBlinkRightEyeOuterUpperUp EyeBlinkRightEyeOuterUpperDown "
            "EyeBlinkRightEyeFrontLowerUp "
            "EyeBlinkRightEyeFrontLowerDown EyeBlinkRightEyeMiddleLowerUp "
            "EyeBlinkRightEyeMiddleLowerDown EyeBlinkRightEyeOuterLowerUp "
            "EyeBlinkRightEyeOuterLowerDown";
        std::vector<EnumTable::Member> members;
        for (size_t at = 0; at < names.size();) {
            // The last name has no space after it: find then gives npos, which min cuts back to
            // the length. In the first round at is 0 and end is 7, which gives Unknown; the next
            // name runs from 8 to 20, which gives BrowDownLeft.
            size_t end = std::min(names.find(' ', at), names.size());
            // The size is read before the new member is in, so the first gets 0 and the second 1.
            // The pieces point into the literal, which lasts as long as the program.
            members.push_back({names.substr(at, end - at), int64_t(members.size())});
            // Steps over one space. After the last name this lies past the length and ends the
            // loop; two spaces in a row would make an empty name that uses up a value.
            at = end + 1;
        }
        // Never deleted, so references to it hold even while globals are destroyed at exit.
        return new EnumTable("Quvelo::QuveloBlendShapes", std::move(members));
    }();
    return *table;
}
ENGINE_REGISTER_ENUM(Quvelo::QuveloBlendShapes)
