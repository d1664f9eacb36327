#include "app/Readable.h"

#include "engine/Screen.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIView.h"

#include <fmt/format.h>

#include <regex>

namespace kelmor
{
namespace
{
// Shares of the picture's height.
constexpr float kSmallestText = 25.0f / 1080, kSmallestTarget = 72.0f / 1080;
constexpr float kRounding = 0.97f;
constexpr float kSeenAtAll = 0.5f; // fainter ones are meant for nobody, such as the build's number

Vec2 ShareOfHeight(const UIView::Shown& shown, Vec2 size)
{
    const float scale = shown.widget->GetObject().Scale().y / shown.root->GetObject().Scale().y;
    return size * scale / shown.root->ActiveHeight();
}

std::string FaultOf(const UIView::Shown& shown, const UILabel& label)
{
    static const std::regex kKey("<[A-Z0-9_]+(/[A-Z0-9_]+)*>");
    if (std::regex_search(label.GetText(), kKey)) return "is missing";
    const float height = ShareOfHeight(shown, Vec2(label.PrintedFontSize())).y;
    if (height < kSmallestText * kRounding) return fmt::format("is {:.0f} of 1080 high", height * 1080);
    const Vec2 printed = label.PrintedSize(), room = label.Size();
    const bool mayGrow = label.GetOverflow() == Overflow::Grow || label.GetOverflow() == Overflow::GrowHeight;
    const float aLittle = label.PrintedFontSize() / 2; // air above and below letters may stick out
    if (!mayGrow && (printed.x > room.x + aLittle || printed.y > room.y + aLittle)) return "doesn't fit";
    return {};
}
} // namespace

std::vector<std::string> HardToRead()
{
    std::vector<std::string> faults;
    for (const UIView::Shown& shown : UIView::All()) {
        if (shown.widget->FinalAlpha() < kSeenAtAll || UIView::VisibleBox(*shown.widget).IsEmpty()) continue;
        if (const auto* label = dynamic_cast<const UILabel*>(shown.widget); label && !label->GetText().empty()) {
            if (label->Look().color.a < kSeenAtAll) continue;
            const std::string fault = FaultOf(shown, *label);
            if (!fault.empty())
                faults.push_back(fmt::format("'{}' ({}) {}", label->GetText(), label->GetObject().Name(), fault));
        } else if (dynamic_cast<const UIButton*>(shown.widget) && shown.widget->IsTouchable()) {
            const Vec2 size = ShareOfHeight(shown, shown.widget->TouchBox().Size());
            if (std::min(size.x, size.y) < kSmallestTarget * kRounding)
                faults.push_back(fmt::format("{} is {:.0f} x {:.0f} of 1080 large", shown.widget->GetObject().Name(),
                                             size.x * 1080, size.y * 1080));
        }
    }
    return faults;
}

} // namespace kelmor
