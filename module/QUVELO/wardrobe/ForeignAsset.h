#pragma once

#include <string>

#include "module/QUVELO.Assets/QuveloAssetRequest.h"

namespace Quvelo {

/// The one way to load what other people name, in an avatar's description say: things of the catalogue and of our own
/// hosts, and of the application's content only what figures wear. Never files, foreign hosts, or objects that do
/// more than clothes do.
class ForeignAsset {
public:
    /// What isn't allowed is an error.
    static QuveloAssetRequest::Answer Load(const std::string& path,
                                           QuveloAssetRequest::AssetType type);
};

}  // namespace Quvelo
