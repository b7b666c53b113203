#pragma once

#include <string>

struct AVFormatContext;

namespace engine {

/// For opening a file of sound or pictures with FFmpeg, whoever made it: only formats that hold their content
/// themselves, no other files or addresses, and no more memory than a large picture takes.
AVFormatContext* NewMediaInput();

/// The same for a file or an http address, open and read as far as is needed to know its streams. Null: it can't be.
AVFormatContext* OpenMedia(const std::string& url);
void CloseMedia(AVFormatContext* input);
/// False for a server that sends all of it, or nothing.
bool SendsParts(const AVFormatContext& input);
/// For who wants to go back: such a server is asked once more. False: there is no need to, or it can't be had.
bool BeginsAgain(AVFormatContext*& input);

/// Its server may be silent for half a minute: nothing that others wait for reads it.
bool IsRemoteMedia(const std::string& url);

}  // namespace engine
