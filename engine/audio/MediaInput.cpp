#include "engine/audio/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/mem.h>
}

namespace engine {

AVFormatContext* NewMediaInput() {
    constexpr size_t mostAtOnce = 512 << 20;
    av_log_set_level(AV_LOG_FATAL);
    av_max_alloc(mostAtOnce);
    AVFormatContext* input = avformat_alloc_context();
    input->format_whitelist = av_strdup("mov,matroska,avi,wav,ogg,mp3,aac,flac,gif");
    input->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EPERM);
    };
    return input;
}

}  // namespace engine
