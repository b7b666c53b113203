/*
 * Makes a picture, or a booth that plays on, out of a message. Render starts a routine that owns
 * one RenderWork and answers through a promise. Run checks the message and then goes one of two
 * ways: Pose prepares the poses, dresses leased avatars and takes their picture; Film loads the
 * booth, fills its places, dresses the avatars and builds the stage. Their steps share the
 * message, whose descriptions are used up by dressing, and the rendering, which collects avatars,
 * picture and log and is handed out at the end.
 */
#include "module/QUVELO.Renderer/QuveloRenderer.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Renderer/BoothStage.h"
#include "module/QUVELO.Renderer/Poses.h"
#include "module/QUVELO/description/QuveloCustomMetadataProvider.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloBoothRenderer.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

namespace Quvelo {

using engine::Error;
using engine::Result;
using engine::SceneObject;
using engine::Time;
using engine::Vector3;
using Rendering = std::shared_ptr<QuveloRendering>;

namespace {

constexpr int largestSide = 4096;
/// So long avatars may take to dress.
constexpr double patience = 60;
/// What plays on completes itself: so long it waits for the last things, then it goes on with stand-ins.
constexpr double patienceOfFilms = 10;

void Move(QuveloContext& avatar, const QuveloRenderMessage::BoneTransform& by) {
    SceneObject* bone = by.name.empty() ? nullptr : avatar.Bone(by.name);
    SceneObject& moved = bone ? *bone : avatar.Object();
    bool adds = by.relative;
    // Relative adds to what the bone has: at (0, 1, 0), a move by (0, 0, 1) ends at (0, 1, 1),
    // otherwise at (0, 0, 1). Angles are added axis by axis, while scales multiply, so 2 on 1.5
    // gives 3. That is why the neutral values are 0 and 1.
    if (by.position)
        moved.SetLocalPosition(*by.position + (adds ? moved.LocalPosition() : Vector3()));
    if (by.rotation) moved.SetLocalAngles(*by.rotation + (adds ? moved.LocalAngles() : Vector3()));
    if (by.scale) moved.SetLocalScale(*by.scale * (adds ? moved.LocalScale() : Vector3(1)));
}

/// What the message says about its avatars, cyclically over all of them.
void ApplyMetadataOverrides(QuveloRenderMessage& message) {
    const engine::Json& text = message.renderData["metadataOverride"];
    // The text replaces the list even if no override comes out of it.
    auto overrides = text.IsText() ? QuveloBoothRenderer::LoadOverrideMetadatas(text.Text())
                                   : message.metadataOverrides;
    // Two overrides over three avatars apply as 0, 1, 0. Without any, the loop must not run, as
    // the modulo would divide by zero.
    for (size_t i = 0; i < message.characterMetadatas.size() && !overrides.empty(); ++i)
        message.characterMetadatas[i].Apply(overrides[i % overrides.size()]);
}

}  // namespace

/// One message on its way.
class RenderWork {
public:
    RenderWork(QuveloRenderMessage message, QuveloBooth::FilmedBy filmedBy)
        : message_(std::move(message)),
          filmedBy_(filmedBy),
          rendering_(std::make_shared<QuveloRendering>()) {
        // Reads the member, because the parameter has been moved from by now.
        rendering_->name_ = message_.type + " :: " + message_.messageId;
    }

    engine::RoutineOf<Result<Rendering>> Run() {
        bool isVideo = message_.type == "videobooth";
        playsOn_ = isVideo || filmedBy_ == QuveloBooth::FilmedBy::Others;
        bool isBooth = isVideo || message_.type == "photobooth";
        const PoseType* type = PoseType::Find(message_.type);
        if (!type && !isBooth) co_return Error{"Invalid Render Message"};
        // Booths are checked too, although their height is worked out later from the width. A
        // width that is too large fails here even if the message shrinks.
        bool fits = std::min(message_.width, message_.height) > 0 &&
                    std::max(message_.width, message_.height) <= largestSide;
        if (!fits) co_return Error{"Invalid capture Size"};
        if (!message_.characterIds.empty()) co_return Error{"avatars have no ids here"};
        // Needed beside the check in Parse, which sees only described avatars and only messages
        // that come as text.
        if (std::max(message_.characterMetadatas.size(), message_.characterHashCodes.size()) >
            QuveloRenderMessage::MostAvatars)
            co_return Error{"too many avatars"};
        Log("Start Prepre");
        Result<> done = isBooth ? co_await Film(isVideo) : co_await Pose(*type);
        if (!done) co_return done.Error();
        Log("End Capture");
        co_return rendering_;
    }

private:
    void Log(std::string text) {
        rendering_->log_.push_back({Time::Real(), Time::Frame(), std::move(text)});
    }

