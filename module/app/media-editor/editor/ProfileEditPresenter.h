#pragma once

#include "module/app/media-editor/editor/EditPresenter.h"

/// Makes the user's profile picture: an editor for a square booth with the user alone, whose photo goes to the shell.
struct ProfileEditPresenter {
    /// Not open yet.
    static EditPresenter* OpenBooth(const QuveloBoothContent& booth);
};
