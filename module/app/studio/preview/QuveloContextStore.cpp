/*
 * Keeps undo and redo for an avatar as stacks of whole descriptions. Step puts the present one on
 * the other stack, takes the last off its own and applies it, so each move can be turned round.
 * Without a context nothing is applied.
 */
#include "module/app/studio/preview/QuveloContextStore.h"

#include "module/app/studio/preview/QuveloExtension.h"

using Quvelo::QuveloMetadata;

QuveloContextStore::QuveloContextStore(Quvelo::QuveloContext& context)
    : context_(context), initialMetadata_(context.Metadata.Clone()) {}

QuveloMetadata QuveloContextStore::Now() const { return context_->Metadata.Clone(); }

void QuveloContextStore::PushUndo(const QuveloMetadata& description) {
    undoStack_.push_back(description);
    // What was undone followed from a state that the coming change replaces.
    redoStack_.clear();
}

void QuveloContextStore::UpdateMetadata(const QuveloMetadata& description) {
    initialMetadata_ = description.Clone();
}

QuveloContextStore::Loading QuveloContextStore::Apply(const QuveloMetadata& description) {
    if (!context_) return {};
    QuveloMetadata& avatar = context_->Metadata;
    avatar.Apply(description);
    // What isn't worn keeps its colour, too.
    for (const auto& property : description.Properties) {
        QuveloPropertyFlag flag = property.Flag();
        if (avatar.GetProperty(flag).color != property.color) avatar.SetColor(flag, property.color);
    }
    return context_->WaitContentLoading();
}

QuveloContextStore::Loading QuveloContextStore::Step(Stack& from, Stack& to) {
    if (from.empty() || !context_) return {};
    to.push_back(Now());
    // Moved out first, since the pop destroys the element.
    QuveloMetadata description = std::move(from.back());
    from.pop_back();
    return Apply(description);
}

QuveloContextStore::Loading QuveloContextStore::UndoWithPush() {
    if (undoStack_.empty() || !context_) return {};
    // A copy, because push_back may move the elements. With A and B stacked and C shown, the stack
    // becomes A, B, C and B is shown.
    QuveloMetadata last = undoStack_.back();
    undoStack_.push_back(Now());
    return Apply(last);
}

void QuveloContextStore::RollbackSync(bool safe) {
    Apply(initialMetadata_);
    // Has to follow Apply, which may bring such parts back.
    if (safe && context_) QuveloExtension::RemoveUnusable(context_->Metadata);
}
