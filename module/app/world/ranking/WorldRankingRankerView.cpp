/*
 * Writes the places and results of a ranking and fills its rows. RankingRows::Show copies the
 * template until there are enough rows, gives a ranker to those that have one and marks the rest
 * as empty, then asks the service for the pictures of the people shown. The answer goes to
 * ShowPictures unless another ranking has been shown meanwhile. A row remembers whose pictures it
 * has, so a refresh with the same person leaves them standing.
 */
#include "module/app/world/ranking/WorldRankingRankerView.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/TimeText.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/WorldFeature.h"

ENGINE_RECORD(QuveloWorldRankerInfo, userOid, image, profileImage, characterName)
ENGINE_RECORD(QuveloWorldRankers, characters)
ENGINE_COMPONENT(QuveloWorld::WorldRankingRankerView, "QuveloWorld.WorldRankingRankerView", ranking,
                 nickname, score, character, thumbnail, medal, me, resKey)
ENGINE_COMPONENT(QuveloWorld::RankingRows, "QuveloWorld.RankingRows", row, count, hidesEmpty)

namespace QuveloWorld {

namespace {

using MasterData::WorldLocalization;

const engine::Color medals[] = {
    {1, 0.79F, 0.3F, 1}, {0.72F, 0.76F, 0.85F, 1}, {0.9F, 0.6F, 0.4F, 1}};

// False also while there is no room or it hasn't told of itself.
bool IsJumpGame() {
    auto* room = RoomController::Find<IWorldRoom>();
    return room && room->roomInfo() && IsJumpGameMap(*room->roomInfo());
}

void SetPicture(engine::Graphic* graphic, const std::string& url) {
    if (graphic) VezeZurozu::Net::Extensions::ShowPictureOf(*graphic, url);
}

}  // namespace

// The first three have a text each and later places share one by range, with the rank filled in.
// In a jump game 57 takes the key "th"; elsewhere it takes "4to1000", and 1001 takes "1000out".
std::string RankingText::Rank(int64_t rank) {
    constexpr int64_t last = 1000;
    std::string key = std::to_string(rank);
    if (IsJumpGame()) {
        if (rank < 0) key = "NoCount";
        if (rank > 3) key = "th";
        return WorldLocalization::Get("JumpGame_RankingBoard_" + key, rank);
    }
    if (rank < 0) key = "NoAttendance";
    if (rank > 3) key = rank <= last ? "4to1000" : "1000out";
    return WorldLocalization::Get("QW_Sc_SkiJump_RankingBoard_Rank_" + key, rank);
}

// Types other than SCORE are times, with hundredths for TIMER_MM_SS_FF alone.
std::string RankingText::Score(double score, SCORE_TYPE type) {
    if (type == SCORE_TYPE::SCORE) return engine::Format("{0}", score);
    return TimeText::Minutes(score, TimeText::Hundredths(type == SCORE_TYPE::TIMER_MM_SS_FF));
}

void ShowMedal(engine::Graphic& medal, int64_t rank) {
    // The range also guards the index below: rank 3 reads medals[2], while 4 or -1 hides the medal
    // and reads nothing.
    bool hasMedal = rank >= 1 && rank <= 3;
    medal.Object().SetActive(hasMedal);
    if (hasMedal) medal.color = medals[rank - 1];
}

// --- A row -----------------------------------------------------------------------------------------

void WorldRankingRankerView::SetRank(int64_t rank) {
    if (ranking) ranking->text = RankingText::Rank(rank);
    if (medal) ShowMedal(*medal, rank);
}

void WorldRankingRankerView::SetToMe(bool isMe) {
    if (!me) return;
    me->Object().SetActive(isMe);
    // The effect starts or goes on a change alone, so a refresh of the same row doesn't start it
    // anew. It reads resKey here, which therefore has to be set before.
    if (isMe == isMe_) return;
    isMe_ = isMe;
    arrow_.Clear();
    if (!isMe || resKey.empty()) return;
    // The mark stays active but transparent, because the effect is shown on its object.
    me->color.a = 0;
    arrow_.Show(resKey, me->Object());
}

void WorldRankingRankerView::SetNickname(const std::string& name) const {
    constexpr int longest = 14;
    if (nickname) nickname->text = Strings::GetShortenString(name, longest);
}

void WorldRankingRankerView::SetScoreAndRank(int rank, const qwcommonpb::Rank& ranker,
                                             SCORE_TYPE type) {
    SetRank(rank);
    SetNickname(ranker.name());
    if (score) score->text = RankingText::Score(ranker.score(), type);
    SetToMe(Account::IsMe(ranker.id()));
    // Somebody else's pictures go at once; those of the same person stay until the service answers
    // again.
    if (std::exchange(shown_, ranker.id()) != ranker.id()) SetPictures({});
}

void WorldRankingRankerView::SetToUser(int64_t rank, double result, SCORE_TYPE type) {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    SetRank(rank);
    SetNickname(user.NameWithoutEmoji());
    if (score) score->text = rank < 0 ? "--" : RankingText::Score(result, type);
    // The account gives a face but no whole figure, so the other address stays empty.
    SetPictures({.profileImage = user.profilePic});
    SetToMe(true);
}

void WorldRankingRankerView::SetEmpty(int rank) {
    SetRank(rank);
    SetNickname("-");
    if (score) score->text = "--";
    SetToMe(false);
    shown_.clear();
    SetPictures({});
}

void WorldRankingRankerView::SetPictures(const QuveloWorldRankerInfo& pictures) const {
    SetPicture(character.Get(), pictures.image);
    SetPicture(thumbnail.Get(), pictures.profileImage);
}

// --- All of them -----------------------------------------------------------------------------------

const std::vector<engine::Ref<WorldRankingRankerView>>& RankingRows::Rows() {
    // Copies are made when first needed and then kept; a larger count adds the difference, a
    // smaller one removes nothing.
    while (int(rows_.size()) < count) {
        auto& copy = engine::Instantiate(row->Object(), &Object());
        copy.SetActive(true);
        rows_.emplace_back(*copy.Get<WorldRankingRankerView>());
    }
    return rows_;
}

void RankingRows::Show(SCORE_TYPE type, const Ranks& ranks, const std::string& arrow) {
    std::vector<std::string> ids;
    // The first pass makes the copies, so rows_[i] exists below. With 7 rankers and 5 rows the
    // last two are left out, here and in the request.
    for (size_t i = 0; i < Rows().size(); ++i) {
        WorldRankingRankerView& view = *rows_[i];
        bool isTaken = i < ranks.size();
        view.Object().SetActive(isTaken || !hidesEmpty);
        view.resKey = arrow;
        if (isTaken) {
            view.SetScoreAndRank(int(i) + 1, ranks[i], type);
            ids.push_back(ranks[i].id());
        } else {
            view.SetEmpty(int(i) + 1);
        }
    }
    // Counted up even when there is nobody to ask for, so that an answer still due for an earlier
    // ranking is dropped.
    ++question_;
    if (ids.empty()) return;
    using namespace Quvelo::Services;
    QuveloServiceManager::FindCharactersByUserId<QuveloWorldRankers>(ids).Then(
        *this, [this, question = question_, ranks](const auto& request) {
            auto rankers = request.isSuccess() ? request.Value() : nullptr;
            if (rankers && question == question_) ShowPictures(ranks, *rankers);
        });
}

void RankingRows::ShowPictures(const Ranks& ranks, const QuveloWorldRankers& rankers) {
    for (size_t i = 0; i < std::min(rows_.size(), ranks.size()); ++i) {
        // Matched by id, so the order of the answer doesn't matter; whoever is missing from it
        // keeps what the row shows.
        auto found =
            std::ranges::find(rankers.characters, ranks[i].id(), &QuveloWorldRankerInfo::userOid);
        if (found != rankers.characters.end()) rows_[i]->SetPictures(*found);
    }
}

}  // namespace QuveloWorld
