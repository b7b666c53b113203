/*
 * Opens media for FFmpeg under fixed limits and closes it again. OpenMedia opens the byte stream
 * itself and hands it to an input from NewMediaInput, which refuses to open anything. BeginsAgain
 * uses the address kept in the input to start over where the stream can't be jumped in.
 */
#include "engine/audio/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/mem.h>
}

namespace engine {

AVFormatContext* NewMediaInput() {
    constexpr size_t mostAtOnce = 512 << 20;
    av_log_set_level(AV_LOG_FATAL);
    // Counts for the whole process, not just this input: 512 MiB for a single allocation.
    av_max_alloc(mostAtOnce);
    AVFormatContext* input = avformat_alloc_context();
    // Copied because FFmpeg frees the list together with the input.
    input->format_whitelist = av_strdup("mov,matroska,avi,wav,ogg,mp3,aac,flac,gif");
    input->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EPERM);
    };
    return input;
}

bool IsRemoteMedia(const std::string& url) {
    return url.starts_with("http:") || url.starts_with("https:");
}

AVFormatContext* OpenMedia(const std::string& url) {
    AVDictionary* options = nullptr;
    // What comes from elsewhere must not read this device's files.
    av_dict_set(&options, "protocol_whitelist",
                IsRemoteMedia(url) ? "http,https,tcp,tls,crypto" : "file", 0);
    // In microseconds, so 30 seconds.
    av_dict_set(&options, "rw_timeout", "30000000", 0);
    AVIOContext* io = nullptr;
    int opened = avio_open2(&io, url.c_str(), AVIO_FLAG_READ, nullptr, &options);
    av_dict_free(&options);
    if (opened < 0) return nullptr;
    AVFormatContext* input = NewMediaInput();
    input->pb = io;
    // It frees the input itself when it fails.
    if (avformat_open_input(&input, nullptr, nullptr, nullptr) < 0) {
        avio_closep(&io);
        return nullptr;
    }
    // The input was opened without a name. BeginsAgain needs the address to ask again, and others
    // tell by it whether the media is remote.
    av_free(input->url);
    input->url = av_strdup(url.c_str());
    if (avformat_find_stream_info(input, nullptr) >= 0) return input;
    CloseMedia(input);
    return nullptr;
}

bool SendsParts(const AVFormatContext& input) {
    return !input.pb || (input.pb->seekable & AVIO_SEEKABLE_NORMAL);
}

bool BeginsAgain(AVFormatContext*& input) {
    if (SendsParts(*input)) return false;
    // Opened before the old one is closed, so that a failure leaves the caller's input usable.
    AVFormatContext* again = OpenMedia(input->url);
    if (!again) return false;
    CloseMedia(input);
    input = again;
    return true;
}

void CloseMedia(AVFormatContext* input) {
    if (!input) return;
    // Taken out first: closing the input frees it but leaves a reader that was handed to it open.
    AVIOContext* io = input->pb;
    avformat_close_input(&input);
    avio_closep(&io);
}

}  // namespace engine
