/*
 * Plays the phone's side for the module. The constructor teaches a ShellRecord what to answer to
 * each call, with a returned value, through the listener that came with the call, or both. SignIn
 * and SignUp go the other way and call into the module. Who is signed in isn't kept here but read
 * back from the record, so later answers follow what the module was told last. Permissions and the
 * picked file are looked up at the time of each call and can be changed in between.
 */
#include "host/FriendlyPhone.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/graphics/Image.h"
#include "engine/net/Http.h"
#include "engine/scene/Waits.h"
#include "engine/video/VideoFile.h"

using engine::ShellKind;
using engine::ShellValue;
using engine::Text;
using Values = std::span<const ShellValue>;

namespace {

// Upper case, because SetPermission raises the type before it looks here. The answers below are
// compared as they come.
constexpr std::array permissionTypes = {"CAMERA", "MICROPHONE", "CAMERAROLL", "PHONE_STATE",
                                        "VIBRATE"};
constexpr std::array permissionAnswers = {"ALLOWED", "DENIED_TEMPORARY", "DENIED"};

struct YesOrNo {
    const char* method;
    bool answer;
};
/// The user is signed out.
constexpr YesOrNo questions[] = {
    {"blockuser.NativeProxyBlockUser.canPlay", true},
    {"blockuser.NativeProxyBlockUser.isRestriction", false},
    {"blockuser.NativeProxyBlockUser.isBlocked", false},
    {"advertisement.NativeProxyAdvertisement.isSupported", true},
    {"advertisement.NativeProxyAdvertisement.isShowing", false},
    {"attendance.NativeProxyAttendance.canAttendance", false},
    {"purchasing.NativeProxyPurchasing.isInitialized", true},
    {"purchasing.NativeProxyPurchasing.isChildLimited", false},
    {"isInstallApplication", false},
};

struct Price {
    std::string_view product;
    const char* price;
};
/// What `home.json` sells. Everything else costs the least.
constexpr Price prices[] = {
    {"coins.2", "$4.99"}, {"coins.3", "$14.99"}, {"vokks.2", "$8.99"},
    {"slot.2", "$1.99"},  {"slot.3", "$1.99"},   {"day.1", "$1.99"},
};

bool IsVideo(const std::filesystem::path& file) {
    // Lowered first, so that CLIP.MP4 counts as a video too.
    std::string ending = Text::Lower(file.extension().string());
    return ending == ".mp4" || ending == ".mov";
}

/// Both plugins pass the activity first.
std::string TextAt(Values values, size_t place) {
    // Places count from 0, so calls that begin with the activity have their first own value at 1.
    // A missing one becomes a ShellError instead of a read past the end.
    if (values.size() <= place) throw engine::ShellError("the call has too few values");
    return values[place].To<std::string>();
}

/// As JSON; "" for what is none.
std::string VideoProperty(const std::string& file) {
    auto video = engine::VideoFile::Open(file);
    if (!video) return "";
    engine::Json property = engine::Json::Object();
    // The duration is the length times 1000, cut to a whole number: 2.5 becomes 2500.
    property.Set("width", (*video)->Width())
        .Set("height", (*video)->Height())
        .Set("duration", int64_t((*video)->Length() * 1000))
        .Set("rotation", (*video)->Turn());
    return property.Write();
}

std::string ImageProperty(const std::string& file) {
    auto bytes = engine::Files::Read(file);
    // A failed read hands its error on, so the one check below covers both a file that can't be
    // read and one that is no picture.
    auto picture = bytes ? engine::PeekImage(*bytes) : bytes.Error();
    if (!picture) return "";
    engine::Json property = engine::Json::Object();
    property.Set("width", picture->width).Set("height", picture->height).Set("rotation", 0);
    return property.Write();
}

}  // namespace

// Looks for the listener by its kind, not its place, so calls with any number of values before it
// can share this. With several listeners the first gets the answer.
void AnswerListener(Values values, const std::string& method, std::vector<ShellValue> answer) {
    auto listener = std::ranges::find(values, ShellKind::Handler, &ShellValue::Kind);
    if (listener == values.end()) return;
    listener->To<std::shared_ptr<engine::ShellHandler>>()->FromShell(method, std::move(answer));
}

