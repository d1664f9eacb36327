#include "engine/draw/Picture.h"

#include <algorithm>
#include <cairo.h>
#include <cstring>
#include <fstream>
#include <iterator>

namespace kelmor
{

Picture::Picture(int width, int height)
    : Picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, std::clamp(width, 1, 16384), std::clamp(height, 1, 16384)))
{}

Picture::Picture(_cairo_surface* surface)
    : m_surface(surface), m_width(cairo_image_surface_get_width(surface)), m_height(cairo_image_surface_get_height(surface)),
      m_pixels(cairo_image_surface_get_data(surface)), m_stride(cairo_image_surface_get_stride(surface))
{
    if (!m_pixels) {
        cairo_surface_destroy(surface);
        throw std::bad_alloc();
    }
    cairo_surface_mark_dirty(m_surface); // otherwise cairo ignores pixels written with Row() into an empty picture
}

Picture::~Picture() { cairo_surface_destroy(m_surface); }

std::shared_ptr<Picture> Picture::Read(std::string_view png)
{
    // Checks the size in the first chunk, so that a small file can't request gigabytes.
    constexpr std::size_t kSizeAt = 16;
    if (png.size() < kSizeAt + 8 || png.substr(1, 3) != "PNG") return nullptr;
    for (std::size_t at : {kSizeAt, kSizeAt + 4}) {
        std::uint32_t size = 0;
        for (std::size_t i = 0; i < 4; ++i) size = size << 8 | static_cast<unsigned char>(png[at + i]);
        if (size == 0 || size > 8192) return nullptr;
    }
    const auto read = [](void* rest, unsigned char* to, unsigned int length) {
        auto& bytes = *static_cast<std::string_view*>(rest);
        if (bytes.size() < length) return CAIRO_STATUS_READ_ERROR;
        std::memcpy(to, bytes.data(), length);
        bytes.remove_prefix(length);
        return CAIRO_STATUS_SUCCESS;
    };
    cairo_surface_t* surface = cairo_image_surface_create_from_png_stream(read, &png);
    if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS) {
        cairo_surface_destroy(surface);
        return nullptr;
    }
    // Pictures without alpha have another format, so copy them.
    auto picture = std::make_shared<Picture>(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    cairo_t* context = cairo_create(picture->m_surface);
    cairo_set_operator(context, CAIRO_OPERATOR_SOURCE);
    cairo_set_source_surface(context, surface, 0, 0);
    cairo_paint(context);
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    return picture;
}

std::shared_ptr<Picture> Picture::Load(const std::string& file)
{
    std::ifstream stream(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    return Read(bytes);
}

bool Picture::Save(const std::string& file) const
{
    cairo_surface_flush(m_surface);
    return cairo_surface_write_to_png(m_surface, file.c_str()) == CAIRO_STATUS_SUCCESS;
}

Color Picture::At(int x, int y) const
{
    const std::uint32_t pixel = Row(y)[x];
    const std::uint32_t alpha = pixel >> 24;
    if (alpha == 0) return kClear;
    const auto share = [&](int shift) { return static_cast<float>((pixel >> shift) & 255) / static_cast<float>(alpha); };
    return {share(16), share(8), share(0), static_cast<float>(alpha) / 255};
}

std::shared_ptr<Picture> Picture::Tinted(const Color& tint, float grey) const
{
    auto made = std::make_shared<Picture>(m_width, m_height);
    const auto factor = [](float share) { return static_cast<std::uint32_t>(std::clamp(share, 0.0f, 1.0f) * 256 + 0.5f); };
    const std::uint32_t alpha = factor(tint.a);
    const std::uint32_t red = factor(tint.r * tint.a), green = factor(tint.g * tint.a), blue = factor(tint.b * tint.a);
    const std::uint32_t greyness = factor(grey);
    for (int y = 0; y < m_height; ++y) {
        const std::uint32_t* from = Row(y);
        std::uint32_t* to = made->Row(y);
        for (int x = 0; x < m_width; ++x) {
            const std::uint32_t pixel = from[x];
            if (pixel == 0) continue;
            std::uint32_t r = (pixel >> 16) & 255, g = (pixel >> 8) & 255, b = pixel & 255;
            if (greyness) {
                const std::uint32_t light = (r * 77 + g * 150 + b * 29) >> 8;
                r += (light * greyness >> 8) - (r * greyness >> 8);
                g += (light * greyness >> 8) - (g * greyness >> 8);
                b += (light * greyness >> 8) - (b * greyness >> 8);
            }
            to[x] = ((pixel >> 24) * alpha >> 8) << 24 | (r * red >> 8) << 16 | (g * green >> 8) << 8 | b * blue >> 8;
        }
    }
    cairo_surface_mark_dirty(made->m_surface);
    return made;
}

} // namespace kelmor
