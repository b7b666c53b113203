#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/net/Http.h"

namespace QuveloHesparo {

/// Sends what creators have made. It goes out from a file, so that no video lies in memory. Nothing is sent twice by
/// itself: only the answer may have been lost.
class UGCUpload {
public:
    struct Part {
        std::string name;
        std::string text;
        /// In place of the text.
        std::filesystem::path file = {};
    };
    /// To "save" or "saveDraft", behind the user's code. What the service said: a template is published by any answer
    /// without an error status.
    static engine::Answer<std::string> Send(const std::string& route, std::vector<Part> parts,
                                            std::shared_ptr<engine::HttpProgress> progress = {});
    /// A draft is kept only by an answer that names it.
    static engine::Result<std::string> DraftId(const std::string& answer);
};

}  // namespace QuveloHesparo
