#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// Who a mannequin is, what it wears, and when it is there. Services of other regions and tests have their own ids.
class WorldMannequinObjectSetting : public engine::DataAsset {
public:
    std::string characterId_global_dev, ownerUserId_global_dev;
    std::string characterId_dovdov_dev, ownerUserId_dovdov_dev;
    std::string characterId_global_real, ownerUserId_global_real;
    std::string characterId_dovdov_real, ownerUserId_dovdov_real;
    /// What it stands on; a content of the catalogue.
    std::string contentId, contentId_dovdov;
    /// Its clothes: rows of `MannequinPackage`.
    std::string packageId, packageId_dovdov;
    /// A content whose thumbnail is the pose.
    std::string mannequinPose;
    /// What avatars do that look at it.
    std::string quveloPreview;
    /// "yyyy-MM-dd HH:mm:ss", nine hours ahead of UTC; "" for no limit.
    std::string startDate, endDate;

    std::string characterId() const;
    std::string ownerUserId() const;
    std::string content() const;
    std::string package() const;
    bool IsOnShow() const;
};

/// A figure in clothes that users can try on. Those who do stand before it, each at a point of their own.
class WorldMannequinObjectArea : public WorldObjectArea {
public:
    engine::Shared<WorldMannequinObjectSetting> mannequinObjectSetting;
    /// Where they stand, and where they go.
    std::vector<engine::Ref<engine::SceneObject>> initPoints, exitPoints;
    /// Down to what is below.
    bool mannequinToGround = true;
    bool initToGround = true;
    bool exitToGround = true;
    bool ignoreShoesHeight = false;

    /// By the id of one of its points: "/Map/Doll#2"; null for an unknown one.
    static WorldMannequinObjectArea* Find(std::string_view objectId);

    void OnClick() override;
    ICON_TYPE Icon() const override { return ICON_TYPE::MANNEQUIN; }
    bool IconGlows() const override { return HasMannequin(); }
    /// All that it wears is the user's.
    bool HasMannequin() const;

    /// -1: none is free.
    int GetEmptyPoint() const;
    /// Somebody comes to that point or leaves it. Others may be there too.
    void SetToOccupy(std::string_view objectId, bool occupy);
    /// The object itself for an unknown one.
    engine::SceneObject& PointOf(std::string_view objectId) const;

    /// What it wears: empty until that is known.
    const std::vector<QuveloContent>& GetContentList() const { return contents_; }
    Arrival HowFar() const { return arrival_; }
    /// The next visit shows it so.
    void SetWish(const std::string& id, bool isWish);
    /// After a failure.
    void AskAgain();

    void OnStart() override;
    void OnDestroy() override;

private:
    engine::Routine Load();
    engine::Routine Dress(std::string posePath);
    engine::Routine PlaceStand(std::string path);
    /// On the ground, if it should be.
    engine::Vector3 Place() const;

    std::vector<QuveloContent> contents_;
    Arrival arrival_ = Arrival::Waits;
    /// Made anew when its clothes are asked for again.
    engine::Ref<engine::SceneObject> stand_, figure_;
    /// How many stand at each point.
    std::vector<int> visitors_;
    std::string path_;
};

}  // namespace QuveloWorld
