#include "engine/draw/Smooth.h"

#include "engine/draw/Picture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace kelmor
{
namespace
{
// Each byte becomes the mean of its neighbours in the same row, then in the same column. The window slides along.

// To divide by the window's length: multiply, then shift by 16 bits.
std::uint32_t ShareOfOne(int reach) { return 65536 / static_cast<std::uint32_t>(2 * reach + 1) + 1; }

// Processes all columns together in memory order.
void SmoothColumns(Picture& picture, int reach)
{
    const std::size_t bytes = static_cast<std::size_t>(picture.Width()) * 4;
    const int height = picture.Height();
    std::vector<std::uint8_t> before(bytes * static_cast<std::size_t>(height));
    const auto row = [&](int y) { return &before[bytes * static_cast<std::size_t>(std::clamp(y, 0, height - 1))]; };
    for (int y = 0; y < height; ++y) std::memcpy(row(y), picture.Row(y), bytes);

    const std::uint32_t share = ShareOfOne(reach);
    std::vector<std::uint32_t> sums(bytes);
    for (int y = -reach; y <= reach; ++y)
        for (std::size_t i = 0; i < bytes; ++i) sums[i] += row(y)[i];
    for (int y = 0; y < height; ++y) {
        const std::uint8_t *in = row(y + reach + 1), *out = row(y - reach);
        auto* mean = reinterpret_cast<std::uint8_t*>(picture.Row(y));
        for (std::size_t i = 0; i < bytes; ++i) {
            mean[i] = static_cast<std::uint8_t>(sums[i] * share >> 16);
            sums[i] += in[i] - out[i];
        }
    }
}

void SmoothRows(Picture& picture, int reach)
{
    const int width = picture.Width();
    const std::uint32_t share = ShareOfOne(reach);
    // The edges go on outside, so that the loop needn't ask where it is.
    std::vector<std::uint32_t> line(static_cast<std::size_t>(width + 2 * reach + 1));
    for (int y = 0; y < picture.Height(); ++y) {
        std::uint32_t* row = picture.Row(y);
        std::fill_n(line.begin(), reach, row[0]);
        std::copy_n(row, width, line.begin() + reach);
        std::fill(line.begin() + reach + width, line.end(), row[width - 1]);
        std::array<std::uint32_t, 4> sums{};
        for (int i = 0; i <= 2 * reach; ++i)
            for (std::size_t byte = 0; byte < 4; ++byte) sums[byte] += line[static_cast<std::size_t>(i)] >> (8 * byte) & 0xFF;
        const std::uint32_t *out = line.data(), *in = out + 2 * reach + 1;
        for (int i = 0; i < width; ++i) {
            std::uint32_t mean = 0;
            for (std::size_t byte = 0; byte < 4; ++byte) {
                mean |= (sums[byte] * share >> 16) << (8 * byte);
                sums[byte] += (in[i] >> (8 * byte) & 0xFF) - (out[i] >> (8 * byte) & 0xFF);
            }
            row[i] = mean;
        }
    }
}
} // namespace

void Smooth(Picture& picture, int reach)
{
    SmoothRows(picture, reach);
    SmoothColumns(picture, reach);
}

} // namespace kelmor
