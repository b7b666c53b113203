#pragma once

#include <vector>

#include "module/QUVELO/context/QuveloContext.h"

/// What a screen can take back while it edits an avatar: whole descriptions change places. Going back and forth gives exactly
/// the same ones.
class QuveloContextStore {
public:
    using QuveloMetadata = Quvelo::QuveloMetadata;
    /// May be awaited; waits for nothing when nothing was applied.
    using Loading = Quvelo::QuveloContext::ContentLoading;

    explicit QuveloContextStore(Quvelo::QuveloContext& context);

    /// Before each change that can be taken back; forgets what could be redone.
    void PushUndo() { PushUndo(Now()); }
    void PushUndo(const QuveloMetadata& description);
    bool canUndo() const { return !undoStack_.empty(); }
    bool canRedo() const { return !redoStack_.empty(); }
    Loading Undo() { return Step(undoStack_, redoStack_); }
    Loading Redo() { return Step(redoStack_, undoStack_); }
    /// Shows the last one again, which can itself be taken back.
    Loading UndoWithPush();

    /// How it began, or was told to begin. Both stacks stay.
    const QuveloMetadata& initialMetadata() const { return initialMetadata_; }
    void UpdateMetadata(const QuveloMetadata& description);
    Loading Rollback() { return Apply(initialMetadata_); }
    /// Without waiting; safe: without what the user can't use any more.
    void RollbackSync(bool safe);

private:
    using Stack = std::vector<QuveloMetadata>;
    QuveloMetadata Now() const;
    Loading Step(Stack& from, Stack& to);
    Loading Apply(const QuveloMetadata& description);

    engine::Ref<Quvelo::QuveloContext> context_;
    Stack undoStack_;
    Stack redoStack_;
    QuveloMetadata initialMetadata_;
};