FriendlyPhone::FriendlyPhone(engine::ShellRecord& shell) : shell_(shell) {
    for (const YesOrNo& question : questions) shell.Answer(question.method, question.answer);
    shell.Answer("service.NativeProxyService.getDUID", [](Values values) {
        AnswerListener(values, "onGetDUID", {"linux-device"});
        return ShellValue();
    });
    // Whoever is asked to sign up does so.
    shell.Answer("registrationrecommend.NativeProxyRegistrationRecommend.onOpen", [this](Values) {
        // Posted rather than called: SignUp calls into the module, which is itself still waiting
        // for the return of this call.
        engine::Post([this] { SignUp(); });
        return ShellValue();
    });
    // Adverts are over at once, and the store sells everything to everybody.
    shell.Answer("advertisement.NativeProxyAdvertisement.onShow", [](Values values) {
        constexpr int32_t finished = 2;
        AnswerListener(values, "onShowCallback", {finished});
        return ShellValue();
    });
    shell.Answer("purchasing.NativeProxyPurchasing.getDisplayPrice", [](Values values) {
        // Only the exact name of a product finds its price: coins.2 costs $4.99, an unlisted one
        // $0.99.
        const auto* known = std::ranges::find(prices, TextAt(values, 0), &Price::product);
        return ShellValue(known == std::end(prices) ? "$0.99" : known->price);
    });
    shell.Answer("purchasing.NativeProxyPurchasing.purchase", [this](Values values) {
        engine::Json product(values[0].To<std::string>());
        // The span doesn't own its values, so they are copied for an answer that may come after
        // this call has returned. What the service says is ignored: the purchase succeeds even
        // with no service set.
        AskPurse(product, [product, asked = std::vector(values.begin(), values.end())](auto&&) {
            AnswerListener(asked, "onPurchase",
                           {"{\"isSuccess\":true,\"productId\":" + product.Write() + "}"});
        });
        return ShellValue();
    });
    shell.Answer("service.NativeProxyService.syncCredit", [this](Values values) {
        // Nothing is bought here, so this only asks for the balance. The values are copied for the
        // same reason as in a purchase.
        AskPurse({}, [asked = std::vector(values.begin(), values.end())](const engine::Json& left) {
            // When the balance isn't known, the listener hears nothing at all rather than a
            // made-up number.
            if (left.IsObject()) AnswerListener(asked, "onSyncCredit", {left.Write()});
        });
        return ShellValue();
    });
    // Looks are kept, posts are taken.
    shell.Answer("service.NativeProxyService.saveMetadata", [](Values values) {
        AnswerListener(values, "onSaveMetadata", {true});
        return ShellValue();
    });
    shell.Answer("ui.NativeProxyFeed.onUpload", [](Values values) {
        AnswerListener(values, "onUploadCallback", {true});
        return ShellValue();
    });
    // Who takes part in a booth: the user alone.
    for (const char* question : {"openCharacterSelector", "selectBoothContent"}) {
        shell.Answer(
            std::string("ui.NativeProxyMemberSelector.") + question, [this](Values values) {
                // Read at the time of the call, so it is whoever has signed in by then.
                engine::Json chosen =
                    engine::Json::Object().Set("characters", engine::Json::List().Add(SignedIn()));
                // Both questions are answered under this one callback name.
                AnswerListener(values, "onOpenCharacterSelectorCallback", {chosen.Write()});
                return ShellValue();
            });
    }
    // In a film, too.
    shell.Answer("template.NativeProxyTemplate.getDefaultSelectedMembers", [](Values values) {
        AnswerListener(values, "onDefaultSelectedMembersCallback", {R"({"characters":[]})"});
        return ShellValue();
    });
    const std::string permission = "me.quvelo.plugins.permission.NativePermission.";
    shell.Answer(permission + "checkPermission", [this](Values values) -> ShellValue {
        // Only what Ask has granted counts. A type that was never requested is DENIED, even when
        // nothing refuses it.
        return granted_.contains(TextAt(values, 1)) ? "ALLOWED" : "DENIED";
    });
    shell.Answer(permission + "requestPermission", [this](Values values) {
        AnswerListener(values, "onPermission", {Ask(TextAt(values, 1))});
        return ShellValue();
    });
    const std::string gallery = "me.quvelo.plugins.cameraroll.NativeCameraRoll.";
    shell.Answer(gallery + "pickMedia", [this](Values values) -> ShellValue {
        // The listener gets three values either way: whether something was picked, whether it is a
        // video, and the path. With nothing picked they are false, false and an empty value.
        ShellValue path = picked_ ? ShellValue(picked_->string()) : ShellValue();
        AnswerListener(values, "onPicked",
                       {picked_.has_value(), picked_ && IsVideo(*picked_), path});
        return true;
    });
    shell.Answer(gallery + "getVideoProperty",
                 [](Values values) -> ShellValue { return VideoProperty(TextAt(values, 1)); });
    shell.Answer(gallery + "getImageProperty",
                 [](Values values) -> ShellValue { return ImageProperty(TextAt(values, 1)); });
    // The path comes back as it was given, since pickMedia already hands out the file's own path.
    shell.Answer(gallery + "getCameraRollMedia",
                 [](Values values) -> ShellValue { return TextAt(values, 1); });
}

