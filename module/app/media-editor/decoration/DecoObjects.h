#pragma once

#include "engine/base/Event.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// Tells that a thing has come, and that it has gone. In the camera nobody listens.
class DecoItemObserver : public engine::Component {
public:
    void Notify(DecoModel::DecoType type, const std::string& thumbnail, double seconds = 0);

    static engine::Event<engine::SceneObject&, DecoModel::DecoType, const std::string&, double>&
    OnStartDecoModel();
    static engine::Event<uint32_t>& OnDestroyDecoModel();

    void OnDestroy() override;
};

struct DecoObjects {
    /// Onto the picture, where it counts from the middle: it can be touched, moved, turned, and has its frame when
    /// chosen.
    static void Place(engine::SceneObject& object);
    /// As it lay when it was stored.
    static void PutBack(engine::SceneObject& object, const DecoModel& model);
    /// The frame around it, hidden.
    static void AddFrame(engine::SceneObject& object, engine::Color color = {1, 1, 1, 1},
                         float width = 5);
    /// Of a picture in its editor, from its bottom to its top.
    static float UnitsHigh();
    /// Units for a pixel of a new sticker. Both are the same however the phone is held.
    static float StickerScale();
};

/// How things of a type come back from their record. A static variable of the file that makes them.
class DecoMaker {
public:
    /// Null: it can't be had.
    using Make = engine::RoutineOf<engine::SceneObject*> (*)(DecoModel model);

    DecoMaker(DecoModel::DecoType type, Make make);
    /// Null for a type that nobody makes.
    static Make Find(DecoModel::DecoType type);
};
