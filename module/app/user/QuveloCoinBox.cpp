/*
 * Has an observer write the coin count into the label, 1234567 as "1,234,567"; without a label
 * nothing is set up.
 */
#include "module/app/user/QuveloCoinBox.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"

ENGINE_COMPONENT(QuveloCoinBox, "QuveloCoinBox", coinText)

void QuveloCoinBox::OnStart() {
    if (coinText) {
        ObservableUIExtension::ObserveText(
            *coinText, [] { return QuveloUserInfo::Instance().coin; }, "{0:n0}");
    }
}
