/*
 * Turns the bytes of a GIF into full RGBA pictures, one after the other. Opening reads the whole
 * structure at once but leaves the pixels compressed, so a broken structure is refused before a
 * frame exists. A job per frame then unpacks the colour indices and draws them over what earlier
 * frames left behind. Because of that shared state the frames are composed in order and one at a
 * time: a job is begun only once the answer of the one before was taken.
 */
#include "module/QUVELO.Assets/GifDecoder.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/jobs/Jobs.h"

namespace {

/// What larger files would take is more than a phone has.
constexpr int64_t mostPixels = 2048 * 2048;
// Shared by all frames of a file: Check() divides it by the size of the screen, so a 2048 by 2048
// GIF keeps up to 4 frames and a 512 by 512 one up to 64.
constexpr int64_t mostPixelsOfAll = 16 * 1024 * 1024;

using Color = std::array<uint8_t, 4>;

struct Control {
    int disposal = 2;
    int transparent = -1;
    float delay = 1 / 60.0F;
};

struct ImageBlock {
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;
    bool isInterlaced = false;
    std::vector<Color> table;
    int lzwMinimum = 0;
    std::vector<uint8_t> data;
    Control control;
};

/// Throws std::length_error where the file ends too early.
class Reader {
public:
    explicit Reader(std::span<const uint8_t> file) : rest_(file) {}
    // The returned span points into the file's bytes, so it must not outlive them.
    std::span<const uint8_t> Take(size_t count) {
        if (count > rest_.size()) throw std::length_error("the GIF ends early");
        std::span<const uint8_t> taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    int Byte() { return Take(1)[0]; }
    int Number() {
        auto bytes = Take(2);
        return bytes[0] | bytes[1] << 8;
    }
    /// If the packed byte says that there is one.
    std::vector<Color> Table(int packed) {
        std::vector<Color> table;
        if (!(packed & 0x80)) return table;
        for (int i = 0; i < 2 << (packed & 7); ++i) {
            auto rgb = Take(3);
            table.push_back({rgb[0], rgb[1], rgb[2], 255});
        }
        return table;
    }
    // Joins the pieces, each led by its length, into one run, as a code may cross from one piece
    // to the next. A length of 0 ends it.
    std::vector<uint8_t> Blocks() {
        std::vector<uint8_t> all;
        while (int size = Byte()) {
            auto block = Take(size_t(size));
            all.insert(all.end(), block.begin(), block.end());
        }
        return all;
    }

private:
    std::span<const uint8_t> rest_;
};

/// One colour index a pixel. Data that ends early leaves the rest 0.
std::vector<uint8_t> Unpack(const ImageBlock& image) {
    std::vector<uint8_t> pixels(size_t(image.width) * size_t(image.height));
    constexpr int most = 4096;
    // A code of clear + 2 or more is stored as the code it extends and one last index, so a string
    // of any length takes a single entry.
    std::vector<uint16_t> prefix(most);
    std::vector<uint8_t> suffix(most);
    std::vector<uint8_t> stack;
    int clear = 1 << image.lzwMinimum;
    for (int i = 0; i < clear; ++i) suffix[size_t(i)] = uint8_t(i);
    int width = image.lzwMinimum + 1;
    int next = clear + 2;
    int previous = -1;
    uint8_t first = 0;
    uint32_t bits = 0;
    int count = 0;
    size_t written = 0;
    for (size_t at = 0; written < pixels.size();) {
        for (; count < width && at < image.data.size(); count += 8) {
            bits |= uint32_t(image.data[at++]) << count;
        }
        if (count < width) break;
        int code = int(bits & ((1U << width) - 1));
        bits >>= width;
        count -= width;
        if (code == clear) {
            width = image.lzwMinimum + 1;
            next = clear + 2;
            previous = -1;
            continue;
        }
        // Stops at the end code, at a code that isn't in the dictionary yet, and at a first code
        // after a clear that is no plain index, as there is nothing before it to extend.
        if (code == clear + 1 || code > next || (previous < 0 && code >= clear)) break;
        int part = code;
        stack.clear();
        // The code about to be defined may already be used: it is the previous string plus that
        // string's own first index. After the string 1 it gives 1 1.
        if (code == next) {
            stack.push_back(first);
            part = previous;
        }
        for (; part >= clear; part = prefix[size_t(part)]) stack.push_back(suffix[size_t(part)]);
        stack.push_back(first = suffix[size_t(part)]);
        for (; !stack.empty() && written < pixels.size(); stack.pop_back()) {
            pixels[written++] = stack.back();
        }
        if (previous >= 0 && next < most) {
            prefix[size_t(next)] = uint16_t(previous);
            suffix[size_t(next)] = first;
            // Codes grow by a bit once the free code no longer fits: at width 3 that is when next
            // becomes 8. At 4096 the dictionary is full and the width stays 12 until a clear code.
            if ((++next & ((1 << width) - 1)) == 0 && next < most) ++width;
        }
        previous = code;
    }
    return pixels;
}

/// Interlaced rows come in four passes.
std::vector<int> RowOrder(const ImageBlock& image) {
    // Entry n is the image row that the nth row of data belongs to; five interlaced rows come as
    // 0, 4, 2, 1, 3.
    std::vector<int> rows;
    auto pass = [&](int begin, int step) {
        for (int y = begin; y < image.height; y += step) rows.push_back(y);
    };
    if (image.isInterlaced) {
        pass(0, 8);
        pass(4, 8);
        pass(2, 4);
        pass(1, 2);
    } else {
        pass(0, 1);
    }
    return rows;
}

}  // namespace

// --- The file --------------------------------------------------------------------------------------

struct GifDecoder::File {
    int width = 0;
    int height = 0;
    std::vector<Color> table;
    size_t background = 0;
    std::vector<ImageBlock> images;
    int loopCount = 0;

