#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <exception>
#include <stdexcept>
#include <thread>

#include "engine/animation/Clip.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/avatar/StarterLook.h"

using namespace engine;
using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;

namespace {

/// Frames take hardly any time here, and nothing that swings would come to rest in them: they count as if they did.
void ShowFrame(World& world, double seconds = 1 / 60.0) {
    detail::Clocks::Advance(seconds);
    world.Step();
}

Vector3 PointOf(const Json& json) {
    return {json[0].AsFloat(), json[1].AsFloat(), json[2].AsFloat()};
}

/// As the stand-in of the service knows them.
QuveloMetadata LookOf(std::string_view account) {
    const auto text = Files::ReadText("servers/service/contents.json");
    const Json contents = Json::Parse(text.ValueOr("")).ValueOr({});
    for (const Json& character : contents["characters"]) {
        if (character["characterId"].Text() == account)
            return QuveloMetadata::Parse(character.Write()).value();
    }
    return StarterLook(account);
}

/// What it wears stands as "id" or "id colour", by property. Without that it is the account of its name.
QuveloMetadata Described(const Json& look) {
    if (!look.Has("wears")) return LookOf(look["name"].Text());
    QuveloMetadata made = QuveloMetadata::CreateDefault();
    for (const auto& [name, value] : look["wears"].Members()) {
        auto flag = QuveloPropertyFlags::Parse(name);
        std::string id(value.Text());
        size_t space = id.find(' ');
        if (space != id.npos) {
            made.SetColor(flag, id.substr(space + 1));
            id.resize(space);
        }
        if (!id.empty()) made.Set(flag, "@" + id);
    }
    for (auto& shape : made.BlendShapes) shape.value = look["shapes"][shape.name].AsFloat();
    made.IsMale = look["male"].AsBool();
    made.SetDeformations(QuveloMetadata::DeformationItem::Parse(look["bones"].Write()));
    return made;
}

QuveloContext& Dressed(World& world, const Json& look) {
    QuveloContext& avatar = QuveloContext::Create(nullptr, Described(look));
    double began = Time::Real();
    while (avatar.IsContentLoading()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ShowFrame(world, 0.001);
        if (Time::Real() > began + 30) throw std::runtime_error("an avatar doesn't load");
    }
    // What can't be had is replaced by something plain, or missing.
    for (const auto& [name, value] : look["wears"].Members()) {
        const std::string id(value.Text().substr(0, value.Text().find(' ')));
        const auto flag = QuveloPropertyFlags::Parse(name);
        const auto* attribute = QuveloPropertyFlags::Attribute(flag);
        const bool isWorn = attribute && (attribute->customizer == QuveloCustomizerFlag::Clothes ||
                                          attribute->customizer == QuveloCustomizerFlag::Headwear);
        if (id.empty() || !isWorn) continue;
        const auto* worn = avatar.GetWearable(flag);
        if (!worn || worn->Owner()->name != id)
            throw std::runtime_error(id + " can't be worn as " + std::string(name));
    }
    return avatar;
}

void Pose(World& world, QuveloContext& avatar, const Json& look) {
    auto clip = Resources::Load<Clip>("figures/" + std::string(look["clip"].Text()));
    if (!clip) throw std::runtime_error("no clip " + look["clip"].AsText());
    // Hair and cloth come to rest.
    for (int frame = 0; frame < 90; ++frame) {
        clip->Sample(*avatar.Renderer()->Object().Parent(), clip->length * look["at"].AsFloat());
        ShowFrame(world);
    }
    std::vector<QuveloMetadata::BlendShapeItem> mood;
    for (const auto& [name, value] : look["mood"].Members())
        mood.push_back({std::string(name), value.AsFloat()});
    // Face bones follow the mood in the next frame.
    clip->Sample(*avatar.Renderer()->Object().Parent(), clip->length * look["at"].AsFloat());
    avatar.ApplyFacialExpressions(mood);
    ShowFrame(world);
}

void Save(const std::string& file, const Image& picture) {
    std::vector<uint8_t> bytes = EncodePng(picture);
    if (!Files::Write(file, {reinterpret_cast<const char*>(bytes.data()), bytes.size()}))
        throw std::runtime_error("can't write " + file);
}

/// From where an avatar is looked at: "views", or those that its "from" names.
const Json& ViewsOf(const Json& looks, const Json& avatar) {
    const std::string name = "views" + avatar["from"].AsText();
    const Json& views = looks[name];
    if (views.Size() == 0) throw std::runtime_error("the looks have no \"" + name + "\"");
    return views;
}

Json Only(const Json& looks, const std::vector<std::string>& names) {
    Json chosen = Json::List();
    for (const std::string& name : names) {
        const size_t before = chosen.Size();
        for (const Json& avatar : looks["avatars"]) {
            if (avatar["name"].Text() == name) chosen.Add(avatar);
        }
        if (chosen.Size() == before) throw std::runtime_error("the looks have no \"" + name + "\"");
    }
    Json only = looks;
    only.Set("avatars", std::move(chosen));
    return only;
}

/// One sheet; or, for a folder's name, a picture of each avatar that has a name, before the looks' "ground", if any.
void MakeSheet(const std::string& file, int side, const Json& looks) {
    const bool isSheet = file.ends_with(".png");
    detail::Clocks::TakeInHand(Time::UtcMs());
    World world;
    SceneObject& sun = SceneObject::Create("Sun");
    sun.SetAngles({35, 205, 0});
    sun.Add<Light>();
    SceneObject& eye = SceneObject::Create("Eye");
    const auto ground = Color::Parse(looks["ground"].Text());
    auto& camera = eye.Add<Camera>([&](Camera& made) {
        made.background = ground.value_or(Color(0.93F, 0.94F, 0.97F, isSheet ? 1.0F : 0.0F));
        made.near = 0.05F;
        // It draws when it is told.
        made.SetEnabled(false);
        made.target = RenderTarget::Borrow(side, side, {24, 4});
    });
    auto& room = eye.Add<Quvelo::QuveloRoomRenderer>();
    const Json& avatars = looks["avatars"];
    if (avatars.Size() == 0) throw std::runtime_error("the looks have no \"avatars\"");
    int count = 0;
    for (size_t i = 0; i < avatars.Size(); ++i) count += int(ViewsOf(looks, avatars[i]).Size());
    const int columns = std::min(int(looks["columns"].AsInt(4)), count);
    Image sheet(columns * side, (count + columns - 1) / columns * side);
    int number = 0;
    for (size_t i = 0; i < avatars.Size(); ++i) {
        QuveloContext& avatar = Dressed(world, avatars[i]);
        room.context = avatar;
        Pose(world, avatar, avatars[i]);
        const Json& views = ViewsOf(looks, avatars[i]);
        for (size_t k = 0; k < views.Size(); ++k, ++number) {
            const Json& view = views[k];
            room.SetEnabled(view["room"].AsBool());
            ShowFrame(world);
            eye.SetPosition(PointOf(view["eye"]));
            eye.LookAt(PointOf(view["to"]));
            camera.angle = view["angle"].AsFloat();
            camera.DrawNow();
            Image picture = camera.target->Read();
            if (!isSheet) {
                Save(file + "/" + avatars[i]["name"].AsText() + ".png", picture);
                continue;
            }
            int left = number % columns * side;
            int bottom = sheet.height - (number / columns + 1) * side;
            for (int y = 0; y < side; ++y) {
                std::copy_n(&picture.pixels[size_t(y * side) * 4], side * 4,
                            &sheet.pixels[size_t((bottom + y) * sheet.width + left) * 4]);
            }
        }
        DestroyNow(avatar.Object());
    }
    if (isSheet) Save(file, sheet);
}

/// What a booth shows after a second, or at the moment that its row names, cut to a square. Its people begin with the
/// "first" one.
void SaveBooth(World& world, const std::string& folder, const std::string& path, int side,
               const Json& looks) {
    const std::string id = path.substr(path.rfind('/') + 1);
    const Json& row = looks["booths"][id];
    const Json& people = looks["people"];
    Quvelo::QuveloRenderMessage message;
    // Unlike a photo's, its ground is never transparent.
    message.type = "videobooth";
    message.width = side;
    for (size_t i = 0; i < people.Size(); ++i)
        message.characterMetadatas.push_back(
            Described(people[(size_t(row["first"].AsInt()) + i) % people.Size()]));
    Json content = Json::Object();
    content.Set("path", path);
    message.renderData = Json::Object();
    message.renderData.Set("content", std::move(content))
        .Set("maxUserCount", int64_t(people.Size()));
    auto made = Quvelo::QuveloRenderer::Render(std::move(message));
    while (!made.Ready()) world.Step();
    if (!made.Get()) throw std::runtime_error(id + ": " + made.Get().Error().text);

    Quvelo::QuveloRendering& rendering = **made.Get();
    Camera& camera = *rendering.Booth()->MainCamera();
    const float shape = float(rendering.Picture()->Width()) / float(rendering.Picture()->Height());
    camera.target = RenderTarget::Borrow(side, side, {24, 4});
    // Tiles lie on white.
    camera.background = {0.95F, 0.94F, 1, 1};
    if (shape < 1)
        camera.angle =
            glm::degrees(2 * std::atan(std::tan(glm::radians(camera.angle) / 2) * shape));
    rendering.Booth()->ShowAt(row["at"].AsDouble(1));
    // Hair and cloth come to rest.
    for (int frame = 0; frame < 30; ++frame) world.Step();
    camera.DrawNow();
    Save(folder + "/" + id + ".png", camera.target->Read());
}

/// A picture of each booth, for its tile.
void SaveBooths(const std::string& folder, int side, const Json& looks) {
    World world;
    for (const std::string& path : Resources::List("booths", typeid(Template)))
        SaveBooth(world, folder, path, side, looks);
}

}  // namespace

/// contact-sheet FILE.png|FOLDER [SIDE [LOOKS.json [NAME…]]]: avatars of the starter content from several sides, to be
/// looked at, all or those of these names; or, for looks with "booths", a picture of each booth.
int main(int count, char** arguments) {
    if (count < 2 || *arguments[1] == '-') {
        std::puts("contact-sheet FILE.png|FOLDER [SIDE [LOOKS.json [NAME…]]]");
        return 2;
    }
    try {
        auto text = Files::ReadText(count > 3 ? arguments[3] : "tools/contact-sheet/looks.json");
        if (!text) throw std::runtime_error(text.Error().text);
        auto looks = Json::Parse(*text);
        if (!looks) throw std::runtime_error(looks.Error().text);
        if (count > 4) *looks = Only(*looks, {arguments + 4, arguments + count});
        const int side = count > 2 ? std::atoi(arguments[2]) : 1024;
        looks->Has("booths") ? SaveBooths(arguments[1], side, *looks)
                             : MakeSheet(arguments[1], side, *looks);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
