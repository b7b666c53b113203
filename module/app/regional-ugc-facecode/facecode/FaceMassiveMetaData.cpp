/*
 * Gathers pages of faces in one list, passing over ids it already has, and moves to the next page
 * only after a good answer.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceMassiveMetaData.h"

#include <algorithm>

namespace QuveloHesparo {

engine::RoutineOf<engine::Result<>> FaceMassiveMetaData::RequestData() {
    // With 50 a page and 120 in all, page 3 is asked for (100 < 120), page 4 isn't.
    bool isThere = PageNum <= 1 || int64_t(PageNum - 1) * pageSize_ < TotalCount;
    if (!isThere) co_return engine::Nothing{};
    auto page = co_await request_(PageNum, pageSize_);
    if (!page) co_return page.Error();
    TotalCount = page->total;
    for (FaceMetaData& face : page->records) {
        auto known = std::ranges::find(Data, face.faceId, &FaceMetaData::faceId);
        if (known == Data.end()) Data.push_back(std::move(face));
    }
    ++PageNum;
    co_return engine::Nothing{};
}

engine::RoutineOf<engine::Result<>> FaceMassiveMetaData::RefreshData() {
    PageNum = 1;
    co_return co_await RequestData();
}

}  // namespace QuveloHesparo