    explicit File(Reader reader) {
        reader.Take(6);
        width = reader.Number();
        height = reader.Number();
        int packed = reader.Byte();
        background = size_t(reader.Byte());
        reader.Byte();
        table = reader.Table(packed);
        Control control;
        for (int block = reader.Byte(); block != 0x3B; block = reader.Byte()) {
            if (block == 0x21) ReadExtension(reader, control);
            if (block == 0x2C) {
                ReadImage(reader);
                // A control block counts for the next image only, so it is handed over and reset
                // to the defaults.
                images.back().control = std::exchange(control, Control());
            }
        }
    }

    void ReadExtension(Reader& reader, Control& control) {
        int label = reader.Byte();
        if (label == 0xF9) {
            // The six bytes are the block's size, the flags, the delay in hundredths of a second
            // with the low byte first, the transparent index and the closing 0. A delay of 0
            // becomes a tenth of a second.
            auto bytes = reader.Take(6);
            int disposal = bytes[1] >> 2 & 7;
            float delay = float(bytes[2] | bytes[3] << 8) / 100;
            control.disposal = disposal <= 3 ? disposal : 0;
            control.transparent = bytes[1] & 1 ? bytes[4] : -1;
            control.delay = delay > 0 ? delay : 0.1F;
        } else if (label == 0xFF) {
            reader.Take(size_t(reader.Byte()));
            std::vector<uint8_t> data = reader.Blocks();
            if (loopCount == 0 && data.size() > 2 && data[0] == 1) {
                loopCount = data[1] | data[2] << 8;
            }
        } else if (label == 0x01 || label == 0xFE) {
            reader.Blocks();
        } else {
            throw std::invalid_argument("an unknown extension in a GIF");
        }
    }

    void ReadImage(Reader& reader) {
        ImageBlock& image = images.emplace_back();
        image.left = reader.Number();
        image.top = reader.Number();
        image.width = reader.Number();
        image.height = reader.Number();
        int packed = reader.Byte();
        image.isInterlaced = packed & 0x40;
        image.table = reader.Table(packed);
        image.lzwMinimum = reader.Byte();
        image.data = reader.Blocks();
        // Indices must fit a byte, and the plain codes must fit the 4096 entries that Unpack()
        // fills without checking.
        if (image.lzwMinimum < 1 || image.lzwMinimum > 8) {
            throw std::invalid_argument("broken pixels in a GIF");
        }
        // An image may be larger than the screen and is unpacked whole, so it has a limit of its
        // own. Two 16-bit sides can overflow an int when multiplied, hence the 64 bits.
        if (int64_t(image.width) * image.height > mostPixels) throw std::length_error("too large");
    }

    /// A long one is played as far as it may take memory.
    void Check() {
        int64_t pixels = int64_t(width) * height;
        if (pixels <= 0 || images.empty()) throw std::invalid_argument("an empty GIF");
        if (pixels > mostPixels) throw std::length_error("a GIF is too large");
        const auto most = size_t(mostPixelsOfAll / pixels);
        if (images.size() > most) images.resize(most);
    }
};

// --- Its frames ------------------------------------------------------------------------------------

/// Used by one job after the other.
struct GifDecoder::Composer {
    File file;
    std::vector<uint8_t> last;
    /// The last one that stays: others may go back to it.
    std::vector<uint8_t> kept;

    // Gives the picture that a frame is drawn on. The kept one is copied, as several frames in a
    // row may go back to it. The resize turns a still empty picture into a fully transparent one.
    std::vector<uint8_t> Before(size_t index) {
        const bool goesBack = index > 1 && file.images[index - 1].control.disposal == 3;
        std::vector<uint8_t> before = goesBack ? kept : std::move(last);
        before.resize(size_t(file.width) * size_t(file.height) * 4);
        return before;
    }

