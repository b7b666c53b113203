#include "module/app/camera/ar/ARContent.h"

#include "module/QUVELO/photo/QuveloBooth.h"

Quvelo::QuveloBooth* ARContent::Booth() const {
    return BaseGo ? BaseGo->GetBelow<Quvelo::QuveloBooth>(true) : nullptr;
}
