/*
 * Gives drawing a texture to draw into and lets its picture be read back, at once or later. A
 * target holds a Storage with the GL names; it takes one from the Pool and gives it back when it
 * ends, so short-lived targets can reuse memory. Drawing goes to the frame that Use binds; with
 * several samples, WasDrawn marks the texture as stale and Prepare averages the samples into it.
 * WasCleared, WasCopiedFrom and WasDrawnByCamera track whether colours are multiplied by alpha, so
 * that reading can undo it.
 */
#include "engine/graphics/RenderTarget.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/base/Type.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/DriverMemory.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Transfer.h"

ENGINE_TYPE(engine::RenderTarget, "RenderTarget")

namespace engine {

/// What a target of one size and kind needs on the GPU.
struct RenderTarget::Storage final : gpu::MissingDepth {
    int width = 0;
    int height = 0;
    TargetOptions options;
    /// Can't be resized under the same name. The driver makes such ones without being waited for.
    bool isFixed = false;
    GLuint texture = 0;
    GLuint frame = 0;
    /// Only with several samples: what is drawn into, averaged into the texture when that is needed.
    GLuint samples = 0;
    // Stays 0 with one sample, and DrawnFrame() then falls back to `frame`.
    GLuint sampledFrame = 0;
    /// Made when it is first needed.
    GLuint depth = 0;

    Storage(int width, int height, const TargetOptions& options, bool isFixed);
    Storage(const Storage&) = delete;
    Storage& operator=(const Storage&) = delete;
    ~Storage();

    /// Empty memory of another size, under the same names.
    void Resize(int newWidth, int newHeight);
    void ResizeBuffer(GLuint buffer, GLenum kind) const;
    GLenum DepthKind() const;
    void Add() override;
    // Offers itself as the maker of a depth buffer while one is wanted and not yet made; otherwise
    // null is passed.
    void Use() {
        bool lacksDepth = options.depth && !depth;
        gpu::UseFrame(DrawnFrame(), texture, lacksDepth ? this : nullptr);
    }
    GLuint DrawnFrame() const { return sampledFrame ? sampledFrame : frame; }
    // The pool's measure. 100 by 100 pixels of Rgba32 with a depth buffer and 4 samples count
    // 10000 * (8 * 4 + 4) = 360000 bytes, the last 4 for the averaged texture; with one sample it
    // is 80000.
    size_t Bytes() const {
        auto pixels = size_t(width) * size_t(height);
        auto perSample = size_t(BytesPerPixel(options.format) + (depth ? 4 : 0));
        return pixels * (perSample * size_t(options.samples) + (options.samples > 1 ? 4 : 0));
    }
};

void RenderTarget::Storage::Resize(int newWidth, int newHeight) {
    // The sizes are set first because ResizeBuffer() reads them.
    width = newWidth;
    height = newHeight;
    int bytes = BytesPerPixel(options.format);
    GLenum color = bytes == 4 ? GL_RGBA8 : bytes == 3 ? GL_RGB8 : GL_R8;
    GLenum given = bytes == 4 ? GL_RGBA : bytes == 3 ? GL_RGB : GL_RED;
    gpu::BindForChange(texture);
    // Else drivers keep room for smaller copies.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    // glTexStorage2D settles a texture's size for good, so a fixed storage comes here just once,
    // from the constructor.
    if (isFixed) {
        glTexStorage2D(GL_TEXTURE_2D, 1, color, width, height);
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GLint(color), width, height, 0, given, GL_UNSIGNED_BYTE,
                     nullptr);
    }
    if (samples) ResizeBuffer(samples, color);
    if (depth) ResizeBuffer(depth, DepthKind());
}

// Checked() lets 0, 16, 24 and 32 through, and for 0 no buffer is made, so the last case is 32.
GLenum RenderTarget::Storage::DepthKind() const {
    // Below 24 bits there is no stencil to go with it.
    if (options.depth == 16) return GL_DEPTH_COMPONENT16;
    return options.depth == 24 ? GL_DEPTH24_STENCIL8 : GL_DEPTH32F_STENCIL8;
}

void RenderTarget::Storage::ResizeBuffer(GLuint buffer, GLenum kind) const {
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    // GL wants the same number of samples in all attached buffers of a frame, so colour and depth
    // both come through here. One sample is passed as 0, which means plain storage.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, options.samples > 1 ? options.samples : 0,
                                     kind, width, height);
}

