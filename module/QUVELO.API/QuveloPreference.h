#pragma once

#include <string>

#include "engine/base/Date.h"
#include "engine/base/Json.h"

/// Dates and addresses that the catalogue's document of preferences gives.
class QuveloPreference {
public:
    std::string termsNoticeDate;
    std::string termsDate;
    std::string dddHomeUrl;
    std::string dddHomeIcon;
    std::string styleUrl;
    std::string creatorsUrl;
    std::string kondriUrl;
    std::string fortuneBackgroundImage;
    std::string officialProfileUrl;

    /// August 2019 unless the document says another.
    engine::Date TermsNoticeDate() const { return DateOf(termsNoticeDate); }
    engine::Date TermsDate() const { return DateOf(termsDate); }

    /// Null before `Initialize`, or when the document has none.
    static const QuveloPreference* Instance();
    static void Initialize(const engine::Json& document);

private:
    static engine::Date DateOf(const std::string& text);
};
