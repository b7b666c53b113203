#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

/// A list of faces that comes page by page. Ask for one page at a time.
class FaceMassiveMetaData {
public:
    using Handler =
        std::function<engine::Answer<DovServiceManager::Page>(int32_t page, int32_t size)>;
    explicit FaceMassiveMetaData(Handler request, int32_t pageSize = 50)
        : request_(std::move(request)), pageSize_(pageSize) {}

    /// Each face once, where it came first.
    std::vector<FaceMetaData> Data;
    int32_t TotalCount = 0;
    /// The next one.
    int32_t PageNum = 1;

    /// Adds the next page, if there is one. An error changes nothing: ask again.
    engine::RoutineOf<engine::Result<>> RequestData();
    /// The first page again; what is there stays.
    engine::RoutineOf<engine::Result<>> RefreshData();

private:
    Handler request_;
    int32_t pageSize_;
};

}  // namespace QuveloHesparo
