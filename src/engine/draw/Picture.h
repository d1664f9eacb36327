#pragma once

#include "engine/Color.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

struct _cairo_surface;

namespace kelmor
{

// Pixels in memory. Shared pictures are constant; make a copy to change one.
class Picture
{
public:
    Picture(int width, int height); // transparent; the size is limited to 1 to 16384
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    // Reads a PNG file. Returns null if it is invalid or more than 8192 pixels wide or high.
    static std::shared_ptr<Picture> Read(std::string_view png);
    static std::shared_ptr<Picture> Load(const std::string& file);
    bool Save(const std::string& file) const;

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Color At(int x, int y) const;

    // 32 bits per pixel: premultiplied with alpha, which is the highest byte; blue is the lowest.
    std::uint32_t* Row(int y) { return reinterpret_cast<std::uint32_t*>(m_pixels + std::ptrdiff_t{y} * m_stride); }
    const std::uint32_t* Row(int y) const { return const_cast<Picture*>(this)->Row(y); }

    // Returns a copy multiplied with a colour. `grey` first removes the colours: 0 not at all, 1 completely.
    std::shared_ptr<Picture> Tinted(const Color& tint, float grey = 0) const;

    _cairo_surface* Surface() const { return m_surface; }

private:
    explicit Picture(_cairo_surface* surface);
    _cairo_surface* m_surface;
    int m_width, m_height;
    unsigned char* m_pixels;
    int m_stride;
};

using PictureRef = std::shared_ptr<const Picture>;

} // namespace kelmor
