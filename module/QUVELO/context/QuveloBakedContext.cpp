/*
 * Takes the merged figure apart before each update and merges it again afterwards, so the base
 * class works on separate figures. The combiner is made at the first update, when the avatar also
 * joins the LOD manager.
 */
#include "module/QUVELO/context/QuveloBakedContext.h"

#include "engine/base/Record.h"
#include "module/QUVELO/context/QuveloContextLODManager.h"

ENGINE_COMPONENT(Quvelo::QuveloBakedContext, "Quvelo.QuveloBakedContext")

namespace Quvelo {

void QuveloBakedContext::OnBeginContextUpdate() {
    if (!combiner_) {
        combiner_.emplace(*this);
        QuveloContextLODManager::Add(*this);
    }
    combiner_->Restore();
}

void QuveloBakedContext::OnEndContextUpdate() { combiner_->Execute(); }

void QuveloBakedContext::OnPosed() {
    if (combiner_) combiner_->FollowExpressions();
}

void QuveloBakedContext::OnDestroy() {
    QuveloContext::OnDestroy();
    QuveloContextLODManager::Remove(*this);
    combiner_.reset();
}

}  // namespace Quvelo
