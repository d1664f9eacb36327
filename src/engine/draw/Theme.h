#pragma once

#include "engine/Color.h"
#include "engine/Rect.h"

// The default look of the interface: colours, fonts and sizes. Use these values for everything you draw yourself, so that all
// screens look alike. Sizes are in UI units; a screen is 1080 units high.
namespace kelmor
{
class Canvas;
class Picture;
} // namespace kelmor

namespace kelmor::theme
{

inline constexpr const char* kTextFont = "Noto Sans, DejaVu Sans, sans-serif";
inline constexpr const char* kTitleFont = "Noto Serif, DejaVu Serif, serif";
// Its thin lines need a large size.
inline constexpr const char* kDisplayFont = "Noto Serif Display, Noto Serif, DejaVu Serif, serif";

// kSmallSize is the smallest size that can be read on a phone.
inline constexpr float kSmallSize = 25, kTextSize = 28, kButtonSize = 30, kTitleSize = 46;

inline constexpr Color kText = Color::Hex(0xF4ECDD), kMuted = Color::Hex(0xA7B2C8), kDark = Color::Hex(0x2A1B08);
inline constexpr Color kGold = Color::Hex(0xF4C869), kGoldDeep = Color::Hex(0xC98A2B);
inline constexpr Color kGood = Color::Hex(0x7CC56B), kBad = Color::Hex(0xF0755F);
inline constexpr Color kBadDeep = Color::Hex(0xC42A14); // beside kGood: some players tell red from green only by its brightness
inline constexpr Color kNight = Color::Hex(0x0E1422), kNightLight = Color::Hex(0x22304D);
inline constexpr Color kPanelTop = Color::Hex(0x2B3A5C), kPanelBottom = Color::Hex(0x1B2640), kEdge = Color::Hex(0x5A6E9C);
inline constexpr Color kInset = Color::Hex(0x121A2D);
inline constexpr Color kDim = Color::Hex(0x060A14, 0.72f); // covers everything behind a dialog

inline constexpr float kRadius = 18, kButtonRadius = 14, kEdgeWidth = 2;
inline constexpr float kGap = 16, kMargin = 32;
inline constexpr Vec2 kButton{240, 72};
inline constexpr float kThumb = 72; // the smallest size for anything that can be tapped

enum class Surface
{
    Backdrop, // fills the screen behind everything else
    Dim,      // covers everything behind a dialog
    Shade,    // gets darker towards the bottom, for texts in front of a picture
    TopShade, // gets slightly darker towards the top
    Panel,
    Card,   // a row or cell on a panel
    Inset,  // the background of lists and text fields
    Paper,  // for texts written by players, in dark letters
    Thread, // a golden line below a title or between parts of a panel
    Tip,
    Button,
    MainButton,   // for the main action of a screen
    ChosenButton, // with the golden edge of a chosen row
    QuietButton,
    DangerButton, // for actions that can't be undone
    Bar,          // the background of a slider or progress bar
    Fill
};
void PaintSurface(Canvas& canvas, Surface surface, const Rect& to);
// Draws the picture of a place over a backdrop, faint enough to keep texts in front readable.
void PaintPlace(Canvas& canvas, const Picture& place, const Rect& to);

} // namespace kelmor::theme
