#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "module/app/camera/booth/BoothGridCollectionView.h"
#include "module/app/widgets/KeywordCollectionView.h"

namespace QuveloHesparo {

/// Poses to choose from, by keyword: booths that give a photo.
class PelkBoothController : public engine::Component {
public:
    engine::Ref<KeywordCollectionView> keywordCollectionView;
    engine::Ref<BoothGridCollectionView> boothGridCollectionView;
    /// The user taps one.
    engine::Event<const ContentsUtils::Booth&> chosen;

    void OnStart() override;

private:
    engine::Routine LoadPhotoBoothContents();
    engine::Routine ShowKeyword(int index);

    engine::RoutineHandle showing_;
};

}  // namespace QuveloHesparo
