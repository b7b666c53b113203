/*
 * Looks the booth up on BaseGo at each call and stores no pointer.
 */
#include "module/app/camera/ar/ARContent.h"

#include "module/app/camera/ar/ARBoothContent.h"

Quvelo::QuveloBooth* ARContent::Booth() const {
    auto* held = BaseGo ? BaseGo->Get<ARBoothContent>() : nullptr;
    return held ? held->Booth() : nullptr;
}