    engine::RoutineOf<Result<>> Pose(PoseType type) {
        // Users' avatars will replace the described ones in Describe, so their number counts if
        // there are any.
        size_t avatars = message_.characterHashCodes.empty() ? message_.characterMetadatas.size()
                                                             : message_.characterHashCodes.size();
        // Comes before the avatars are asked for and leased, so a message with wrong render data
        // fails early.
        auto pose = co_await type.prepare(message_.renderData, avatars);
        if (!pose) co_return pose.Error();
        Result<> described = co_await Describe();
        if (!described) co_return described.Error();
        if (message_.characterMetadatas.empty()) co_return Error{"metadata is empty."};
        Result<> dressed = co_await Dress();
        if (!dressed) co_return dressed.Error();
        Log("Start Capture");
        // Nothing waits between the end of Dress and this, so the avatars are taken in the state
        // that Dress has checked.
        TakePicture(*pose);
        co_return engine::Nothing();
    }

    engine::RoutineOf<Result<>> Film(bool isVideo) {
        BoothStage stage;
        Result<> loaded = co_await stage.Load(message_.renderData);
        if (!loaded) co_return loaded.Error();
        // From here on the time and the override text are read from the booth's full description,
        // not from what the message said.
        message_.renderData = stage.Description();
        Result<> described = co_await Describe();
        if (!described) co_return described.Error();
        // With four places to fill and one avatar brought, three of the booth's own are asked for.
        // If two come, Fill gives the last place to a copy of the first avatar.
        size_t missing = stage.MissingAvatars(message_.characterMetadatas.size());
        // Without one of the booth's own people the others repeat.
        (void)co_await AskFor(stage.DefaultAvatars(missing));
        stage.Fill(message_.characterMetadatas);
        Result<> dressed = co_await Dress();
        if (!dressed) co_return dressed.Error();
        const float shape = stage.AspectRatio();
        if (message_.shrinks)
            message_.width = int32_t(std::min(float(message_.width) * std::max(shape, 1.0F),
                                              float(largestSide) * std::min(shape, 1.0F)));
        int height = int(float(message_.width) / shape);
        // Checked again, since the shape can push the height out of range: 512 across at a ratio
        // of 1000 rounds down to 0.
        if (height < 1 || height > largestSide) co_return Error{"Invalid capture Size"};
        Log("Start Capture");
        rendering_->content_ = stage.Content();
        // Stored before anything is built on it, so that the rendering's destructor destroys the
        // stage even when a later step fails.
        rendering_->stage_ = QuveloBooth::OpenStage();
        rendering_->booth_ = QuveloBooth::Build(*stage.Template(), *rendering_->stage_,
                                                rendering_->avatars_.List(), filmedBy_);
        // Whoever films it brings the camera, so this rendering has no picture.
        if (filmedBy_ == QuveloBooth::FilmedBy::Others) co_return engine::Nothing();
        co_return OpenCamera(isVideo, height);
    }

    Result<> OpenCamera(bool isVideo, int height) {
        QuveloBooth& booth = *rendering_->booth_;
        engine::Camera* camera = booth.MainCamera();
        if (!camera) return Error{"a booth has no camera"};
        rendering_->picture_ = engine::RenderTarget::Borrow(message_.width, height,
                                                            engine::TargetOptions{.samples = 4});
        AddSunIfDark(*camera);
        camera->target = rendering_->picture_;
        camera->background = isVideo ? engine::Color{1, 1, 1, 1} : engine::Color{0, 0, 0, 0};
        // Has to come before the drawing, which takes the booth as it stands at that moment.
        if (!isVideo) booth.ShowAt(message_.renderData["time"].AsDouble());
        camera->DrawNow();
        // A photo is drawn just once, above, over a transparent background. A video's camera stays
        // on and keeps filming into the same target, over white.
        camera->SetEnabled(isVideo);
        return engine::Nothing();
    }

    /// All descriptions are there.
    engine::RoutineOf<Result<>> Describe() {
        // AskFor appends, so without this the described avatars would stand in front of the
        // users'. Without hash codes the descriptions stay, and asking for nobody succeeds.
        if (!message_.characterHashCodes.empty()) message_.characterMetadatas.clear();
        co_return co_await AskFor(message_.characterHashCodes);
    }

    /// Adds those that can be had, and tells whether these are all.
    engine::RoutineOf<Result<>> AskFor(std::vector<std::string> hashCodes) {
        std::vector<QuveloServiceRequest<>> requests;
        for (const std::string& hash : hashCodes)
            requests.push_back(QuveloService::GetMetadataFromHash(hash));
        size_t found = 0;
        // Awaited in the order of the hash codes, whichever answer comes first, so avatars keep
        // the numbers that poses and bones go by.
        for (auto& request : requests) {
            co_await request;
            auto description = QuveloCustomMetadataProvider::ReadAnswer(request.Json());
            if (!description) continue;
            message_.characterMetadatas.push_back(std::move(*description));
            ++found;
        }
        if (found < hashCodes.size()) co_return Error{"a user's avatar can't be had"};
        co_return engine::Nothing();
    }

