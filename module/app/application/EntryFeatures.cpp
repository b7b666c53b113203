/*
 * Holds the one EntryFeatures that features fill and others ask.
 */
#include "module/app/application/EntryFeatures.h"

#include "engine/base/Ref.h"

EntryFeatures& EntryFeatures::Now() {
    static engine::Global<EntryFeatures> features;
    return *features;
}
