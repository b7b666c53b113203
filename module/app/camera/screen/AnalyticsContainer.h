#pragma once

#include "module/app/camera/screen/BasePopupPresenter.h"

/// What the statistics hear of a picture and how it was made, by these names.
struct AnalyticsContainer {
    enum class BGType : int32_t { ar, image, room, color };
    enum class MediaType : int32_t { photo, video };
    enum class MemberState : int32_t { original, change };
    enum class MusicSource : int32_t { quvelo, user };

    /// Lists are joined with commas.
    std::string boothId;
    std::string boothDate;
    BGType bg = BGType::ar;
    std::string bgDetail;
    bool useText = false;
    bool trim = false;
    std::string musicId;
    std::string filterId;
    std::string stickerId;
    bool useARmoji = false;
    MediaType mediaType = MediaType::photo;
    MemberState member = MemberState::original;
    BasePopupPresenter::CameraMode mode = BasePopupPresenter::CameraMode::none;
    std::string cameraType;
    MusicSource musicSource = MusicSource::quvelo;

    /// One of those who are in the picture.
    void AddBooth(const QuveloBoothContent& booth);
    void SetMusic(const std::string& id);
    /// An editor's additions to what a camera told.
    void Merge(const AnalyticsContainer& data);
    /// Without texts that say nothing.
    engine::Json ToDictionary() const;
};
