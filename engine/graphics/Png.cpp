/*
 * Reads PNG files through libpng and writes them with zlib directly. Reading goes through Reader,
 * whose steps must run in order: header, Prepare, rows; each returns false on an error and leaves
 * the text in fault. Writing cuts the image into bands that are filtered and packed as separate
 * jobs, then joins them in order into one zlib stream within a single IDAT chunk. Images hold
 * their lowest row first and PNG its highest, so both ways turn the rows around.
 */
#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "engine/graphics/ImageFormats.h"
#include "engine/jobs/Jobs.h"

namespace engine {

namespace {

/// What libpng's C callbacks see. Its errors jump, so nothing with a destructor may stand between.
struct Reader {
    std::span<const uint8_t> rest;
    char fault[128] = "";
    png_structp png = nullptr;
    png_infop info = nullptr;

    explicit Reader(std::span<const uint8_t> file) : rest(file) {
        png = png_create_read_struct(PNG_LIBPNG_VER_STRING, this, Fail, [](auto, auto) {});
        info = png_create_info_struct(png);
        png_set_read_fn(png, this, Read);
    }
    // libpng keeps the address of this object for its callbacks, so it must stay where it was
    // made.
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;
    ~Reader() { png_destroy_read_struct(&png, &info, nullptr); }

    static void Fail(png_structp png, png_const_charp text) {
        auto* reader = static_cast<Reader*>(png_get_error_ptr(png));
        // One byte less than the buffer: its zeros from the start end the text even when it is
        // cut.
        strncpy(reader->fault, text, sizeof reader->fault - 1);
        png_longjmp(png, 1);
    }
    static void Read(png_structp png, png_bytep to, size_t count) {
        auto* reader = static_cast<Reader*>(png_get_io_ptr(png));
        // png_error doesn't return, so the copy below runs only when enough bytes are left.
        if (reader->rest.size() < count) png_error(png, "the file ends early");
        memcpy(to, reader->rest.data(), count);
        reader->rest = reader->rest.subspan(count);
    }

    bool ReadHeader(int maxSide) {
        // Each step sets its own place to land, because jumping into a function that has already
        // returned is undefined.
        if (setjmp(png_jmpbuf(png))) return false;
        // Set before the header is read, so a file with too long a side fails here, before
        // DecodePng makes room for its pixels.
        png_set_user_limits(png, maxSide, maxSide);
        png_read_info(png, info);
        return true;
    }
    /// Any kind of PNG becomes 8 bits a channel, RGB or RGBA.
    bool Prepare() {
        if (setjmp(png_jmpbuf(png))) return false;
        png_set_expand(png);
        png_set_strip_16(png);
        png_set_gray_to_rgb(png);
        png_set_interlace_handling(png);
        // Must follow the settings above: it brings info up to date with them, and DecodePng takes
        // the number of channels from there.
        png_read_update_info(png, info);
        return true;
    }
    bool ReadRows(png_bytepp rows) {
        if (setjmp(png_jmpbuf(png))) return false;
        png_read_image(png, rows);
        png_read_end(png, nullptr);
        return true;
    }
    Error Fault() const { return {std::string("PNG: ") + fault}; }
};

// The largest 32-bit int, so that any side let through fits the image's int.
constexpr int PeekLimit = 0x7FFFFFFF;

// Highest byte first, as PNG and zlib's closing checksum want it: 258 becomes 0, 0, 1, 2.
void AppendNumber(std::vector<uint8_t>& file, uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) file.push_back(uint8_t(number >> shift));
}

void AppendChunk(std::vector<uint8_t>& file, const char* name, std::span<const uint8_t> data) {
    AppendNumber(file, uint32_t(data.size()));
    size_t begin = file.size();
    file.insert(file.end(), name, name + 4);
    file.insert(file.end(), data.begin(), data.end());
    // The checksum covers name and data but not the length, hence begin is taken after the length.
    AppendNumber(file, uint32_t(crc32(0, file.data() + begin, uint32_t(file.size() - begin))));
}

/// Writes the row as differences to the row above or to the pixel before, whichever is smaller.
void FilterRow(const uint8_t* row, const uint8_t* above, size_t count, size_t pixel, uint8_t* to) {
    uint32_t upSum = 0;
    uint32_t subSum = 0;
    // Differences wrap around in a byte and count as signed: 250 below 5 gives 245, which is -11
    // and counts 11.
    for (size_t i = 0; i < count; ++i) upSum += uint32_t(std::abs(int8_t(row[i] - above[i])));
    for (size_t i = pixel; i < count; ++i) {
        subSum += uint32_t(std::abs(int8_t(row[i] - row[i - pixel])));
    }
    if (upSum <= subSum) {
        *to++ = 2;
        for (size_t i = 0; i < count; ++i) to[i] = uint8_t(row[i] - above[i]);
        return;
    }
    *to++ = 1;
    // The first pixel has none before it; PNG takes that as 0, so its bytes stay as they are.
    memcpy(to, row, pixel);
    for (size_t i = pixel; i < count; ++i) to[i] = uint8_t(row[i] - row[i - pixel]);
}

/// A run of rows, packed by itself: the bands' streams joined are one stream.
struct Band {
    std::vector<uint8_t> packed;
    // Bytes before packing, which adler32_combine needs to join the checksums.
    size_t length = 0;
    uint32_t checksum = 1;
};

Band PackBand(const ImageView& image, int first, int count) {
    size_t pixel = size_t(BytesPerPixel(image.format));
    size_t stride = image.width * pixel;
    // One byte more for each row: the number of its filter comes first.
    std::vector<uint8_t> filtered((stride + 1) * count);
    std::vector<uint8_t> nothing;
    if (first == 0) nothing.resize(stride);
    for (int y = 0; y < count; ++y) {
        const uint8_t* row = image.pixels.data() + (image.height - 1 - first - y) * stride;
        // The row above in the picture lies one stride further in memory. It is read from the
        // image, not from filtered data, so a band needn't wait for the one before it. The topmost
        // row is compared with zeros.
        const uint8_t* above = first + y > 0 ? row + stride : nothing.data();
        FilterRow(row, above, stride, pixel, filtered.data() + (stride + 1) * y);
    }

    Band band;
    band.length = filtered.size();
    band.checksum = uint32_t(adler32(1, filtered.data(), uint32_t(filtered.size())));
    z_stream stream{};
    constexpr int level = 2;
    // Negative means raw deflate without zlib's header and checksum, which EncodePng writes once
    // around all bands.
    constexpr int rawWindow = -15;
    deflateInit2(&stream, level, Z_DEFLATED, rawWindow, 9, Z_DEFAULT_STRATEGY);
    band.packed.resize(deflateBound(&stream, uint32_t(filtered.size())) + 16);
    stream.next_in = filtered.data();
    stream.avail_in = uint32_t(filtered.size());
    stream.next_out = band.packed.data();
    stream.avail_out = uint32_t(band.packed.size());
    bool last = first + count == image.height;
    // A sync flush ends on a whole byte without marking the end of the stream, so the next band
    // can follow directly. Only the last band may finish it, or a reader would stop early.
    deflate(&stream, last ? Z_FINISH : Z_SYNC_FLUSH);
    band.packed.resize(stream.total_out);
    deflateEnd(&stream);
    return band;
}

std::vector<Band> PackBands(const ImageView& image) {
    constexpr size_t bandBytes = 96 << 10;
    size_t stride = size_t(image.width) * BytesPerPixel(image.format);
    // At 4096 bytes a row, 98304 / 4096 gives 24 rows; an image 100 high then has 5 bands, the
    // last of 4 rows. A row longer than a band still gets one of its own.
    int rows = int(std::clamp<size_t>(bandBytes / stride, 1, size_t(image.height)));
    std::vector<Band> bands((image.height + rows - 1) / rows);
    // Each job writes only its own element of a list that is already full size, so no lock is
    // needed.
    Jobs::Each(bands.size(), [&](size_t i) {
        int first = int(i) * rows;
        bands[i] = PackBand(image, first, std::min(rows, image.height - first));
    });
    return bands;
}

}  // namespace

