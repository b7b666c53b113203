#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// Stickers and texts as objects, with a hidden frame for when they are chosen. They lie nowhere yet: `DecoObjects::Place`
/// puts them onto the picture.
struct Stickers {
    /// What a path of the catalogue names: a picture, or else a small thing.
    static engine::RoutineOf<engine::Result<QuveloAssetRequest::RequestResult>> Fetch(
        std::string path);
    /// A picture, one with frames in a grid, or a small thing; without an asset, nothing that can be seen.
    static engine::SceneObject& Create(const QuveloContent& content,
                                       const QuveloAssetRequest::RequestResult& asset,
                                       engine::Color borderColor = {1, 1, 1, 1},
                                       float borderSize = 5);
    static engine::SceneObject& CreateText(engine::Color fontColor, engine::Color backgroundColor,
                                           const std::string& text,
                                           engine::Color borderColor = {1, 1, 1, 1},
                                           float borderSize = 5);
};
