#pragma once

#include <string>
#include <vector>

#include "engine/base/Answer.h"

/// Hands texts and files to other applications of the phone.
class NativeShare {
public:
    struct Content {
        std::string body;
        std::string subject;
        /// "text/plain" shares the texts alone.
        std::string mimeType;
        /// A file or an address; only this one goes along. The receiver may read it, and nobody else.
        std::string url;
    };
    /// With a chooser the user picks who gets it.
    static engine::Result<> Share(const Content& content, bool chooser = true);
    /// The first file takes the place of an empty `url`.
    static engine::Result<> ShareMultiple(Content content,
                                          const std::vector<std::string>& filePaths,
                                          bool chooser = true);
};
