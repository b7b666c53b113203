#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Event.h"
#include "engine/base/Json.h"
#include "engine/scene/Routine.h"

/// One document of the catalogue. The first who asks for it has it loaded, all wait for the same:
///
///     const engine::Json& world = co_await QuveloContentVersions::WorldRequest();
class ContentProviderRequest {
public:
    bool isCompleted() const { return isCompleted_; }
    /// Missing before that, and while it can't be had.
    const engine::Json& Document() const;

    /// For a reader who keeps something better: frees the document's memory, nobody can read it any more.
    std::shared_ptr<const engine::Json> Release() { return std::move(document_); }

    // What `co_await` uses.
    bool Waiting() const { return !isCompleted_; }
    const engine::Json& Take() const { return Document(); }

private:
    friend class QuveloContentVersions;
    bool isBegun_ = false;
    bool isCompleted_ = false;
    /// The service couldn't be reached at the first try.
    bool hasFailed_ = false;
    /// Readers had to go on without it.
    bool isMissed_ = false;
    std::shared_ptr<const engine::Json> document_;
};

/// Which version of each document of the catalogue this device keeps. Before the first one is read the service is
/// asked for its versions, once; what hasn't changed is then read from the disk. So is everything when the service
/// can't be reached, and a kept document gives way only to a whole new one.
///
/// Readers wait some seconds at most, then they get what is kept. A service that can't be reached is asked again,
/// later and later; what it brings is kept for the next start, and `CameLate` tells of documents that readers had to
/// go on without.
class QuveloContentVersions {
public:
    std::string booths;
    std::string contents;
    std::string cards;
    std::string officialAccounts;
    std::string setproducts;
    std::string banners;
    std::string keywords;
    std::string prefernces;
    std::string notices;
    std::string currencyPackages;
    std::string world;
    std::string worldCamera;
    std::string worldPopupEvents;
    std::string advertisementKeys;
    std::string dailyBonus;
    std::string childPaymentAgreement;
    std::string boothKeywords;
    /// The application's version and the language that all of them are for.
    std::string version;
    std::string language;

    using Request = ContentProviderRequest;
    using Self = QuveloContentVersions;
    static Request& BoothsRequest() { return GetRequest(&Self::booths); }
    static Request& CardsRequest() { return GetRequest(&Self::cards); }
    static Request& OfficialAccounts() { return GetRequest(&Self::officialAccounts); }
    static Request& BannersRequest() { return GetRequest(&Self::banners); }
    static Request& KeywordsRequest() { return GetRequest(&Self::keywords); }
    static Request& PreferncesRequest() { return GetRequest(&Self::prefernces); }
    static Request& NoticesRequest() { return GetRequest(&Self::notices); }
    static Request& CurrencyPackagesRequest() { return GetRequest(&Self::currencyPackages); }
    static Request& WorldRequest() { return GetRequest(&Self::world); }
    static Request& WorldCameraRequest() { return GetRequest(&Self::worldCamera); }
    static Request& WorldPopupEventsRequest() { return GetRequest(&Self::worldPopupEvents); }
    static Request& AdvertisementKeysRequest() { return GetRequest(&Self::advertisementKeys); }
    static Request& DailyBonus() { return GetRequest(&Self::dailyBonus); }
    static Request& ChildPaymentAgreement() { return GetRequest(&Self::childPaymentAgreement); }
    static Request& BoothKeywords() { return GetRequest(&Self::boothKeywords); }
    /// By the field that holds its version.
    static Request& GetRequest(std::string Self::* field);

    static engine::Event<>& CameLate();

    /// Loads what has changed before anybody asks for it; ends when the most needed ones are there.
    static engine::Routine Initialize();

    /// The seconds since 1970 that a version begins with; 0 for one that isn't 24 characters long.
    static int64_t GetVersionTimestamp(std::string_view version);

private:
    static engine::Routine Load(size_t kind);
    static engine::Routine KeepRenewing(size_t kind);
    static engine::RoutineOf<bool> Renew(size_t kind);
};
