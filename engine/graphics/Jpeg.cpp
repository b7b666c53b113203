/*
 * Unpacks and packs JPEGs through libjpeg, whose rows run from the top down while an Image starts
 * at the bottom, so both ways count rows backwards. A Reader takes one file through ReadHeader,
 * Orientation, Begin and ReadRows, in this order; peeking stops after the second. When the library
 * fails, it jumps back into the step that is running, which returns false and leaves the message
 * in the Reader's Faults. A photo is turned upright last, once its pixels are unpacked.
 */
#include <cstddef>
#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

#include <algorithm>
#include <csetjmp>
#include <cstdlib>
#include <string_view>
#include <utility>

#include "engine/graphics/ImageFormats.h"
#include "engine/graphics/Resize.h"

namespace engine {

namespace {

/// libjpeg's errors jump, so nothing with a destructor may stand between.
struct Faults {
    // Has to stay the first member: libjpeg hands back only this address, and error_exit casts it
    // to the whole Faults.
    jpeg_error_mgr manager;
    jmp_buf jump;
    // Stays empty until the library fails; DecodeJpeg relies on that to tell a failure from a
    // picture that is too large.
    char text[JMSG_LENGTH_MAX] = "";

    Faults() {
        jpeg_std_error(&manager);
        // Must not return, as libjpeg can't go on after it; its own handler would end the process.
        manager.error_exit = [](j_common_ptr jpeg) {
            auto* faults = reinterpret_cast<Faults*>(jpeg->err);
            jpeg->err->format_message(jpeg, faults->text);
            longjmp(faults->jump, 1);
        };
        // A cut file would come out half grey.
        manager.emit_message = [](j_common_ptr jpeg, int level) {
            // Negative levels are warnings. Only the one for an early end becomes an error; other
            // messages are dropped without a word.
            if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) jpeg->err->error_exit(jpeg);
        };
    }
    Error Fault() const { return {std::string("JPEG: ") + text}; }
};

constexpr int noteMarker = JPEG_APP0 + 1;

/// How the camera was held, 1 (upright) to 8; from the list of facts at the beginning of its note.
int OrientationIn(std::span<const uint8_t> note) {
    // The length is given because the text would otherwise end at its first zero.
    constexpr std::string_view mark("Exif\0\0", 6);
    constexpr size_t factSize = 12;
    constexpr uint32_t orientation = 0x0112;
    if (note.size() < mark.size() || !std::equal(mark.begin(), mark.end(), note.begin())) return 1;
    // Offsets inside the note count from behind the mark, so it is cut off first.
    note = note.subspan(mark.size());
    const bool isLittle = !note.empty() && note[0] == 'I';
    // Gives 0 for what would lie beyond the end, so a cut note leads to an empty list and
    // orientation 1. With the low byte first, 0x12 0x01 is read from the back: 0x01, then 0x01 <<
    // 8 | 0x12 = 0x0112.
    auto number = [&](size_t at, size_t bytes) {
        uint32_t value = 0;
        for (size_t i = 0; i < bytes && at + bytes <= note.size(); ++i)
            value = value << 8 | note[at + (isLittle ? bytes - 1 - i : i)];
        return value;
    };
    const size_t list = number(4, 4);
    const size_t count = number(list, 2);
    // A fact has its kind in the first two bytes and its value from the ninth on.
    for (size_t i = 0, at = list + 2; i < count && at + factSize <= note.size();
         ++i, at += factSize)
        if (number(at, 2) == orientation) return int(number(at + 8, 2));
    return 1;
}

struct Reader {
    Faults faults;
    jpeg_decompress_struct jpeg{};

    // The library keeps a pointer into this object, which is why a Reader can't be copied.
    Reader() { jpeg.err = &faults.manager; }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;
    ~Reader() { jpeg_destroy_decompress(&jpeg); }

