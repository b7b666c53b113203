#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// Of what somebody sees: an asset that can't be had yet is asked for again until it comes, or there is none. `take`
/// hears each time what there is.
engine::Routine LoadUntilThere(std::string path, QuveloAssetRequest::AssetType type,
                               std::function<void(const QuveloAssetRequest::RequestResult&)> take);