// Posts one object keyed by the user, such as {"ann":{"product":"coins.2"}}, and passes on the
// part of the reply under the same key. Without a service or a user it calls back before it
// returns, so callers must be ready for both orders.
void FriendlyPhone::AskPurse(const engine::Json& bought,
                             std::function<void(const engine::Json&)> then) {
    const std::string user = SignedIn()["userId"].AsText();
    if (service.empty() || user.empty()) return then({});
    engine::Json question = engine::Json::Object();
    question.Set(user, engine::Json::Object().Set("product", bought));
    engine::Http::Send({.url = service + "/purses", .method = "POST", .body = question.Write()})
        .Then(scope_, [user, then](const engine::Result<engine::HttpResponse>& answer) {
            // Called after a failed request or an unreadable body too, so that a purchase still
            // gets its answer.
            then(engine::Json::Parse(answer ? answer->body : "").ValueOr({})[user]);
        });
}

// Rebuilds the user from the calls in the record. It doesn't stop at the first match: each later
// setAccountUser replaces the one before, so a second sign-in wins.
engine::Json FriendlyPhone::SignedIn() const {
    engine::Json user = engine::Json::Object();
    for (const auto& entry : shell_.Entries()) {
        if (entry.method == "setAccountUser" && !entry.values.empty())
            user = engine::Json::Parse(entry.values[0].To<std::string>()).ValueOr({})["user"];
    }
    engine::Json person = engine::Json::Object();
    // All three fields are set even when nobody has signed in. AskPurse and SignUp rely on that
    // and only test whether userId is empty.
    for (const char* field : {"userId", "characterId", "name"})
        person.Set(field, user[field].Text());
    return person;
}

// Fills in only what the account lacks and keeps what the caller has set. From
// {"user":{"userId":"ann"}} the module hears characterId "ann", isRegistered true and a picture
// under /faces/ann. The token it gets first is simply the user's id.
void FriendlyPhone::SignIn(engine::Json account) {
    engine::Json& user = account.At("user");
    if (!user.Has("characterId")) user.Set("characterId", user["userId"]);
    if (!user.Has("isRegistered")) user.Set("isRegistered", true);
    const std::string id = user["userId"].AsText();
    // The service is read now, so it has to be set before somebody signs in; a later change
    // doesn't reach this picture.
    if (!user.Has("profilePic")) user.Set("profilePic", service + "/faces/" + id);
    const std::string handler = "service.NativeProxyServiceHandler.";
    shell_.CallModule(handler + "setAuthToken", id);
    shell_.CallModule(handler + "setAccountUser", account.Write());
}

// Keeps the id of a user who is already known; only nobody becomes "guest". SignedIn leaves out
// isRegistered, so SignIn sets it to true, and that is what makes the user a registered one.
void FriendlyPhone::SignUp() {
    engine::Json user = SignedIn();
    if (user["userId"].Text().empty()) user.Set("userId", "guest");
    SignIn(engine::Json::Object().Set("user", std::move(user)));
    // The module hears both stages, in this order, after the account, so it knows the new user by
    // the time the screen closes.
    for (const char* stage : {"onClosing", "onClosed"})
        shell_.CallModule(
            std::string("registrationrecommend.NativeProxyRegistrationRecommendHandler.") + stage);
}

// Both words are checked before anything changes, so a call that throws leaves the permissions as
// they were.
void FriendlyPhone::SetPermission(std::string_view type, std::string_view answer) {
    std::string name = Text::Upper(type);
    if (std::ranges::count(permissionTypes, name) == 0)
        throw std::runtime_error("there is no permission " + name);
    if (std::ranges::count(permissionAnswers, answer) == 0)
        throw std::runtime_error("a permission can't be " + std::string(answer));
    refusals_.erase(name);
    // ALLOWED only lifts the refusal. The permission counts as granted once the module requests it
    // and Ask notes it.
    if (answer == "ALLOWED") return;
    refusals_[name] = answer;
    granted_.erase(name);
}

// A path that is no regular file throws and leaves the earlier pick in place.
void FriendlyPhone::SetPicked(std::filesystem::path file) {
    if (!std::filesystem::is_regular_file(file))
        throw std::runtime_error("there is no file " + file.string());
    picked_ = std::move(file);
}

// A refusal goes first and comes back word for word, so the module can tell DENIED_TEMPORARY from
// DENIED. Without one the type is granted and remembered, which is what checkPermission looks at
// later.
std::string FriendlyPhone::Ask(const std::string& type) {
    if (auto refusal = refusals_.find(type); refusal != refusals_.end()) return refusal->second;
    granted_.insert(type);
    return "ALLOWED";
}