    bool ReadHeader(std::span<const uint8_t> file) {
        // Each step sets its own jump target, because one is void as soon as the function that set
        // it has returned.
        if (setjmp(faults.jump)) return false;
        jpeg_create_decompress(&jpeg);
        jpeg_mem_src(&jpeg, file.data(), file.size());
        // Has to come before the header is read, or the note would be skipped. 0xFFFF is the most
        // that a segment's length can say, so it is kept whole.
        jpeg_save_markers(&jpeg, noteMarker, 0xFFFF);
        jpeg_read_header(&jpeg, TRUE);
        return true;
    }
    // To be asked before ReadRows, since finishing there drops the saved markers.
    int Orientation() const {
        for (const auto* marker = jpeg.marker_list; marker; marker = marker->next)
            if (marker->marker == noteMarker)
                return OrientationIn({marker->data, marker->data_length});
        return 1;
    }
    bool Begin(int wantedSide, int maxSide) {
        if (setjmp(faults.jump)) return false;
        jpeg.out_color_space = JCS_RGB;
        jpeg.scale_denom = 8;
        jpeg.scale_num = 8;
        if (wantedSide > 0) {
            int64_t side = std::min(jpeg.image_width, jpeg.image_height);
            // Eighths, rounded up so that the side doesn't fall short: for 4000 by 3000 and a
            // wanted side of 500 it is (4000 + 2999) / 3000 = 2, giving 1000 by 750. At most 8, so
            // nothing is enlarged.
            jpeg.scale_num =
                uint32_t(std::clamp<int64_t>((wantedSide * 8L + side - 1) / side, 1, 8));
        }
        // Works out the scaled size before any unpacking. The limit applies to that size: 10000 by
        // 5000 passes 8192 when a wanted side of 1000 shrinks it to 2500 by 1250.
        jpeg_calc_output_dimensions(&jpeg);
        if (int(std::max(jpeg.output_width, jpeg.output_height)) > maxSide) return false;
        jpeg_start_decompress(&jpeg);
        return true;
    }
    bool ReadRows(uint8_t* pixels, size_t stride) {
        if (setjmp(faults.jump)) return false;
        while (jpeg.output_scanline < jpeg.output_height) {
            // The library's row 0 is the top one and goes to the end of the buffer.
            JSAMPROW row = pixels + (jpeg.output_height - 1 - jpeg.output_scanline) * stride;
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
        return true;
    }
};

J_COLOR_SPACE ColoursOf(PixelFormat format) {
    if (format == PixelFormat::R8) return JCS_GRAYSCALE;
    // The fourth byte is skipped as padding, which is how alpha gets dropped.
    return format == PixelFormat::Rgb24 ? JCS_RGB : JCS_EXT_RGBX;
}

/// False when out of memory; the buffer is the caller's to free.
bool Write(const ImageView& image, int quality, uint8_t*& buffer, unsigned long& size) {
    Faults faults;
    jpeg_compress_struct jpeg{};
    jpeg.err = &faults.manager;
    if (setjmp(faults.jump)) {
        jpeg_destroy_compress(&jpeg);
        return false;
    }
    jpeg_create_compress(&jpeg);
    // Given null and 0, the library allocates the buffer with malloc and lets it grow; hence the
    // `free` in EncodeJpeg.
    jpeg_mem_dest(&jpeg, &buffer, &size);
    jpeg.image_width = JDIMENSION(image.width);
    jpeg.image_height = JDIMENSION(image.height);
    jpeg.input_components = BytesPerPixel(image.format);
    jpeg.in_color_space = ColoursOf(image.format);
    // Looks at the colour space, so that is set before; it also resets the quality, so that comes
    // after.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, std::clamp(quality, 1, 100), TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    size_t stride = size_t(image.width) * BytesPerPixel(image.format);
    while (jpeg.next_scanline < jpeg.image_height) {
        const uint8_t* pixels = image.pixels.data();
        auto* row = const_cast<JSAMPROW>(pixels + (image.height - 1 - jpeg.next_scanline) * stride);
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    return true;
}

}  // namespace

Result<Image> detail::PeekJpeg(std::span<const uint8_t> file) {
    Reader reader;
    if (!reader.ReadHeader(file)) return reader.faults.Fault();
    Image image;
    image.width = int(reader.jpeg.image_width);
    image.height = int(reader.jpeg.image_height);
    if (reader.Orientation() >= 5) std::swap(image.width, image.height);
    return image;
}

Result<Image> detail::DecodeJpeg(std::span<const uint8_t> file, const DecodeOptions& options) {
    Reader reader;
    if (!reader.ReadHeader(file)) return reader.faults.Fault();
    const int orientation = reader.Orientation();
    if (!reader.Begin(options.wantedSide, options.maxSide)) {
        // Begin also returns false for a picture over the limit, and then there is no message.
        if (*reader.faults.text) return reader.faults.Fault();
        return Error{"JPEG: the picture is larger than allowed"};
    }
    // Made out here between two steps, because a jump across it would skip its destructor.
    Image image(int(reader.jpeg.output_width), int(reader.jpeg.output_height), PixelFormat::Rgb24);
    if (!reader.ReadRows(image.pixels.data(), size_t(image.width) * 3))
        return reader.faults.Fault();
    return Oriented(std::move(image), orientation);
}

std::vector<uint8_t> EncodeJpeg(const ImageView& image, int quality) {
    uint8_t* buffer = nullptr;
    unsigned long size = 0;
    bool written = Write(image, quality, buffer, size);
    std::vector<uint8_t> file;
    if (written) file.assign(buffer, buffer + size);
    // Ahead of the throw, so that a failure doesn't leak the buffer; null is fine here.
    free(buffer);
    if (!written) throw std::bad_alloc();
    return file;
}

}  // namespace engine
