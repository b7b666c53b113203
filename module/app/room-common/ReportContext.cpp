/*
 * Collects the chats around an index, asking for one line at a time, outwards from it.
 */
#include "module/app/room-common/ReportContext.h"

#include <algorithm>

namespace VezeZurozu::Net {

using Chat = UserReportData::Chat;

std::vector<Chat> ReportContext(size_t place, size_t count,
                                const std::function<std::optional<Chat>(size_t)>& chat) {
    constexpr size_t most = 10;
    std::vector<Chat> chats;
    auto add = [&](size_t i) {
        if (auto said = chat(i)) chats.push_back(std::move(*said));
    };
    // Lines without a chat don't count towards the ten. Place 0 gives no round, so the unsigned
    // index is never used after wrapping.
    for (size_t i = place; i-- > 0 && chats.size() < most;) add(i);
    std::ranges::reverse(chats);
    add(place);
    size_t before = chats.size();
    for (size_t i = place + 1; i < count && chats.size() < before + most; ++i) add(i);
    return chats;
}

}  // namespace VezeZurozu::Net