// Reads no further than the header; the image returned has its sides set but isn't decoded.
Result<Image> detail::PeekPng(std::span<const uint8_t> file) {
    Reader reader(file);
    if (!reader.ReadHeader(PeekLimit)) return reader.Fault();
    Image image;
    image.width = int(png_get_image_width(reader.png, reader.info));
    image.height = int(png_get_image_height(reader.png, reader.info));
    return image;
}

Result<Image> detail::DecodePng(std::span<const uint8_t> file, const DecodeOptions& options) {
    Reader reader(file);
    if (!reader.ReadHeader(options.maxSide) || !reader.Prepare()) return reader.Fault();

    // After Prepare there are either 3 or 4 channels, so grey files arrive as RGB too.
    bool alpha = png_get_channels(reader.png, reader.info) == 4;
    Image image(int(png_get_image_width(reader.png, reader.info)),
                int(png_get_image_height(reader.png, reader.info)),
                alpha ? PixelFormat::Rgba32 : PixelFormat::Rgb24);
    size_t stride = image.pixels.size() / image.height;
    std::vector<png_bytep> rows(image.height);
    for (int y = 0; y < image.height; ++y) {
        // libpng fills the rows from the top, so its first pointer goes to the last row in memory.
        rows[y] = image.pixels.data() + (image.height - 1 - y) * stride;
    }
    if (!reader.ReadRows(rows.data())) return reader.Fault();
    return image;
}

std::vector<uint8_t> EncodePng(const ImageView& image) {
    std::vector<Band> bands = PackBands(image);

    std::vector<uint8_t> file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    std::vector<uint8_t> header;
    AppendNumber(header, uint32_t(image.width));
    AppendNumber(header, uint32_t(image.height));
    // PNG's colour types: 0 is grey, 2 is RGB, 6 is RGBA.
    uint8_t colours = image.format == PixelFormat::R8    ? 0
                      : BytesPerPixel(image.format) == 3 ? 2
                                                         : 6;
    header.insert(header.end(), {8, colours, 0, 0, 0});
    AppendChunk(file, "IHDR", header);

    std::vector<uint8_t> data = {0x78, 0x01};
    // 1 is the Adler-32 of no bytes. The bands must be combined in their order, since the sum
    // depends on it.
    uLong checksum = 1;
    for (const Band& band : bands) {
        data.insert(data.end(), band.packed.begin(), band.packed.end());
        checksum = adler32_combine(checksum, band.checksum, z_off_t(band.length));
    }
    AppendNumber(data, uint32_t(checksum));
    AppendChunk(file, "IDAT", data);
    AppendChunk(file, "IEND", {});
    return file;
}

}  // namespace engine
