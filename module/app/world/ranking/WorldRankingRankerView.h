#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/ranking/IRankings.h"

/// The pictures of somebody in a ranking, as the service knows them.
struct QuveloWorldRankerInfo {
    std::string userOid;
    std::string image;
    std::string profileImage;
    std::string characterName;
};
struct QuveloWorldRankers {
    std::vector<QuveloWorldRankerInfo> characters;
};

namespace QuveloWorld {

/// How places and results are written.
class RankingText {
public:
    /// Below 0: in no ranking yet.
    static std::string Rank(int64_t rank);
    static std::string Score(double score, SCORE_TYPE type);
};

/// Gold, silver and bronze behind the place of the first three.
void ShowMedal(engine::Graphic& medal, int64_t rank);

/// A row of a ranking: somebody's place, name, pictures and result. Whatever a template leaves out isn't shown.
class WorldRankingRankerView : public engine::Component {
public:
    engine::Ref<engine::Label> ranking;
    engine::Ref<engine::Label> nickname;
    engine::Ref<engine::Label> score;
    /// The whole figure, and the face.
    engine::Ref<engine::Graphic> character;
    engine::Ref<engine::Graphic> thumbnail;
    engine::Ref<engine::Graphic> medal;
    /// Seen in the user's own row.
    engine::Ref<engine::Graphic> me;
    /// An effect in place of that mark.
    std::string resKey;

    virtual void SetRank(int64_t rank);
    virtual void SetToMe(bool isMe);
    void SetNickname(const std::string& name) const;
    void SetScoreAndRank(int rank, const qwcommonpb::Rank& ranker, SCORE_TYPE type);
    /// The user's own place, wherever that is; below 0 for none yet.
    void SetToUser(int64_t rank, double result, SCORE_TYPE type);
    /// Nobody has this place yet.
    void SetEmpty(int rank);
    void SetPictures(const QuveloWorldRankerInfo& pictures) const;

private:
    VezeZurozu::Net::PoolSlot arrow_;
    bool isMe_ = false;
    /// Whose pictures are shown, or will be.
    std::string shown_;
};

/// The first so many of a ranking. Names and results are there at once, pictures as soon as the service has told them.
class RankingRows : public engine::Component {
public:
    /// Copied so often.
    engine::Ref<WorldRankingRankerView> row;
    int32_t count = 5;
    /// Where nobody is yet stands nothing, not even a place.
    bool hidesEmpty = false;

    /// The latest ranking counts.
    void Show(SCORE_TYPE type, const Ranks& ranks, const std::string& arrow = {});
    const std::vector<engine::Ref<WorldRankingRankerView>>& Rows();

private:
    void ShowPictures(const Ranks& ranks, const QuveloWorldRankers& rankers);

    std::vector<engine::Ref<WorldRankingRankerView>> rows_;
    int question_ = 0;
};

}  // namespace QuveloWorld