    /// Calls with each pixel's place in the picture and its column; rows count from the image's top.
    template <typename Draw>
    void DrawRow(const ImageBlock& image, int row, Draw draw) const {
        // Turns the rows upside down, since pictures start with the bottom row: in a picture 2
        // high, row 0 of an image at the top goes to y = 1.
        int y = file.height - 1 - image.top - row;
        if (y < 0 || y >= file.height) return;
        int end = std::min(image.width, file.width - image.left);
        for (int x = 0; x < end; ++x) {
            draw((size_t(y) * size_t(file.width) + size_t(image.left + x)) * 4, size_t(x));
        }
    }

    Frame Compose(size_t index) {
        const ImageBlock& image = file.images[index];
        const std::vector<Color>& table = image.table.empty() ? file.table : image.table;
        int transparent = image.control.transparent;
        std::vector<uint8_t> picture = Before(index);
        // The previous image's rectangle is wiped only now, since its own frame had to show it. It
        // becomes transparent if the new image has a transparent index, and otherwise takes the
        // background colour if the table has it.
        if (index > 0 && file.images[index - 1].control.disposal == 2) {
            Color color{0, 0, 0, uint8_t(table.empty() ? 255 : 0)};
            if (file.background < table.size()) color = table[file.background];
            if (transparent >= 0) color = {};
            const ImageBlock& last = file.images[index - 1];
            for (int row = 0; row < last.height; ++row) {
                DrawRow(last, row,
                        [&](size_t at, size_t) { std::memcpy(&picture[at], color.data(), 4); });
            }
        }
        std::vector<uint8_t> pixels = Unpack(image);
        const uint8_t* source = pixels.data();
        for (int row : RowOrder(image)) {
            DrawRow(image, row, [&](size_t at, size_t x) {
                size_t color = source[x];
                if (int(color) == transparent || color >= table.size()) return;
                std::memcpy(&picture[at], table[color].data(), 4);
            });
            // Moves on even after a row outside the screen, or the later rows would shift.
            source += image.width;
        }
        // The copies have to be made before the picture is moved into the frame. Frames with
        // disposal 2 or 3 aren't kept, so a later one goes back past them.
        last = picture;
        if (image.control.disposal <= 1) kept = picture;
        return {std::move(picture), image.control.delay};
    }
};

bool GifDecoder::CanParse(std::span<const uint8_t> bytes) {
    return bytes.size() > 4 && std::memcmp(bytes.data(), "GIF8", 4) == 0;
}

engine::Result<std::unique_ptr<GifDecoder>> GifDecoder::Open(std::span<const uint8_t> bytes) {
    if (bytes.empty()) return engine::Error{"bytes is nothing."};
    if (bytes.size() < 6 || std::memcmp(bytes.data(), "GIF", 3) != 0) {
        return engine::Error{"This is not GIF image."};
    }
    if (bytes[3] != '8' || (bytes[4] != '9' && bytes[4] != '7') || bytes[5] != 'a') {
        return engine::Error{"GIF version error.\nSupported only GIF87a or GIF89a."};
    }
    try {
        // File copies what it needs out of the bytes, so the caller may drop them once this
        // returns. What the parsing throws becomes an error below.
        File file{Reader(bytes)};
        file.Check();
        return std::unique_ptr<GifDecoder>(
            new GifDecoder(std::make_shared<Composer>(std::move(file))));
    } catch (const std::exception& error) {
        return engine::Error{"GIF block set error. " + std::string(error.what())};
    }
}

GifDecoder::GifDecoder(std::shared_ptr<Composer> composer) : composer_(std::move(composer)) {
    Begin();
}
GifDecoder::~GifDecoder() = default;

void GifDecoder::Begin() {
    next_.reset();
    if (begun_ >= composer_->file.images.size()) return;
    // The job shares ownership of the composer, so it can finish even if the decoder is gone.
    next_ = engine::Jobs::Run(
        [composer = composer_, index = begun_++] { return composer->Compose(index); });
}

int GifDecoder::Width() const { return composer_->file.width; }
int GifDecoder::Height() const { return composer_->file.height; }
int GifDecoder::LoopCount() const { return composer_->file.loopCount; }
bool GifDecoder::IsCompleted() const { return !next_; }

std::optional<GifDecoder::Frame> GifDecoder::LoadNext() {
    if (!next_ || !next_->Ready()) return std::nullopt;
    engine::Result<Frame> frame = next_->Take();
    // Comes after Take(), because both frames use the composer's last and kept pictures. After a
    // frame that failed the next one is begun all the same, though the caller gets nothing this
    // time.
    Begin();
    return frame ? std::optional(std::move(*frame)) : std::nullopt;
}
