/*
 * Names the members by which map records are read from JSON, and turns a service record into a map
 * description. ToPlayMapMeta starts from the nested fields and lays the outer record's id and
 * status over them.
 */
#include "module/Tremlow.ZevaVodevo.Core/PlayMapMeta.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"

using Tremlow::InspectorMapInfo;
using Tremlow::InspectorMapInfos;
using Tremlow::PlayMapMeta;

// The three Date members of PlayMapMeta aren't listed below, so reading leaves them at their
// default until ToPlayMapMeta fills them from the texts.
ENGINE_RECORD(PlayMapMeta::SpawnPoint, position)
ENGINE_RECORD(PlayMapMeta::MapMeta, useInventory, speed, jump)
ENGINE_RECORD(PlayMapMeta, id, code, version, name, userName, userId, thumbnail, thumbnailResize,
              screenshot, publishedContent, contentStatus, createTime, modifiedTime, publishedTime,
              deleted, keywords, spawnPoints, mapMeta)
ENGINE_RECORD(InspectorMapInfo, fields, quveloVersion, contentfulId, locale, createdAt, updatedAt,
              blockedAt, publishedAt, rejectReason, contentStatus)
ENGINE_RECORD(InspectorMapInfos::InspectorMapInfoWithProfile, info, profile)
ENGINE_RECORD(InspectorMapInfos, infos)

namespace Tremlow {

std::string InspectorMapInfo::version() const {
    // The last two pairs of digits are the second and third number: 21503 gives 2, then 1503 / 100
    // = 15, then 3.
    return engine::Format("{0}.{1}.{2}", quveloVersion / 10000, quveloVersion % 10000 / 100,
                          quveloVersion % 100);
}

PlayMapMeta InspectorMapInfo::ToPlayMapMeta() const {
    PlayMapMeta map = fields;
    map.id = contentfulId;
    // A block outweighs publication. Without either, the outer status replaces the one in fields,
    // even when it is empty.
    map.contentStatus = !blockedAt.empty()     ? "BLOCKED"
                        : !publishedAt.empty() ? "LAUNCH"
                                               : contentStatus;
    auto created = engine::Date::Read(map.createTime);
    auto modified = engine::Date::Read(map.modifiedTime);
    auto published = engine::Date::Read(map.publishedTime);
    map.createDateTime = created.value_or(engine::Date());
    map.modifiedDateTime = modified.value_or(engine::Date());
    map.publishedDateTime = published.value_or(engine::Date());
    // One unreadable date is enough for the error, but the map is still returned with the dates
    // that could be read.
    if (!created || !modified || !published) {
        engine::Log::Error(engine::Format(
            "Custom map({0}, {1}) meta error. (created: {2}, modified: {3}, published: {4})",
            map.code, map.id, map.createTime, map.modifiedTime, map.publishedTime));
    }
    return map;
}

}  // namespace Tremlow
