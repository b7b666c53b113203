/*
 * Turns files into assets and back, in two steps on the way in. A reader decodes the bytes, on a
 * worker or on the main thread, and returns either an error or a `Finish`. That closure holds the
 * decoded content and later makes the asset, with an `AssetSource` for looking up what it refers
 * to. Writers take a finished asset and give the bytes of a file. The table at the end ties both
 * to a file extension.
 */
#include <stdexcept>
#include <string>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/FileWeight.h"
#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshFile.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/ShaderContent.h"
#include "engine/graphics/Transfer.h"

// How this folder's assets are stored: pictures as PNG or JPEG, meshes in a form of their own, materials as
// JSON, shaders as text.

namespace engine {

namespace {

// A reference cast throws `std::bad_cast` if the asset is of another type, so a writer must be
// registered with the type it expects.
template <typename T>
const T& As(const Asset& asset) {
    return dynamic_cast<const T&>(asset);
}

std::vector<uint8_t> Bytes(const std::string& text) { return {text.begin(), text.end()}; }

// A view into the file's bytes, not a copy: it must not outlive them.
std::string_view Text(std::span<const uint8_t> file) {
    return {reinterpret_cast<const char*>(file.data()), file.size()};
}

// --- Textures

Result<AssetFormat::Finish> ReadTexture(std::span<const uint8_t> file) {
    Result<Image> image = DecodeImage(file);
    if (!image) return image.Error();
    // Where it isn't read by a worker, it is sent when somebody draws it.
    std::shared_ptr<SentImage> sent = OnMainThread() ? nullptr : SentImage::Send(*image);
    // The closure runs after the reader has returned, so it owns the pixels. They are moved out
    // when it runs, which makes it good for one call.
    return AssetFormat::Finish([image = std::make_shared<Image>(std::move(*image)),
                                sent](AssetSource&) -> Result<Shared<Asset>> {
        return Shared<Asset>(MakeTexture(std::move(*image), sent));
    });
}
// The bytes that the pixels take once decoded, at four each: 1024 by 512 weighs 2097152. The sides
// are widened before they are multiplied, so a large picture doesn't overflow an `int`. A file
// that can't be read weighs 0.
uint64_t WeighPicture(std::span<const uint8_t> file) {
    const Result<Image> size = PeekImage(file);
    return size ? uint64_t(size->width) * uint64_t(size->height) * 4 : 0;
}
const FileWeight weights[] = {{".png", WeighPicture}, {".jpg", WeighPicture}};

/// What a worker has read before anything was drawn. Nobody may ever draw; then its pixels are enough.
void SendTexture(Asset& asset) {
    if (gpu::IsOpen()) dynamic_cast<Texture&>(asset).Prepare();
}
std::vector<uint8_t> WritePng(const Asset& asset) {
    return EncodePng(As<Texture>(asset).Content());
}
std::vector<uint8_t> WriteJpeg(const Asset& asset) {
    // JPEG loses detail, so a picture that is read and written again doesn't keep its exact
    // pixels.
    return EncodeJpeg(As<Texture>(asset).Content(), 90);
}

// --- Meshes

Result<AssetFormat::Finish> ReadMeshFile(std::span<const uint8_t> file) {
    Result<MeshContent> mesh = ReadMesh(file);
    if (!mesh) return mesh.Error();
    std::shared_ptr<ReadyMesh> ready;
    try {
        // Made while `mesh` still has its geometry, which is moved away below. On the main thread
        // `ready` stays null, and the mesh is finished without it. Geometry that is refused with
        // `invalid_argument` becomes an error of this file and doesn't escape as an exception.
        if (!OnMainThread()) ready = std::make_shared<ReadyMesh>(mesh->geometry);
    } catch (const std::invalid_argument& error) {
        return Error{error.what()};
    }
    return AssetFormat::Finish([mesh = std::make_shared<MeshContent>(std::move(*mesh)),
                                ready](AssetSource&) -> Result<Shared<Asset>> {
        Result<Shared<Mesh>> made = MakeMesh(std::move(*mesh));
        if (!made) return made.Error();
        if (ready) ready->GiveTo(**made);
        return Shared<Asset>(*made);
    });
}
std::vector<uint8_t> WriteMeshFile(const Asset& asset) { return WriteMesh(As<Mesh>(asset)); }

// --- Shaders

Result<AssetFormat::Finish> ReadShader(std::span<const uint8_t> file) {
    // The text is copied because the file's bytes are only lent to the reader. Parsing waits for
    // the finish, so a fault in the shader shows there and not here.
    return AssetFormat::Finish(
        [text = std::string(Text(file))](AssetSource&) -> Result<Shared<Asset>> {
            Result<Shared<Shader>> shader = Shader::Parse("", text);
            if (!shader) return shader.Error();
            return Shared<Asset>(*shader);
        });
}
std::vector<uint8_t> WriteShader(const Asset& asset) {
    return Bytes(As<Shader>(asset).Inside().text);
}

// --- Materials
//
// {"shader": "Lit", "keywords": ["CUTOUT"], "queue": 2450, "_Color": "#FFEEDD", "_Wrap": 0.3,
//  "_MainTex": {"texture": "textures/cloth", "scale": [2, 2], "offset": [0, 0], "wrap": "Repeat"}}

Vector4 VectorFrom(const Json& json) {
    // A number fills `x` alone. A list is read at places 0 to 3 whatever its length, so a scale of
    // two numbers asks for items past its end as well. Other kinds leave the vector as it was
    // made.
    Vector4 vector;
    if (json.IsNumber()) vector.x = json.AsFloat();
    for (int i = 0; i < 4 && json.IsList(); ++i) vector[i] = json[i].AsFloat();
    return vector;
}

Json ToList(std::initializer_list<float> numbers) {
    Json list = Json::List();
    for (float number : numbers) list.Add(number);
    return list;
}

// A picture that isn't found is logged, and the material goes on without it; scale and offset are
// still set. An empty name counts as no picture and logs nothing.
void ReadTextureValue(Material& material, Property property, const Json& json,
                      AssetSource& source) {
    const std::string_view name = json["texture"].Text();
    auto texture = source.Find(name, typeid(Texture));
    auto* found = dynamic_cast<Texture*>(texture.Get());
    if (!found && !name.empty())
        Log::Error("there is no picture \"" + std::string(name) + "\" for the material \"" +
                   source.name + "\"");
    if (found) {
        // Mipmaps and wrap are set on the texture, not on the material, so whoever else uses that
        // texture gets them too. A wrap that isn't a known name leaves the texture's own.
        found->mipmaps = true;
        if (auto wrap = ReadEnum<Wrap>(json["wrap"].Text())) found->wrap = *wrap;
        LeaveToGpu(*found);
        material.SetTexture(property, Shared<Texture>(found));
    }
    if (json.Has("scale")) material.SetTextureScale(property, Vector2(VectorFrom(json["scale"])));
    if (json.Has("offset"))
        material.SetTextureOffset(property, Vector2(VectorFrom(json["offset"])));
}

// An unknown shader or a malformed colour fails the whole material, whereas a missing picture is
// only logged.
Result<Shared<Asset>> MakeMaterial(const Json& json, AssetSource& source) {
    auto shader = Shader::Find(json["shader"].Text());
    if (!shader) return Error{"there is no shader \"" + std::string(json["shader"].Text()) + "\""};
    auto material = Make<Material>(shader);
    material->name.clear();
    const Json& keywords = json["keywords"];
    for (size_t i = 0; keywords.IsList() && i < keywords.Size(); ++i)
        material->SetKeyword(keywords[i].Text());
    if (json.Has("queue")) material->SetQueue(int(json["queue"].AsInt()));
    for (auto [name, value] : json.Members()) {
        // Properties are known by their underscore. This passes over "shader", "keywords" and
        // "queue", which were read above.
        if (!name.starts_with('_')) continue;
        Property property(name);
        // The kind of JSON value decides: an object is a texture, text is a colour, and the rest
        // goes through `VectorFrom`.
        if (value.IsObject()) {
            ReadTextureValue(*material, property, value, source);
        } else if (value.IsText()) {
            std::optional<Color> color = Color::Parse(value.Text());
            if (!color) return Error{std::string(name) + " is no colour"};
            material->SetColor(property, *color);
        } else {
            material->SetVector(property, VectorFrom(value));
        }
    }
    return Shared<Asset>(material);
}

Result<AssetFormat::Finish> ReadMaterial(std::span<const uint8_t> file) {
    // Bad JSON is reported at once. Shader and pictures are looked up in the finish, since only
    // that is given the source.
    Result<Json> json = Json::Parse(Text(file));
    if (!json) return json.Error();
    return AssetFormat::Finish(
        [json = std::move(*json)](AssetSource& source) { return MakeMaterial(json, source); });
}

// The counterpart of the loop in `MakeMaterial`: each form written here is one that it reads. A
// property with a texture is written as such, even if it has a vector too. One that the shader
// doesn't declare becomes a list of four.
Json ToJson(const Material& material, Property property) {
    if (Shared<Texture> texture = material.Texture(property)) {
        Vector2 scale = material.TextureScale(property);
        Vector2 offset = material.TextureOffset(property);
        Json json = Json::Object();
        json.Set("texture", Resources::PathOf(*texture));
        json.Set("scale", ToList({scale.x, scale.y}));
        json.Set("offset", ToList({offset.x, offset.y}));
        json.Set("wrap", EnumName(texture->wrap));
        return json;
    }
    Vector4 value = material.Vector(property);
    const gpu::ShaderValue* declared = material.Shader()->Inside().Find(property);
    if (declared && declared->kind == gpu::ValueKind::Number) return value.x;
    if (declared && declared->kind == gpu::ValueKind::Color) {
        return "#" + Color{value.x, value.y, value.z, value.w}.Hex();
    }
    return ToList({value.x, value.y, value.z, value.w});
}

std::vector<uint8_t> WriteMaterial(const Asset& asset) {
    const auto& material = As<Material>(asset);
    Json json = Json::Object();
    json.Set("shader", material.Shader()->name);
    Json keywords = Json::List();
    for (const std::string& keyword : material.Keywords()) keywords.Add(keyword);
    if (keywords.Size()) json.Set("keywords", keywords);
    // Written only where it differs from the shader's. A material without an entry follows its
    // shader if that one's queue changes later.
    if (material.Queue() != material.Shader()->Queue()) json.Set("queue", material.Queue());
    for (Property property : material.Properties())
        json.Set(property.Name(), ToJson(material, property));
    return Bytes(json.WritePretty());
}

const AssetFormat::Register formats[] = {
    AssetFormat::Register({".png", typeid(Texture), ReadTexture, WritePng, SendTexture}),
    AssetFormat::Register({".jpg", typeid(Texture), ReadTexture, WriteJpeg, SendTexture}),
    AssetFormat::Register({".mesh", typeid(Mesh), ReadMeshFile, WriteMeshFile}),
    AssetFormat::Register({".shader", typeid(Shader), ReadShader, WriteShader}),
    AssetFormat::Register({".material", typeid(Material), ReadMaterial, WriteMaterial}),
};

}  // namespace

}  // namespace engine
