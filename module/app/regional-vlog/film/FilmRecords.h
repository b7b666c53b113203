#pragma once

#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/film/FilmSticker.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace QuveloHesparo {

/// Stored templates measure in ways of their own; here alone one becomes the other. What is written is cut toward zero.
class FilmRecords {
public:
    /// "x,y"; 0 for what is no number.
    static engine::Vector2 ReadPosition(const std::string& position);
    /// "RRGGBBAA" or "RRGGBB"; white for what is none.
    static engine::Color ReadColor(const std::string& color);

    static void Read(const VLogVideoInfo& record, VlogDataInfo& item);
    /// Without a booth when there is none of that title any more.
    static VlogChoice ReadChoice(const VLogVideoInfo& record,
                                 const std::vector<QuveloBoothContent>& booths);
    static void Read(const VLogTextInfo& record, FilmText& item);
    static void Read(const VLogStickerInfo& record, FilmItem& item);
    static void Read(const VLogPIPInfo& record, FilmItem& item);

    static VLogVideoInfo Write(const VlogDataInfo& item);
    static VLogTextInfo Write(const FilmText& item);
    static VLogStickerInfo Write(const FilmSticker& item);
    static VLogPIPInfo Write(const FilmPicture& item);
};

}  // namespace QuveloHesparo
