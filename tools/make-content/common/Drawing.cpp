/*
 * Paints layers of distance shapes into a square image with soft edges, and whitens clear pixels
 * on request.
 */
#include "tools/make-content/common/Drawing.h"

namespace drawing {

engine::Image Draw(int side, std::span<const Layer> layers) {
    engine::Image image(side, side);
    // The middle of a pixel: with a side of 4, pixel 0 lies at -0.75 and pixel 3 at 0.75. Row 0 is
    // therefore the bottom of the picture.
    auto place = [side](int pixel) { return (float(pixel) + 0.5F) * 2 / float(side) - 1; };
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            Vector2 p(place(x), place(y));
            // Multiplied by its alpha until all layers are there.
            engine::Vector4 sum;
            for (const Layer& layer : layers) {
                // The distance in pixels makes the edge one pixel wide: half covered on the
                // outline, full half a pixel inside, nothing half a pixel outside.
                float share = std::clamp(0.5F - layer.shape(p) * float(side) / 2, 0.0F, 1.0F);
                float height = (p.y + 1) / 2;
                auto mix = [height](float bottom, float top) {
                    return bottom + (top - bottom) * height;
                };
                float alpha = mix(layer.bottom.a, layer.top.a) * share;
                engine::Vector4 color(mix(layer.bottom.r, layer.top.r),
                                      mix(layer.bottom.g, layer.top.g),
                                      mix(layer.bottom.b, layer.top.b), 1);
                sum = sum * (1 - alpha) + color * alpha;
            }
            uint8_t* pixel = &image.pixels[size_t(y * side + x) * 4];
            // Divides the alpha out again; where nothing was painted there is nothing to divide
            // by.
            for (int i = 0; i < 3 && sum.w > 0; ++i)
                pixel[i] = uint8_t(sum[i] / sum.w * 255 + 0.5F);
            pixel[3] = uint8_t(sum.w * 255 + 0.5F);
        }
    }
    return image;
}

engine::Image OnWhite(engine::Image image) {
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        if (image.pixels[i + 3] == 0) std::fill_n(&image.pixels[i], 3, uint8_t(255));
    }
    return image;
}

}  // namespace drawing
