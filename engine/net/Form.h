#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/net/Http.h"

namespace engine {

/// The fields of a form. While there are only texts they are sent URL-encoded, with files as multipart.
class Form {
public:
    Form& Add(std::string name, std::string text);
    /// Without a file name it is "<field>.png" or "<field>.dat", by its bytes.
    Form& AddFile(std::string name, std::vector<uint8_t> bytes, std::string fileName = {},
                  std::string contentType = {});

    enum class Kind : uint8_t { Fitting, Multipart };
    /// Makes it the request's body; of this kind also when there are only texts.
    void WriteTo(HttpRequest& request, Kind kind = Kind::Fitting) const;

private:
    struct Field {
        std::string name;
        std::string value;
        bool isFile;
        std::string fileName;
        std::string contentType;
    };
    std::string Multipart(const std::string& boundary) const;

    std::vector<Field> fields_;
};

}  // namespace engine
