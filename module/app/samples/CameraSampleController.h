#pragma once

#include "engine/ui/TextField.h"
#include "module/app/samples/SamplePage.h"

/// Opens what cameras and booths have, also what nothing else opens.
class CameraSampleController : public SamplePage {
public:
    engine::Ref<engine::TextField> boothContentId;

    void OnStart() override;
    void OnDestroy() override;

protected:
    void AddButtons() override;

private:
    /// In the editor, or on the screen that only shows it.
    engine::Routine OpenBoothContent(bool useLegacyBooth);
};
