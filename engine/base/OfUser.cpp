/*
 * Lists what has begun for the present user and ends it from the back.
 */
#include "engine/base/OfUser.h"

#include <vector>

namespace engine {

namespace {
Global<std::vector<detail::OfUserBase*>> ofUser;
}

void detail::OfUserBase::Begin() {
    ofUser->push_back(this);
    GlobalBase::Begin();
}

void detail::EndUser() {
    // One may make another while it ends.
    while (!ofUser->empty()) {
        OfUserBase* youngest = ofUser->back();
        // Taken off first: what End begins anew is pushed behind and ends in this same loop.
        ofUser->pop_back();
        youngest->End();
    }
}

const Tracked& TheUser() {
    static OfUser<Scope> user;
    return *user;
}

}  // namespace engine