    engine::RoutineOf<Result<>> Dress() {
        // Runs after the places are filled, so that repeated avatars get overrides as well, and
        // before the descriptions are moved away below.
        ApplyMetadataOverrides(message_);
        rendering_->avatars_ = QuveloRenderingLayer::Lease(message_.characterMetadatas.size());
        Log("apply metadatas");
        std::vector<engine::RoutineHandle> dressing;
        std::vector<QuveloContext*> avatars = rendering_->avatars_.Avatars();
        for (size_t i = 0; i < avatars.size(); ++i) {
            QuveloMetadata& description = message_.characterMetadatas[i];
            // The wider wish wins when both are set.
            if (message_.ignoreDeformations) {
                description.IgnoreDeformations();
            } else if (message_.ignoreRootTransform) {
                description.IgnoreDeformationsRootTransform();
            }
            dressing.push_back(engine::Dispatcher::Start(
                avatars[i]->WaitApplyMetadataWithCleanup(std::move(description)), *avatars[i]));
        }
        Log("Wait metadatas");
        const double began = Time::Real();
        auto isBusy = [&] {
            // Both ways the dressing routines must have finished. After that an avatar has to be
            // up to date, but where the booth plays on, ten seconds later it is enough that it was
            // shown once. So at 12 seconds a video goes on with an avatar that is still loading,
            // while a picture keeps waiting, up to the limit of 60.
            bool takesStandIns = playsOn_ && Time::Real() > began + patienceOfFilms;
            return !std::ranges::all_of(dressing, &engine::RoutineHandle::Done) ||
                   !std::ranges::all_of(rendering_->avatars_.Avatars(), [&](const auto* avatar) {
                       return takesStandIns ? avatar->WasShown() : avatar->IsUpToDate();
                   });
        };
        // Asked first in each round: once an avatar has ended the others aren't waited for, and
        // the check after the loop reports it.
        while (rendering_->avatars_.Whole() && isBusy()) {
            if (Time::Real() > began + patience)
                co_return Error{"the avatars take too long to dress"};
            co_await engine::NextFrame();
        }
        co_await engine::EndOfFrame();
        // Stands after the last wait, because an avatar may still end during it.
        if (!rendering_->avatars_.Whole()) co_return Error{"an avatar has ended"};
        Log("complete apply metadatas");
        co_return engine::Nothing();
    }

    void MoveBones(QuveloContext& avatar, size_t number) {
        // Avatars beyond the list keep their pose unchanged.
        if (number >= message_.bones.size()) return;
        for (const auto& bone : message_.bones[number]) Move(avatar, bone);
    }

    void TakePicture(const PoseType::Pose& pose) {
        std::vector<QuveloContext*> avatars = rendering_->avatars_.Avatars();
        // Holds the scopes until the picture is taken; they end with this method.
        std::vector<std::unique_ptr<QuveloCaptureScope>> held;
        for (size_t i = 0; i < avatars.size(); ++i) {
            held.push_back(std::make_unique<QuveloCaptureScope>(*avatars[i], [&] {
                // The pose goes first, because relative moves build on where it has put the bones.
                // This function refers to the loop's counter, so it may only run during the same
                // turn.
                pose(*avatars[i], i);
                MoveBones(*avatars[i], i);
            }));
        }
        AvatarPicture picture{
            .width = message_.width, .height = message_.height, .background = {0, 0, 0, 0}};
        rendering_->picture_ = picture.Take(avatars, QuveloRenderingLayer::Shared().Object());
    }

    QuveloRenderMessage message_;
    QuveloBooth::FilmedBy filmedBy_;
    bool playsOn_ = false;
    Rendering rendering_;
};

namespace {

engine::Routine Work(QuveloRenderMessage message, QuveloRenderer::FilmedBy filmedBy,
                     engine::Promise<Rendering> promise) {
    // Lives in the routine's own frame, since Run works on its members across many frames and must
    // not outlive it.
    RenderWork work(std::move(message), filmedBy);
    promise.Give(co_await work.Run());
}

}  // namespace

engine::Answer<Rendering> QuveloRenderer::Render(QuveloRenderMessage message, FilmedBy filmedBy) {
    engine::Promise<Rendering> promise;
    engine::RoutineHandle work =
        engine::Dispatcher::Start(Work(std::move(message), filmedBy, promise));
    // Whoever gives up the answer also ends the routine, so no more avatars are dressed for it.
    promise.OnCancel([work]() mutable { work.Stop(); });
    return promise.Answer();
}

QuveloRendering::~QuveloRendering() {
    // Only booths have a stage. This body runs before the members end, so the stage goes before
    // the lease of its avatars.
    if (stage_) engine::Destroy(*stage_);
}

std::string QuveloRendering::ToString() const {
    // Needs at least one line, which Run writes as soon as its checks have passed. Times and
    // frames count from that line: 5 s at frame 100 and 5.25 s at frame 112 give 250ms and 12
    // frames.
    const Line& first = log_.front();
    const Line& last = log_.back();
    auto ms = [&](double time) { return int64_t((time - first.time) * 1000); };
    std::string text = engine::Format("[{0}] : {1}ms # {2} frames", name_, ms(last.time),
                                      last.frame - first.frame);
    for (const Line& line : log_)
        text += engine::Format("\n{0:n3}#{1} - {2}", ms(line.time), line.frame - first.frame,
                               line.text);
    return text;
}

}  // namespace Quvelo
