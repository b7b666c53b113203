#pragma once

#include "engine/device/Keyboard.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/testing/Thumbs.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {

/// The user in a real map, led by thumbs. The room's server is there, and says yes to whatever nobody else answers.
class Walk {
public:
    /// `prepare` tells the server what it answers.
    explicit Walk(const std::string& map, const std::vector<std::string>& tables = {},
                  const std::function<void(FakeGameServer& server)>& prepare = {}) {
        tables_.emplace(tables);
        OpenContent(visit.world);
        if (prepare) prepare(*visit.server);
        visit.TellOfRoom(map);
        visit.Appear();
        bool isThere = visit.Until(
            [&] { return visit.IsInRoom() && !WorldBasePopup::FindActive<WorldLoadingPopup>(); });
        if (!isThere) throw std::logic_error("nobody came to " + map);
        visit.world.Create("Server").Add<YesMan>(
            [this](YesMan& made) { made.server = visit.server.get(); });
        visit.world.Run(1);
    }
    /// The icon of a thing of the map, with the end of its path, by somebody who stands there beside it.
    void TapThing(const char* path, engine::Vector3 beside = {0, 0.2F, -1.1F}) {
        auto areas = engine::Scenes::All<WorldObjectArea>();
        auto area = std::ranges::find_if(
            areas, [path](auto* each) { return each->Object().Path().ends_with(path); });
        ASSERT_NE(area, areas.end()) << path;
        Thumbs::User().Teleport((*area)->Object().Position() + beside, {});
        world.Run(0.5);
        auto icon = thumbs.FindIcon(**area);
        ASSERT_TRUE(icon) << path << ": " << thumbs.hindrance;
        thumbs.Tap(*icon);
        world.Run(0.5);
    }
    /// Whatever has opened goes, and the joystick obeys again.
    void PutAway() {
        engine::Keyboard::Close();
        auto isFree = [] {
            // What there is to explain is known.
            for (auto* tutorial : engine::Scenes::All<WorldTutorialController>())
                DestroyNow(tutorial->Object());
            for (auto* popup : engine::Scenes::All<WorldBasePopup>()) {
                auto* question = dynamic_cast<WorldSystemPopup*>(popup);
                question ? question->OnCancel() : popup->Close();
            }
            return !engine::Scenes::First<WorldBasePopup>() &&
                   !engine::Scenes::First<QuveloWorldJoystick>()->blockInput;
        };
        // Some come only with an answer.
        world.Run(0.4);
        EXPECT_TRUE(world.RunUntil(isFree, 8));
        world.Run(0.2);
    }

    Visit visit;
    engine::TestWorld& world = visit.world;
    FakeGameServer& server = *visit.server;
    Thumbs thumbs{world};

private:
    std::optional<MasterData::WithTables> tables_;

    class YesMan : public engine::Component {
    public:
        FakeGameServer* server = nullptr;
        void OnStart() override {
            engine::Every(*this, 1, [this](float) {
                qwpb::DivisionEvent sign;
                sign.set_eventtype(qwpb::ET_Mine);
                server->Stream(QCommon::Enter).Push(sign);
            });
        }
        void OnFrame() override {
            for (; answered_ < server->calls.size(); ++answered_) {
                auto call = server->calls[answered_];
                call.promise.Give(engine::RpcReply{{}, {}});
            }
        }

    private:
        size_t answered_ = 0;
    };
};

}  // namespace QuveloWorld