// Attaches the new buffer to whatever frame is bound at that moment, so DrawnFrame() has to be
// bound when this is called.
void RenderTarget::Storage::Add() {
    gpu::HandOver();
    glGenRenderbuffers(1, &depth);
    ResizeBuffer(depth, DepthKind());
    glFramebufferRenderbuffer(
        GL_FRAMEBUFFER, options.depth == 16 ? GL_DEPTH_ATTACHMENT : GL_DEPTH_STENCIL_ATTACHMENT,
        GL_RENDERBUFFER, depth);
}

RenderTarget::Storage::Storage(int width, int height, const TargetOptions& options, bool isFixed)
    : options(options), isFixed(isFixed) {
    gpu::Open();
    gpu::HandOver();
    glGenTextures(1, &texture);
    glGenFramebuffers(1, &frame);
    if (options.samples > 1) {
        glGenRenderbuffers(1, &samples);
        glGenFramebuffers(1, &sampledFrame);
    }
    // `depth` is still 0, so this gives memory to the colour parts alone. It also fills in the
    // width and height fields.
    Resize(width, height);

    gpu::UseFrame(frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    if (samples) {
        gpu::UseFrame(sampledFrame);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, samples);
    }
    gpu::TakesLong();
}

RenderTarget::Storage::~Storage() {
    gpu::DeleteTexture(texture);
    gpu::DeleteFrame(frame);
    gpu::DeleteFrame(sampledFrame);
    // GL passes over the name 0, so buffers that were not made need no test.
    glDeleteRenderbuffers(1, &samples);
    glDeleteRenderbuffers(1, &depth);
}

/// Storages that nobody uses at the moment, the newest last. Never freed, as the context isn't: targets
/// may end while the process does.
struct RenderTarget::Pool {
    std::vector<std::unique_ptr<Storage>> free;
    /// So many bytes are on their way while a camera passes its picture on: two of the screen's.
    size_t most = 0;

    static Pool& Get() {
        static auto* pool = [] {
            auto* made = new Pool();
            // The callback goes through Get(), so it must not run until this initialiser has
            // returned.
            gpu::BeforeGivingBack([] { Get().free.clear(); });
            return made;
        }();
        return *pool;
    }
    // Size and options have to match exactly. A fixed storage goes only to a caller that allows
    // it, but such a caller may also get a changeable one. If nothing fits, a new one is made,
    // fixed if `mayBeFixed` says so.
    std::unique_ptr<Storage> Take(int width, int height, const TargetOptions& options,
                                  bool mayBeFixed) {
        auto fits = [&](const auto& storage) {
            return storage->width == width && storage->height == height &&
                   storage->options == options && (mayBeFixed || !storage->isFixed);
        };
        auto found = std::ranges::find_if(free, fits);
        if (found == free.end())
            return std::make_unique<Storage>(width, height, options, mayBeFixed);
        auto storage = std::move(*found);
        free.erase(found);
        return storage;
    }
    // Makes room by dropping the oldest. With `most` at 100, storages of 40, 30 and 20 and a new
    // one of 50, the sum is 140; dropping the 40 brings it to 100, which is enough. The loop can't
    // run past the end, as the new one alone fits.
    void Give(std::unique_ptr<Storage> storage) {
        size_t bytes = storage->Bytes();
        // `most` is 0 until Screen() has been called, so before that nothing is kept.
        if (bytes > most) return;
        for (const auto& each : free) bytes += each->Bytes();
        auto first = free.begin();
        for (; bytes > most; ++first) bytes -= (*first)->Bytes();
        // Erased before push_back, which may move the vector's memory and make `first` invalid.
        free.erase(free.begin(), first);
        free.push_back(std::move(storage));
    }
};

