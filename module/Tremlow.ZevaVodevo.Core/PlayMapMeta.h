#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Date.h"
#include "engine/base/Math.h"

namespace Tremlow {

/// What is known of a map that a user has built.
struct PlayMapMeta {
    struct SpawnPoint {
        engine::Vector3 position;
    };
    struct MapMeta {
        bool useInventory = true;
        /// Factors for everybody who walks there.
        float speed = 1;
        float jump = 1;
    };
    std::string id;
    std::string code;
    int32_t version = 0;
    std::string name;
    std::string userName;
    std::string userId;
    std::string thumbnail;
    std::string thumbnailResize;
    std::vector<std::string> screenshot;
    std::string publishedContent;
    std::string contentStatus;
    std::string createTime;
    std::string modifiedTime;
    std::string publishedTime;
    bool deleted = false;
    std::vector<std::string> keywords;
    std::vector<SpawnPoint> spawnPoints;
    MapMeta mapMeta;

    /// The same moments to reckon with, set by `ToPlayMapMeta`; year 1 when unreadable.
    engine::Date createDateTime;
    engine::Date modifiedDateTime;
    engine::Date publishedDateTime;
};

/// A map as the service that reviews it keeps it.
struct InspectorMapInfo {
    PlayMapMeta fields;
    /// The lowest version of the application: 21503 is 2.15.3.
    int32_t quveloVersion = 0;
    std::string contentfulId;
    std::string locale;
    std::string createdAt;
    std::string updatedAt;
    std::string blockedAt;
    std::string publishedAt;
    std::string rejectReason;
    std::string contentStatus;

    std::string version() const;
    /// `fields` with the id, status and dates that only this record knows.
    PlayMapMeta ToPlayMapMeta() const;
};

/// The service's answer about several of them.
struct InspectorMapInfos {
    struct InspectorMapInfoWithProfile {
        /// An `InspectorMapInfo` as a text.
        std::string info;
        /// The picture of whoever built it.
        std::string profile;
    };
    std::vector<InspectorMapInfoWithProfile> infos;
};

}  // namespace Tremlow
