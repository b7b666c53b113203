#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/master-data/Items.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloWorld {

/// Something that the worlds' shop sells.
struct WorldShopData {
    QuveloContent content;
    /// Null for gestures and poses, as the next one.
    std::shared_ptr<const MasterData::ItemRow> info;
    std::shared_ptr<const MasterData::ShopRow> shop;
    int tabIndex = 0;

    bool isGesture() const { return !shop; }
    bool IsVehicle() const;
    std::string Name() const;
    /// Things that one has only once aren't sold again.
    bool CanBuy() const;

    bool operator==(const WorldShopData& other) const {
        return content.id == other.content.id && tabIndex == other.tabIndex;
    }
};

/// The shop's shelves.
class ShopGoods {
public:
    enum Tab : uint8_t { Recommended, Vehicles, Items, Gestures, Poses, Tabs };

    engine::Routine Load();
    /// Whether all of it could be asked.
    Arrival HowFar() const { return arrival_; }
    /// Recommendations have an order of their own.
    std::vector<WorldShopData> Get(Tab tab, QuveloContentOrder order) const;
    /// What one can't have more of: rides for good, rods, gestures, poses.
    static bool IsSoldOnce(const std::string& contentId);
    /// The last one, and its tab; null for what isn't sold here.
    const WorldShopData* Find(const std::string& contentId) const;

    /// Something has come since the user last looked there.
    bool HasNews(Tab tab) const;
    void SetSeen(Tab tab) const;

private:
    void AddItems(const std::vector<QuveloContent>& contents);
    void AddGestures(const std::vector<QuveloContent>& contents, Tab tab);

    std::array<std::vector<WorldShopData>, Tabs> tabs_;
    int64_t lastStart_ = 0;
    Arrival arrival_ = Arrival::Waits;
};

}  // namespace QuveloWorld