namespace {

int CheckedSide(int side) {
    constexpr int largest = 8192;
    if (side < 1 || side > largest)
        throw std::invalid_argument("a render target can't have that size");
    return side;
}

// Hands back the reference it was given, so that it can stand among a constructor's initialisers.
const TargetOptions& Checked(const TargetOptions& options) {
    bool depthFits =
        options.depth == 0 || options.depth == 16 || options.depth == 24 || options.depth == 32;
    bool samplesFit = options.samples == 1 || options.samples == 4;
    if (!depthFits || !samplesFit || !BytesPerPixel(options.format)) {
        throw std::invalid_argument("that kind of render target is not supported");
    }
    return options;
}

/// Asked once a frame whether it is there.
void GiveOnceReady(std::shared_ptr<DrawnPicture> picture, Promise<Image> promise) {
    // The task holds the picture, so its copy and fence last until it has been read.
    Post([picture, promise] {
        if (!picture->Ready()) return GiveOnceReady(picture, promise);
        Image image;
        picture->Read(image);
        promise.Give(std::move(image));
    });
}

/// Undoes the multiplication by alpha.
void Straighten(std::span<uint8_t> pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        unsigned alpha = pixels[i + 3];
        // Alpha 0 would divide by zero, and 255 changes nothing.
        if (alpha == 0 || alpha == 255) continue;
        for (size_t channel = i; channel < i + 3; ++channel) {
            // Half of alpha is added to round to the nearest: 64 at alpha 128 becomes (16320 + 64)
            // / 128 = 128. A colour above its alpha would overflow the byte: 200 at alpha 128
            // gives 398, cut to 255.
            pixels[channel] = uint8_t(std::min(255U, (pixels[channel] * 255U + alpha / 2) / alpha));
        }
    }
}

}  // namespace

RenderTarget::RenderTarget(int width, int height, const TargetOptions& options)
    : RenderTarget(width, height, options, Content::Empty) {}

// Sides and options are checked while the base is built, so a bad one throws before any storage is
// taken.
RenderTarget::RenderTarget(int width, int height, const TargetOptions& options, Content content)
    : Texture(Bare(), CheckedSide(width), CheckedSide(height), Checked(options).format),
      options_(options),
      storage_(Pool::Get().Take(width, height, options, content == Content::Old)) {
    // A storage from the pool may still hold an old picture. Depth is cleared only where a buffer
    // exists already.
    if (content == Content::Empty) {
        Draw::Into into(*this);
        Draw::Clear(Color(), storage_->depth != 0);
    }
}

RenderTarget::~RenderTarget() { Pool::Get().Give(std::move(storage_)); }

// Nothing is cleared here, so the borrower has to paint every pixel that it means to use.
Shared<RenderTarget> RenderTarget::Borrow(int width, int height, const TargetOptions& options) {
    Shared<RenderTarget> target(new RenderTarget(width, height, options, Content::Old));
    target->name = "TempTarget";
    return target;
}

RenderTarget& RenderTarget::Screen() {
    static Global<Shared<RenderTarget>> screen;
    if (!*screen) {
        *screen = Make<RenderTarget>(Screen::Width(), Screen::Height());
        (*screen)->name = "Screen";
    }
    // Four bytes of colour and four of depth, as Bytes() counts them. Set again at each call, so
    // the limit follows a resized screen: 1000 by 500 pixels allow 8000000 bytes.
    constexpr size_t bytesPerPixel = 8;
    Pool::Get().most = 2 * bytesPerPixel * size_t((*screen)->Width()) * size_t((*screen)->Height());
    return **screen;
}

void RenderTarget::Resize(int width, int height, int samples) {
    if (width == Width() && height == Height() && samples == options_.samples) return;
    TargetOptions options = options_;
    options.samples = samples;
    // All checks come before the first change, so a refused size leaves the target as it was.
    CheckedSide(width);
    CheckedSide(height);
    Checked(options);
    if (options == options_ && !storage_->isFixed) {
        // The shell goes on finding it by its name.
        storage_->Resize(width, height);
    } else {
        // Its memory may serve the new one.
        storage_ = nullptr;
        // Not a fixed one, so that the next change of size can be made in place.
        storage_ = Pool::Get().Take(width, height, options, false);
    }
    options_ = options;
    image_.width = width;
    image_.height = height;
    Draw::Into into(*this);
    Draw::Clear(Color(), storage_->depth != 0);
}

uint32_t RenderTarget::Prepare() {
    // The flag is taken down as it is read, so the samples are averaged once after drawing,
    // however often the texture is asked for.
    if (std::exchange(unresolved_, false)) {
        gpu::CopyFrame(storage_->sampledFrame, storage_->frame, Width(), Height());
    }
    return storage_->texture;
}

// Rounds the edges, not the size, so that neighbouring parts meet. Of 101 pixels, the left half
// gets 0 to 51 and the right half 51 to 101; two rounded widths of 51 would overlap.
void RenderTarget::Use(const Rect& part) {
    auto left = int(std::lround(part.x * float(Width())));
    auto bottom = int(std::lround(part.y * float(Height())));
    auto right = int(std::lround((part.x + part.width) * float(Width())));
    auto top = int(std::lround((part.y + part.height) * float(Height())));
    storage_->Use();
    gpu::UseWindow(left, bottom, std::max(right - left, 0), std::max(top - bottom, 0));
}

