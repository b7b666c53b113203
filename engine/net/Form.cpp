/*
 * Keeps a form's fields in the order they were added and turns them into the body and the content
 * type of a request. `Add` and `AddFile` return the form, so calls can be chained. `WriteTo`
 * chooses the encoding and leaves the fields as they are, so one form can be written several
 * times.
 */
#include "engine/net/Form.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/net/Url.h"

namespace engine {

namespace {

bool IsPng(std::string_view bytes) { return bytes.starts_with("\x89PNG\r\n\x1A\n"); }

/// Inside of quotes a header takes neither these nor line breaks.
std::string Quoted(const std::string& text) {
    // The name q".bin is sent as "q%22.bin".
    std::string plain = Text::Replace(text, "\"", "%22");
    return "\"" + Text::Replace(Text::Replace(plain, "\r", "%0D"), "\n", "%0A") + "\"";
}

}  // namespace

Form& Form::Add(std::string name, std::string text) {
    fields_.push_back({std::move(name), std::move(text), false, {}, {}});
    return *this;
}

Form& Form::AddFile(std::string name, std::vector<uint8_t> bytes, std::string fileName,
                    std::string contentType) {
    std::string content(bytes.begin(), bytes.end());
    // Both guesses look at the name and the bytes, so they must come before these are moved into
    // the field.
    if (fileName.empty()) fileName = name + (IsPng(content) ? ".png" : ".dat");
    if (contentType.empty())
        contentType = IsPng(content) ? "image/png" : "application/octet-stream";
    fields_.push_back(
        {std::move(name), std::move(content), true, std::move(fileName), std::move(contentType)});
    return *this;
}

void Form::WriteTo(HttpRequest& request, Kind kind) const {
    // One file is enough for multipart, whatever kind was asked for.
    if (kind == Kind::Multipart || std::ranges::any_of(fields_, &Field::isFile)) {
        std::string boundary = "----" + Random::Id();
        request.headers.Set("Content-Type", "multipart/form-data; boundary=" + boundary);
        request.body = Multipart(boundary);
        return;
    }
    std::vector<std::pair<std::string, std::string>> values;
    for (const Field& field : fields_) values.emplace_back(field.name, field.value);
    request.headers.Set("Content-Type", "application/x-www-form-urlencoded");
    request.body = Url::JoinQuery(values);
}

std::string Form::Multipart(const std::string& boundary) const {
    std::string body;
    for (const Field& field : fields_) {
        // Each part is a boundary line, its headers, an empty line and the value. The line break
        // after the value belongs to the next boundary and not to the value.
        body += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + Quoted(field.name);
        if (field.isFile) {
            body +=
                "; filename=" + Quoted(field.fileName) + "\r\nContent-Type: " + field.contentType;
        }
        body += "\r\n\r\n" + field.value + "\r\n";
    }
    // Two dashes after the boundary end the body.
    return body + "--" + boundary + "--\r\n";
}

}  // namespace engine
