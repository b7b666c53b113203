/*
 * Fills the cells of a tag's list with name, author, use count and picture. A picture may take two
 * steps that end late, the file from VLogFiles and then the texture; each acts on its result only
 * if the cell still shows the template it began with. The icon stands in until there is a texture,
 * and a cell without one asks to be refreshed again. A click hands the page's tag and the
 * template's id to the maker.
 */
#include "module/app/regional-vlog/maker/VlogCollectionView.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/maker/VlogTemplatePager.h"

ENGINE_COMPONENT(QuveloHesparo::VlogCollectionView, "QuveloHesparo.VlogCollectionView",
                 cellTemplate, extralCellOffset)
ENGINE_COMPONENT(QuveloHesparo::VlogCollectionViewCell, "QuveloHesparo.VlogCollectionViewCell",
                 thumbnail, icon, newHot, title, nameTxt, infoTxt)

namespace QuveloHesparo {

namespace {

/// Tenths of a unit of so many, rounded in single precision: 12345 in thousands is "12.3".
std::string Tenths(int32_t count, float share) {
    // The share is counted in tenths: 0.001F turns 12345 into 12 of them, which is 1.2 ten
    // thousands.
    auto tenths = float(engine::RoundEven(float(count) * share));
    return engine::Format("{0:0.0}", {tenths * 0.1F});
}

}  // namespace

float VlogCollectionView::GetCellRatio(const std::shared_ptr<const VLogContentBase>& item) {
    // The height of a picture is the cell's width divided by this, so a missing ratio counts as a
    // square.
    return item->baseThumbnailRatio > 0 ? item->baseThumbnailRatio : 1;
}

// Below 10000 both forms are the plain number. 1234567 is shown as 1.2M and, in ten thousands, as
// 123.5; the localized text gets both.
std::string VlogCollectionViewCell::UseText(const VLogContent& content) {
    constexpr int32_t many = 10'000;
    constexpr int32_t million = 1'000'000;
    int32_t count = content.useAmount;
    std::string exact = std::to_string(count);
    std::string inTenThousands =
        count < many ? exact : Localization::Get("VLOG_TEN_THOUSANDS", Tenths(count, 0.001F));
    std::string shown = count < many      ? exact
                        : count < million ? Tenths(count, 0.01F) + "K"
                                          : Tenths(count, 0.00001F) + "M";
    // The word may stand anywhere in the tag, in upper or lower case.
    bool isGuide = engine::Text::Upper(content.baseTag).contains("GUIDE");
    return Localization::Get(isGuide ? "VLOG_LEARN_NUM" : "VLOG_USE_NUM", shown, inTenThousands);
}

void VlogCollectionViewCell::RefreshCellView() {
    title->text = Data()->baseName;
    newHot->SetActive(Data()->baseIsNew);
    const auto* ours = dynamic_cast<const VLogContent*>(Data().get());
    const auto* pelks = dynamic_cast<const PelkContent*>(Data().get());
    constexpr int nameWidth = 10;
    if (ours) {
        nameTxt->text =
            "@" + TextExtension::SubStringByteWithPostfix(ours->uperName, nameWidth, "...");
        infoTxt->text = UseText(*ours);
    } else if (pelks) {
        nameTxt->text = "@" + pelks->nickname;
    }
    // Hidden for other templates, else the count of one shown before could stay in sight.
    infoTxt->Object().SetActive(ours != nullptr);

    // Emptied before any answer comes, so the old picture isn't seen under the new name. If none
    // comes it stays empty, which is what AlwaysRefreshCell looks for.
    thumbnail->texture = {};
    icon->SetActive(true);
    if (Data()->baseThumbnail.empty()) return;
    // This picture goes straight to the texture loader and is not kept by VLogFiles.
    if (pelks) return ShowPicture(pelks->baseThumbnailPath);
    // It may show another one by then.
    auto brought = VLogFiles::Bring(VLogFiles::Kind::Thumbnail, Data()->baseThumbnail);
    brought.Then(*this, [this, shown = Data()](const auto& file) {
        if (!file) engine::Log::Warning(file.Error().text);
        if (file && shown == Data()) ShowPicture(file->string());
    });
}

void VlogCollectionViewCell::ShowPicture(const std::string& address) {
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, address)
        .Then(*this, [this, shown = Data()](const auto& texture) {
            if (shown == Data()) icon->SetActive(!texture || !*texture);
        });
}

void VlogCollectionViewCell::OnClick(const engine::PointerEvent& /*event*/) {
    auto* maker = VLogController::Instance();
    auto* page = Object().GetAbove<VlogTemplatePage>();
    // The template may name another tag than the one that lists it.
    if (maker && page) maker->ShowPreviewUI(*page->Data(), Data()->baseId);
}

bool VlogCollectionViewCell::AlwaysRefreshCell() const { return !thumbnail->texture; }

}  // namespace QuveloHesparo