// First step of the alpha tracking: a clear ground is noted here, and colours count as multiplied
// only once WasDrawnByCamera() follows. On a ground with some alpha they stay straight.
void RenderTarget::WasCleared(const Color& color) {
    transparent_ = color.a == 0;
    premultiplied_ = false;
}

// A copy has the source's kind of alpha; `transparent_` follows, so that a camera drawing on top
// doesn't change the answer.
void RenderTarget::WasCopiedFrom(const Texture& source) {
    premultiplied_ = source.Premultiplied();
    transparent_ = premultiplied_;
}

void RenderTarget::WasDrawnByCamera() { premultiplied_ = transparent_; }

void RenderTarget::Read(Image& into) {
    into.width = Width();
    into.height = Height();
    into.format = PixelFormat::Rgba32;
    into.pixels.resize(size_t(Width()) * Height() * 4);
    // The pixels are read from `frame`, which lacks the newest samples until this has run.
    Prepare();
    gpu::ReadFrame(storage_->frame, 0, 0, Width(), Height(), into.pixels.data());
    if (premultiplied_) Straighten(into.pixels);
}

Image RenderTarget::Read() {
    Image image;
    Read(image);
    return image;
}

// Copies the picture to a borrowed target without depth, so the original may be drawn into again
// while this one waits to be read.
DrawnPicture::DrawnPicture(RenderTarget& picture)
    : copy_(RenderTarget::Borrow(picture.Width(), picture.Height(), {0, 1, picture.Format()})) {
    Draw::Blit(picture, *copy_);
    drawn_ = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // Ready() asks without flushing, so without this the fence might not reach the GPU and would
    // stay unsignalled.
    glFlush();
}

DrawnPicture::~DrawnPicture() { glDeleteSync(static_cast<GLsync>(drawn_)); }

bool DrawnPicture::Ready() const {
    // A timeout of 0 asks without waiting. A failed wait counts as ready too, which ends the
    // asking in GiveOnceReady().
    return glClientWaitSync(static_cast<GLsync>(drawn_), 0, 0) != GL_TIMEOUT_EXPIRED;
}

Answer<Image> ReadLater(RenderTarget& picture) {
    Promise<Image> promise;
    GiveOnceReady(std::make_shared<DrawnPicture>(picture), promise);
    return promise.Answer();
}

void RenderTarget::ReadInto(Texture& texture) {
    ReadInto(texture, {0, 0, float(Width()), float(Height())});
}

void RenderTarget::ReadInto(Texture& texture, const Rect& part, int x, int y) {
    int left = int(std::floor(part.x));
    int bottom = int(std::floor(part.y));
    // What lies left of or below either picture is skipped in both. A part from x = -3, 10 wide,
    // put at 0 gives skipX = 3 and width 10 - 3 = 7: pixels 0 to 6 land in columns 3 to 9.
    int skipX = std::max({0, -left, -x});
    int skipY = std::max({0, -bottom, -y});
    int width = std::min({int(part.width), Width() - left, texture.Width() - x}) - skipX;
    int height = std::min({int(part.height), Height() - bottom, texture.Height() - y}) - skipY;
    // A texture that keeps no pixels in memory is left alone, without an upload.
    if (width < 1 || height < 1 || texture.Pixels().empty()) return;

    Prepare();
    std::vector<uint8_t> read(size_t(width) * height * 4);
    gpu::ReadFrame(storage_->frame, left + skipX, bottom + skipY, width, height, read.data());
    if (premultiplied_) Straighten(read);

    // Four bytes are read for each pixel; a format with fewer takes the first of them, so a single
    // byte is the red.
    int bytes = BytesPerPixel(texture.Format());
    for (int row = 0; row < height; ++row) {
        const uint8_t* from = read.data() + size_t(row) * width * 4;
        size_t place = size_t(y + skipY + row) * texture.Width() + x + skipX;
        uint8_t* to = texture.Pixels().data() + place * bytes;
        for (int column = 0; column < width; ++column, from += 4, to += bytes)
            std::copy_n(from, bytes, to);
    }
    texture.Upload();
}

}  // namespace engine
