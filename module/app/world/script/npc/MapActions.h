#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/world/camera/FixedCameraController.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Until it stops, the user's fingers don't turn the camera.
class ActionShakeCamera : public ActionBase {
public:
    /// Or it stops.
    BoolValue shake = true;
    /// Degrees, and seconds from one jolt to the next.
    FloatValue powerX;
    FloatValue powerY;
    FloatValue interval;
    void Do(const ActionRun& run) override;
};

/// Holds the camera's distance, its turn, both, or lets go of it.
class ActionFixCamera : public ActionBase {
public:
    bool fixZoom = false;
    float fixZoomValue = 5;
    bool fixRotation = false;
    ROTATE_MODE xAngle = ROTATE_MODE::CURRENT;
    float xAngleValue = 0;
    /// The value counts for a second.
    bool applyDeltaTimeX = false;
    ROTATE_MODE yAngle = ROTATE_MODE::CURRENT;
    float yAngleValue = 0;
    bool applyDeltaTimeY = false;
    float smoothValue = 12;
    void Do(const ActionRun& run) override;
};

/// Switches the map's light with the name "QuveloDefaultLight".
class ActionDefaultLight : public ActionBase {
public:
    BoolValue active;
    void Do(const ActionRun& run) override;
};

/// Tells the statistics that something has happened.
class ActionAnalytics : public ActionBase {
public:
    struct GdidField {
        std::string key;
        /// This, or else the number.
        StringValue stringValue;
        FloatValue numberValue;
    };
    /// An `AnalyticsType`, or several added up.
    int32_t services = Ferrow;
    /// The event's name.
    std::string area;
    std::vector<GdidField> gdid;
    /// Once a visit.
    bool sendOncePerRoom = false;
    void Do(const ActionRun& run) override;

private:
    bool wasSent_ = false;
};

}  // namespace QuveloWorld
