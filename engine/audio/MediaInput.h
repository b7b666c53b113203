#pragma once

struct AVFormatContext;

namespace engine {

/// For opening a file of sound or pictures with FFmpeg, whoever made it: only formats that hold their content
/// themselves, no other files or addresses, and no more memory than a large picture takes.
AVFormatContext* NewMediaInput();

}  // namespace engine
