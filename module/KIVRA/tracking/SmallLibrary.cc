// Answers with what it was given. It lacks ResetSLAM.

#include <cstdint>

// Exported C functions that hand their arguments back, as they came or added up, between fixed
// numbers. What the init and update calls receive stays in a few globals until a getter returns
// it, so those calls have to come before the getters. Arrays are written at their last place,
// which shows whether both sides agree on the lengths.
#define EXPORTED extern "C" __attribute__((visibility("default")))

namespace {

struct Vector2 {
    float x, y;
};
struct Vector3 {
    float x, y, z;
};
struct Rect {
    int32_t left, top, right, bottom;
};
// Passed by value, so order and width of the fields have to match the caller's exactly.
struct Image {
    const uint8_t* data;
    int32_t format, width, height, stride;
    double timeStamp;
};
struct Imu {
    double values[7];
};
struct Attitude {
    double values[8];
};

// These start as zero, and a getter called too early answers with that.
uint32_t config;
int32_t firstPixel;
int32_t rotation;
float sum;

}  // namespace

EXPORTED int32_t TarnelSenseTime_InitHumanActionWithConfig(uint32_t wished) {
    config = wished;
    return 0;
}
EXPORTED int32_t TarnelSenseTime_DestroyHumanAction() { return 0; }
EXPORTED int32_t TarnelSenseTime_UpdateHumanAction(const uint8_t* image, int32_t format,
                                                   int32_t width, int32_t height, int32_t stride,
                                                   int32_t turn) {
    firstPixel = image[0];
    // A sum, not only the turn: format 1, 4 by 2 pixels, stride 16 and turn 3 give 26.
    rotation = format + width + height + stride + turn;
    return 0;
}
EXPORTED int32_t TarnelSenseTime_GetFaceCount() { return 1; }
EXPORTED int32_t TarnelSenseTime_GetFaceData(int32_t index, int32_t* id, float* score, Rect* rect,
                                             Vector2* points, float* visibilities, float* yaw,
                                             float* pitch, float* roll, int32_t* extraCount,
                                             Vector2* extra, int32_t* centerCount, Vector2* centers,
                                             int32_t* contourCount, Vector2* contour,
                                             uint8_t* actions) {
    *id = firstPixel;
    *score = float(config);
    *rect = {1, 2, 3, rotation};
    // The caller needs room for 106 entries in both arrays; the other 105 stay as they were.
    points[105] = {4, 5};
    visibilities[105] = 6;
    *yaw = 7;
    *pitch = 8;
    *roll = 9;
    *extraCount = 134;
    extra[133] = {1, 1};
    *centerCount = 2;
    centers[1] = {1, 1};
    *contourCount = 38;
    contour[37] = {1, 1};
    actions[4] = 1;
    // The outputs are filled even when the index is refused.
    return index == 0 ? 0 : -1;
}
EXPORTED int32_t TarnelSenseTime_UpdateSLAMSession(Image image, const Imu* imu, int32_t count,
                                                   Attitude attitude) {
    // Only the last sample counts, so there must be at least one. Times of 1, 2 and 3 give 6,
    // which `GetCameraPose` returns as the centre's z.
    sum = float(image.timeStamp + imu[count - 1].values[6] + attitude.values[7]);
    return 0;
}
EXPORTED int32_t TarnelSenseTime_GetCameraPose(float* turn, Vector3* center) {
    for (int i = 0; i < 4; ++i) turn[i] = float(i);
    *center = {1, 2, sum};
    return 0;
}
// `isUpdated` is read here, not written: the caller has to set it, and finds it again in `id`.
EXPORTED int32_t TarnelSenseTime_GetPlaneData(int32_t /*index*/, int32_t* id, int32_t* isUpdated,
                                              Vector3* center, Vector3* normal, int32_t* corners,
                                              Vector3* buffer, int32_t length, int32_t* indices,
                                              int32_t* indexBuffer, int32_t indexLength) {
    *id = *isUpdated;
    *center = *normal = {1, 2, 3};
    // Both lengths have to be at least 1. They come back as the counts, as if the buffers were
    // full.
    buffer[length - 1] = {4, 5, 6};
    indexBuffer[indexLength - 1] = 7;
    *corners = length;
    *indices = indexLength;
    return 0;
}
