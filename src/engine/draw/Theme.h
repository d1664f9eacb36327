#pragma once

#include "engine/Color.h"
#include "engine/Rect.h"

// How the game looks by default: night-blue panels, warm gold for what matters, cream letters. Whoever draws something of
// its own takes colours and sizes from here, so that all of it changes together. Sizes are UI units: a screen has 1080.
namespace kelmor
{
class Canvas;
class Picture;
} // namespace kelmor

namespace kelmor::theme
{

inline constexpr const char* kTextFont = "Noto Sans, DejaVu Sans, sans-serif";
inline constexpr const char* kTitleFont = "Noto Serif, DejaVu Serif, serif";
inline constexpr const char* kDisplayFont = "Noto Serif Display, Noto Serif, DejaVu Serif, serif"; // its hairlines need size

// Nobody reads less than the small size on a phone.
inline constexpr float kSmallSize = 25, kTextSize = 28, kButtonSize = 30, kTitleSize = 46;

inline constexpr Color kText = Color::Hex(0xF4ECDD), kMuted = Color::Hex(0xA7B2C8), kDark = Color::Hex(0x2A1B08);
inline constexpr Color kGold = Color::Hex(0xF4C869), kGoldDeep = Color::Hex(0xC98A2B);
inline constexpr Color kGood = Color::Hex(0x7CC56B), kBad = Color::Hex(0xF0755F);
inline constexpr Color kNight = Color::Hex(0x0E1422), kNightLight = Color::Hex(0x22304D);
inline constexpr Color kPanelTop = Color::Hex(0x2B3A5C), kPanelBottom = Color::Hex(0x1B2640), kEdge = Color::Hex(0x5A6E9C);
inline constexpr Color kInset = Color::Hex(0x121A2D);
inline constexpr Color kDim = Color::Hex(0x060A14, 0.72f); // over what a dialog leaves behind

inline constexpr float kRadius = 18, kButtonRadius = 14, kEdgeWidth = 2;
inline constexpr float kGap = 16, kMargin = 32;
inline constexpr Vec2 kButton{240, 72};
inline constexpr float kThumb = 72; // nothing smaller is to be tapped

enum class Surface
{
    Backdrop, // fills the screen behind everything
    Dim,      // over what a dialog leaves behind
    Shade,    // darker downwards: texts stand on it before a picture
    TopShade, // darker upwards, and only a little
    Panel,
    Card,   // a row or cell on a panel
    Inset,  // a hollow for lists and typed text
    Paper,  // what somebody wrote, in dark letters
    Thread, // gold, below a title or between two parts of a panel
    Tip,
    Button,
    MainButton, // the one that a screen is about
    QuietButton,
    DangerButton, // for what can't be undone
    Bar,          // the hollow of a slider or progress bar
    Fill
};
void PaintSurface(Canvas& canvas, Surface surface, const Rect& to);
// Over a backdrop: as much of the place as lets everything before it be read.
void PaintPlace(Canvas& canvas, const Picture& place, const Rect& to);

} // namespace kelmor::theme
