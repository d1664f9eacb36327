#include "engine/ui/UIArrangement.h"

#include "engine/Find.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIDialogCard.h"
#include "engine/ui/UILayouts.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"

#include <cctype>
#include <fmt/core.h>
#include <functional>

namespace kelmor
{
namespace
{
constexpr float kDialogWidth = 980, kLeastDialog = 680, kTipWidth = 560, kTipPicture = 120, kDialogMargin = 44, kRow = 46,
                kCorner = 72, kPicture = 180, kTab = 72, kBlock = 320, kHighestBlock = 600;
// Largest width of a caption: as a fraction of a text column, and in units.
constexpr float kCaptionShare = 0.42f, kCaption = 340;

bool Has(std::string_view name, std::initializer_list<std::string_view> words)
{
    const std::string lower = ToLower(name);
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return lower.find(word) != std::string::npos; });
}

// Whether a name contains one of these words: "buttonNoGray" contains "no", "buttonNotice" doesn't.
bool HasWord(const std::string& name, std::initializer_list<std::string_view> wanted)
{
    const std::vector<std::string> words = Split(ToLower(WordsOf(name)), ' ');
    return std::any_of(words.begin(), words.end(),
                       [&](const std::string& word) { return std::find(wanted.begin(), wanted.end(), word) != wanted.end(); });
}

std::vector<UIArrangement*> s_arrangements;
Text Words(const char* key) { return key; } // needed where `Text` has another meaning
} // namespace

std::string WordsOf(std::string_view partName)
{
    std::string words;
    for (std::size_t i = 0; i < partName.size(); ++i) {
        const char letter = partName[i];
        const auto isUpper = [&](std::size_t place) {
            return place < partName.size() && std::isupper(static_cast<unsigned char>(partName[place])) != 0;
        };
        // "QAUrl" is "QA url", "btnOK" is "btn OK".
        const bool upper = isUpper(i) && (i == 0 || !isUpper(i - 1) || (i + 1 < partName.size() && !isUpper(i + 1)));
        const bool isAcronym = isUpper(i) && (isUpper(i + 1) || (i > 0 && isUpper(i - 1) && !upper));
        if (letter == '_')
            words += ' ';
        else if (upper && !words.empty() && words.back() != ' ')
            (words += ' ') += isAcronym ? letter : static_cast<char>(std::tolower(letter));
        else
            words += upper && !isAcronym ? static_cast<char>(std::tolower(letter)) : letter;
    }
    for (const std::string_view kind :
         {"button ", "btn ", "label ", "text ", "toggle ", "tab ", "slider ", "progress ", "input "})
        if (words.starts_with(kind) && words.size() > kind.size()) words.erase(0, kind.size());
    if (!words.empty()) words[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(words[0])));
    return words;
}

struct UIArrangement::Flow
{
    float left, width, top;                          // the free area below the existing content
    float bottom;                                    // only for screens; 0 if the height can grow
    Vec2 Take(float height, float gap = theme::kGap) // returns the centre of a band with the full width
    {
        const Vec2 middle{left + width / 2, top - height / 2};
        top -= height + gap;
        return middle;
    }
};

struct UIArrangement::Sorted
{
    UILabel* title = nullptr;
    UIWidget* bar = nullptr;
    std::vector<UIWidget*> tabs, pictures, prices;
    std::vector<UIButton*> corners, buttons;
    struct Text
    {
        UIWidget* widget;
        std::string name;
        bool isParagraph;
        bool hasOwnSize = false;
    };
    std::vector<Text> texts;
    std::vector<Component*> opening, blocks; // above and below the texts
};

UIArrangement::Sorted UIArrangement::Sort() const
{
    Sorted sorted;
    for (const PartInfo& part : m_subject->GetType().parts) {
        Component* component = part.get(*m_subject);
        if (!component || !component->GetObject().IsActiveSelf() || component->GetObject().Parent() != &GetObject()) continue;
        const std::string name(part.name);
        if (auto* label = dynamic_cast<UILabel*>(component)) {
            if (!sorted.title && Has(name, {"title", "username"})) // or the name of a player
                sorted.title = label;
            else if (!label->GetText().empty())
                sorted.texts.push_back(
                    {label, name, Has(name, {"content", "message", "msg", "desc", "body", "info", "tip"}) || name == "text"});
        } else if (auto* toggle = dynamic_cast<UIToggle*>(component)) {
            if (toggle->GetText().empty())
                sorted.texts.push_back({toggle, name, false});
            else
                sorted.tabs.push_back(toggle);
        } else if (auto* button = dynamic_cast<UIButton*>(component)) {
            const char* const sign = Has(name, {"close"}) ? "×" : "‹";
            const bool saysSomething = !button->GetText().empty() && button->GetText() != sign;
            if (Has(name, {"close", "back", "exit"}) && !saysSomething && sorted.corners.size() < 2) {
                button->SetText(sign);
                button->GuessRole(ButtonRole::Quiet);
                if (m_form == UIForm::Screen || m_form == UIForm::Dialog) button->GetObject().GetOrAdd<UIBackButton>();
                sorted.corners.push_back(button);
            } else if (button->GetText() == "?" && sorted.corners.size() < 2) {
                button->GuessRole(ButtonRole::Quiet);
                sorted.corners.push_back(button);
            } else {
                sorted.buttons.push_back(button);
            }
        } else if (auto* slider = dynamic_cast<UISlider*>(component))
            sorted.texts.push_back({slider, name, false});
        else if (auto* scroll = dynamic_cast<UIScrollView*>(component))
            sorted.blocks.push_back(scroll);
        else if (auto* widget = dynamic_cast<UIWidget*>(component)) {
            if (m_form == UIForm::Screen && Has(name, {"respanel", "resourcepanel"})) {
                sorted.bar = widget;
                continue;
            }
            const bool isPicture = dynamic_cast<UISprite*>(widget) || dynamic_cast<UITexture*>(widget);
            if (m_form == UIForm::Dialog && part.caption) {
                sorted.texts.push_back({widget, name, false, true});
                continue;
            }
            if ((m_form == UIForm::Dialog || m_form == UIForm::Screen) && !isPicture && widget->Height() <= theme::kButton.y &&
                Has(name, {"cost", "price"})) {
                sorted.prices.push_back(widget);
                continue;
            }
            const bool isScene = // large on purpose
                (m_form == UIForm::Tip || m_form == UIForm::Dialog) && widget->Height() > 2 * kTipPicture;
            if (isScene || (!isPicture && (m_form == UIForm::Screen || m_form == UIForm::Dialog)))
                (sorted.texts.empty() ? sorted.opening : sorted.blocks).push_back(widget);
            else if (!isPicture && widget->Width() > 1.3f * widget->Height())
                sorted.texts.push_back({widget, name, false, true});
            else
                sorted.pictures.push_back(widget);
        } else
            sorted.blocks.push_back(component);
    }
    // A single price is placed beside the button. Several prices are a list.
    if (sorted.prices.size() > 1 || sorted.buttons.empty() || sorted.buttons.size() > 2)
        for (UIWidget* price : std::exchange(sorted.prices, {})) sorted.blocks.push_back(price);
    return sorted;
}

void UIArrangement::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_subject, &Self::m_form, &Self::m_room, &Self::m_seeThrough>();
}

void UIArrangement::Arrange(Component& subject, UIForm form)
{
    m_subject = subject;
    m_form = form;
    LayoutLater();
}

void UIArrangement::SetRoom(Vec2 room)
{
    if (room == m_room) return;
    m_room = room;
    LayoutLater();
}

void UIArrangement::Enabled()
{
    for (Component* component : GetObject().Components())
        if (!m_subject && !component->GetType().parts.empty()) m_subject = component;
    s_arrangements.push_back(this);
    LayoutLater();
}
void UIArrangement::Disabled() { std::erase(s_arrangements, this); }

std::size_t UIArrangement::Look() const
{
    std::size_t look = 0;
    const auto mix = [&](std::size_t value) { look = look * 1099511628211ULL + value + 1; };
    for (const PartInfo& part : m_subject->GetType().parts) {
        const Component* component = part.get(*m_subject);
        if (!component) continue;
        mix(component->GetObject().IsActiveSelf());
        if (const auto* label = dynamic_cast<const UILabel*>(component)) mix(std::hash<std::string>()(label->GetText()));
        if (const auto* scroll = dynamic_cast<const UIScrollView*>(component); scroll && m_form != UIForm::Screen)
            mix(static_cast<std::size_t>(scroll->WantedHeight()));
        if (const auto* nested = component->GetObject().Get<UIArrangement>()) mix(static_cast<std::size_t>(nested->m_size.y));
        mix(component->GetObject().Children().size());
    }
    if (const UIRoot* root = UIRoot::Above(GetObject())) mix(static_cast<std::size_t>(root->ActiveWidth()));
    return look;
}

void UIArrangement::FollowAll()
{
    for (UIArrangement* arrangement : s_arrangements)
        if (arrangement->m_subject && arrangement->Look() != arrangement->m_look) arrangement->LayoutLater();
}

UIWidget& UIArrangement::Own(const char* name, const TypeInfo& type, int depth)
{
    return OwnWidget(GetObject(), name, type, depth);
}

// Short texts get a small dialog with about three lines.
float UIArrangement::WidthOfDialog(const Sorted& parts) const
{
    if (!parts.tabs.empty() || !parts.opening.empty() || !parts.blocks.empty()) return kDialogWidth;
    constexpr float kOneLine = 10'000;
    const auto widthOf = [](const UILabel& label, float size = 0) {
        TextLook look = label.Look();
        look.size = std::max(look.size, size);
        return TextBlock(label.GetText(), look, {{kOneLine, 0}, Overflow::GrowHeight}).Size().x;
    };
    float width = static_cast<float>(parts.buttons.size()) * (theme::kButton.x + theme::kGap);
    for (const UIWidget* price : parts.prices) width += price->Width() + theme::kGap;
    if (parts.title) width = std::max(width, widthOf(*parts.title, theme::kTitleSize) + 2 * (kCorner + theme::kGap));
    const float beside = parts.pictures.empty() ? 0 : kPicture + 2 * theme::kGap;
    for (const Sorted::Text& text : parts.texts) {
        const auto* label = dynamic_cast<const UILabel*>(text.widget);
        if (!label || m_subject->GetType().Part(text.name)->caption) return kDialogWidth;
        const float line = widthOf(*label);
        width = std::max(width, std::min(line, std::max(line / 2.6f, kLeastDialog - 2 * kDialogMargin)) + beside + theme::kGap);
    }
    return std::clamp(width + 2 * kDialogMargin, kLeastDialog, kDialogWidth);
}

// Places the title between the buttons in the corners; on a screen, beside the back button.
void UIArrangement::PlaceHead(const Sorted& parts, Flow& flow, float edge)
{
    if (!parts.title && parts.corners.empty() && !parts.bar) return;
    if (m_form == UIForm::Dialog) {
        const auto put = [this](Object& part, Vec2 place) { Put(part, place); };
        flow.top = -DialogHead{parts.title, parts.corners}.Arrange(GetObject(), 2 * (edge + kDialogMargin), put);
        return;
    }
    const float y = flow.Take(kCorner).y;
    float left = -edge, right = edge;
    bool hasClose = false;
    for (UIButton* corner : parts.corners) {
        const bool isRight = !hasClose && Has(corner->GetObject().Name(), {"close"});
        hasClose |= isRight;
        corner->SetSize(Vec2(kCorner));
        corner->SetDepth(10);
        Put(corner->GetObject(), {isRight ? right - kCorner / 2 : left + kCorner / 2, y});
        (isRight ? right : left) += (isRight ? -1 : 1) * (kCorner + theme::kGap);
    }
    if (parts.bar) {
        Put(parts.bar->GetObject(), {right - parts.bar->Width() / 2, y});
        right -= parts.bar->Width() + theme::kGap;
    }
    if (!parts.title) return;
    TextLook look = parts.title->Look();
    look.size = m_form == UIForm::Screen ? theme::kTitleSize : theme::kButtonSize;
    look.title = true;
    look.color = theme::kGold;
    look.align = m_form == UIForm::Screen ? Align::Start : Align::Center;
    parts.title->SetLook(look);
    if (m_form != UIForm::Screen) right = std::min(right, -left), left = -right;
    parts.title->SetSize({right - left, kCorner});
    Put(parts.title->GetObject(), {(left + right) / 2, y});
}

// The main action gets the gold button. The button to close or cancel is plain, and on the left in dialogs.
void UIArrangement::GuessRoles(std::vector<UIButton*>& buttons) const
{
    UIButton* main = nullptr;
    for (UIButton* button : buttons) {
        const std::string& name = button->GetObject().Name();
        const bool isQuiet = HasWord(name, {"no", "cancel", "later", "refuse", "skip"});
        if (!main && HasWord(name, {"yes", "ok", "okay", "confirm", "buy", "claim", "fight", "start"})) main = button;
        button->GuessRole(isQuiet ? ButtonRole::Quiet : ButtonRole::Usual);
    }
    if (!main && m_form != UIForm::Cell && !buttons.empty() && buttons.front()->Role() == ButtonRole::Usual)
        main = buttons.front();
    if (main) main->GuessRole(ButtonRole::Main);
    if (m_form == UIForm::Dialog || m_form == UIForm::Screen)
        std::ranges::stable_sort(buttons, {}, [](const UIButton* button) {
            return button->Role() == ButtonRole::Quiet ? 0 : button->Role() == ButtonRole::Main ? 2 : 1;
        });
}

void UIArrangement::PlaceButtons(const std::vector<UIButton*>& buttons, Flow& flow)
{
    const float room = theme::kButton.x + theme::kGap;
    auto perRow = static_cast<std::size_t>(std::max(1.0f, std::floor((flow.width + theme::kGap) / room)));
    if (m_form == UIForm::Dialog && buttons.size() > perRow) { // a menu: full rows
        const std::size_t rows = (buttons.size() + perRow - 1) / perRow;
        perRow = (buttons.size() + rows - 1) / rows;
        for (std::size_t i = 0; i < buttons.size(); i += perRow) {
            const std::size_t count = std::min(perRow, buttons.size() - i);
            const Vec2 middle = flow.Take(theme::kButton.y);
            const float step = (flow.width + theme::kGap) / static_cast<float>(count);
            for (std::size_t n = 0; n < count; ++n) {
                buttons[i + n]->SetSize({step - theme::kGap, theme::kButton.y});
                const float place = static_cast<float>(n) - static_cast<float>(count - 1) / 2;
                Put(buttons[i + n]->GetObject(), {middle.x + place * step, middle.y});
            }
        }
        return;
    }
    for (std::size_t i = 0; i < buttons.size(); i += perRow) {
        const std::size_t count = std::min(perRow, buttons.size() - i);
        const Vec2 middle = flow.Take(theme::kButton.y);
        for (std::size_t n = 0; n < count; ++n) {
            buttons[i + n]->SetSize(theme::kButton);
            // The last button is in the lower right corner, where the thumb can reach it.
            const float last = m_form == UIForm::Dialog || m_form == UIForm::Screen
                                   ? middle.x + (flow.width - theme::kButton.x) / 2
                                   : middle.x + static_cast<float>(count - 1) / 2 * room;
            Put(buttons[i + n]->GetObject(), {last - static_cast<float>(count - 1 - n) * room, middle.y});
        }
    }
}

void UIArrangement::PlaceTexts(Sorted& parts, Flow& flow)
{
    // Pictures are placed on the left, below each other if there is room.
    Flow texts = flow;
    if (!parts.pictures.empty()) {
        const bool alone = parts.texts.empty();
        const float side = m_form == UIForm::Cell  ? std::min(kPicture, m_room.y > 0 ? m_room.y - 2 * theme::kGap : 96)
                           : m_form == UIForm::Tip ? kTipPicture
                                                   : kPicture;
        const auto perRow =
            static_cast<std::size_t>(std::max(1.0f, std::floor((alone ? flow.width : flow.width / 3) / (side + theme::kGap))));
        const std::size_t across = std::min(perRow, parts.pictures.size());
        for (std::size_t i = 0; i < parts.pictures.size(); ++i) {
            UIWidget& picture = *parts.pictures[i];
            picture.SetSize(Vec2(side));
            Put(picture.GetObject(), {flow.left + side / 2 + static_cast<float>(i % across) * (side + theme::kGap),
                                      flow.top - side / 2 - static_cast<float>(i / across) * (side + theme::kGap)});
        }
        const float taken = static_cast<float>(across) * (side + theme::kGap) + theme::kGap;
        const std::size_t rows = (parts.pictures.size() + across - 1) / across;
        texts.left += taken;
        texts.width -= taken;
        flow.top -= static_cast<float>(rows) * (side + theme::kGap);
    }

    for (const PartInfo& part : m_subject->GetType().parts) // texts that are empty now
        if (Object* caption = part.caption ? GetObject().Child("caption " + std::string(part.name)) : nullptr)
            if (!Contains(parts.texts, part.name, &Sorted::Text::name)) caption->SetActive(false);

    const std::size_t rows = parts.texts.size();
    const std::size_t columns = m_form == UIForm::Cell || texts.width < 700 ? 1 : rows > 16 ? 3 : rows > 6 ? 2 : 1;
    const std::size_t perColumn = columns ? (rows + columns - 1) / columns : 0;
    const float width = (texts.width + theme::kGap) / static_cast<float>(columns); // with the gap to the next column
    const std::size_t begun = m_placed.size();
    float lowest = texts.top;
    for (std::size_t column = 0, next = 0; column < columns; ++column) {
        float y = texts.top;
        const float left = texts.left + width * static_cast<float>(column);
        for (std::size_t row = 0; row < perColumn && next < rows; ++row, ++next) {
            const Sorted::Text& text = parts.texts[next];
            auto* label = dynamic_cast<UILabel*>(text.widget);
            UIWidget& caption = Own(("caption " + text.name).c_str(), TypeOf<UILabel>(), 1);
            const char* const said = m_subject->GetType().Part(text.name)->caption;
            const bool hasCaption = said != nullptr;
            caption.GetObject().SetActive(hasCaption);
            const float room = width - theme::kGap;
            const float start = hasCaption ? std::min(room * kCaptionShare, kCaption) : 0;
            if (label) {
                if (m_form == UIForm::Cell && rows > 1 && !hasCaption && label->Look().color == theme::kText) {
                    TextLook look = label->Look(); // the first text is the main one
                    look.bold = next == 0;
                    look.color = next == 0 ? theme::kText : theme::kMuted;
                    label->SetLook(look);
                }
                label->SetSize({room - start, kRow - 4});
                if (text.isParagraph) {
                    label->SetOverflow(Overflow::GrowHeight);
                    if (label->Height() > kHighestBlock) { // otherwise there would be no room for the buttons
                        label->SetOverflow(Overflow::Shrink);
                        label->SetSize({room - start, kHighestBlock});
                    }
                    // Texts in dialogs are centred, except for long ones and those beside a picture.
                    if (m_form == UIForm::Dialog) label->SetAlign(parts.pictures.empty() ? Align::Center : Align::Start);
                } else if (m_form == UIForm::Dialog && !hasCaption && parts.pictures.empty() && columns == 1)
                    label->SetAlign(Align::Center);
            } else if (!text.hasOwnSize)
                text.widget->SetSize({dynamic_cast<UIToggle*>(text.widget) ? kRow - 6 : room - start, kRow - 10});
            const float height = std::max(kRow, text.widget->Height());
            Put(text.widget->GetObject(), {left + start + text.widget->Width() / 2, y - height / 2});
            if (hasCaption) {
                auto& words = static_cast<UILabel&>(caption);
                words.SetSize({start - theme::kGap, kRow - 4});
                words.SetColor(theme::kMuted);
                words.SetText(Words(said));
                Put(caption.GetObject(), {left + (start - theme::kGap) / 2, y - height / 2});
            }
            y -= height + (text.isParagraph ? theme::kGap : 0);
        }
        lowest = std::min(lowest, y);
    }
    // A tip that is only one paragraph has the same margin above and below it.
    if (m_form == UIForm::Tip && !parts.title && rows && parts.texts.back().isParagraph) lowest += theme::kGap;
    // Short texts are centred vertically beside a large picture.
    const float spare = rows && !parts.pictures.empty() ? lowest - flow.top - theme::kGap : 0;
    if (spare > 0)
        for (std::size_t i = begun; i < m_placed.size(); ++i) m_placed[i].second.y -= spare / 2;
    flow.top = std::min(flow.top, rows ? lowest - theme::kGap : flow.top);
}

void UIArrangement::PlaceBlocks(const std::vector<Component*>& blocks, Flow& flow, float height)
{
    if (blocks.empty()) return;
    // Lists share the room that other blocks leave.
    float room = height - theme::kGap * static_cast<float>(blocks.size() - 1);
    std::size_t lists = 0;
    for (const Component* block : blocks)
        if (dynamic_cast<const UIScrollView*>(block))
            ++lists;
        else if (!block->GetObject().Get<UIArrangement>())
            room -= WidgetBounds(block->GetObject()).Height();
    const float each = height > 0 ? std::max(room, kBlock / 2) / static_cast<float>(std::max<std::size_t>(lists, 1)) : kBlock;
    for (Component* block : blocks) {
        Object& object = block->GetObject();
        if (auto* nested = object.Get<UIArrangement>()) {
            nested->SetRoom({flow.width, 0});
            nested->Layout();
            const Vec2 middle = flow.Take(nested->Size().y);
            Put(object, middle);
        } else if (auto* scroll = dynamic_cast<UIScrollView*>(block)) {
            scroll->SetRoom({flow.width, scroll->Frame().BaseClip().Height()}); // the height depends on the width
            const float wanted = height > 0 ? 0 : scroll->WantedHeight();
            const float high = wanted > 0 ? std::min(wanted, kHighestBlock) : each;
            const Vec2 middle = flow.Take(high);
            scroll->SetRoom({flow.width, high});
            Put(object, middle - scroll->Frame().ClipOffset());
        } else {
            const Box bounds = WidgetBounds(object);
            if (bounds.IsEmpty()) continue;
            const Vec2 middle = flow.Take(bounds.Height());
            Put(object, middle - bounds.Center());
        }
    }
}

void UIArrangement::Layout()
{
    if (!m_subject) return;
    const UIRoot* root = UIRoot::Above(GetObject());
    const Vec2 window = root ? Vec2(root->ActiveWidth(), root->ActiveHeight()) : Vec2(1920, 1080);
    const bool isScreen = m_form == UIForm::Screen, isTip = m_form == UIForm::Tip, isDialog = m_form == UIForm::Dialog;
    const float margin = isDialog ? kDialogMargin : isScreen ? theme::kMargin : isTip ? 24 : theme::kGap;
    Sorted parts = Sort();
    const float width = isScreen   ? window.x
                        : isDialog ? std::min(WidthOfDialog(parts), window.x - 2 * theme::kMargin)
                        : isTip    ? std::min(kTipWidth, m_room.x)
                                   : m_room.x;
    GuessRoles(parts.buttons);
    Flow flow{-width / 2 + margin, width - 2 * margin, isScreen ? window.y / 2 - margin : -margin, 0};
    const float start = flow.top;

    PlaceHead(parts, flow, width / 2 - margin);
    if (!parts.tabs.empty()) {
        const Vec2 middle = flow.Take(kTab);
        const float each = std::min(260.0f, (flow.width + theme::kGap) / static_cast<float>(parts.tabs.size()));
        for (std::size_t i = 0; i < parts.tabs.size(); ++i) {
            parts.tabs[i]->SetSize({each - theme::kGap, kTab});
            const float x = middle.x + (static_cast<float>(i) - static_cast<float>(parts.tabs.size() - 1) / 2) * each;
            Put(parts.tabs[i]->GetObject(), {x, middle.y});
        }
    }

    // Rows of a list have their buttons at the end.
    const float beside =
        m_form == UIForm::Cell && width > 600 ? static_cast<float>(parts.buttons.size()) * (theme::kButton.x + theme::kGap) : 0;
    flow.width -= beside;
    const Flow matter = flow; // the content of a screen gets its own panel
    constexpr float kInner = 28;
    if (isScreen) flow = {flow.left + kInner, flow.width - 2 * kInner, flow.top - kInner, 0};
    PlaceBlocks(parts.opening, flow, 0);
    PlaceTexts(parts, flow);
    const std::vector<UIButton*> ending = beside > 0 ? std::exchange(parts.buttons, {}) : std::vector<UIButton*>();
    const auto perRow = std::max(1.0f, std::floor((flow.width + theme::kGap) / (theme::kButton.x + theme::kGap)));
    const float buttons = std::ceil(static_cast<float>(parts.buttons.size()) / perRow) * (theme::kButton.y + theme::kGap);
    const float floor = -window.y / 2 + margin + buttons;
    PlaceBlocks(parts.blocks, flow, isScreen ? std::max(flow.top - floor - kInner, 120.0f) : 0);
    if (isScreen) {
        const float high = matter.top - (parts.blocks.empty() ? flow.top + theme::kGap - kInner : floor);
        UIWidget& panel = Own("matter", TypeOf<UISurface>(), -50);
        panel.GetObject().SetActive(!m_seeThrough && flow.top < matter.top - kInner);
        panel.SetSize({matter.width, high});
        Put(panel.GetObject(), {matter.left + matter.width / 2, matter.top - high / 2});
        flow = {matter.left, matter.width, floor - theme::kGap, 0};
    }
    if (isDialog && !parts.buttons.empty()) flow.top -= theme::kGap;
    PlaceButtons(parts.buttons, flow);
    for (UIWidget* price : parts.prices) { // before the last button, which pays the price
        const Vec2 pays = m_placed.back().second;
        const float room = price->Width() + theme::kGap;
        for (std::size_t i = 2; i <= parts.buttons.size(); ++i) m_placed[m_placed.size() - i].second.x -= room;
        Put(price->GetObject(), {pays.x - (theme::kButton.x + theme::kGap + room) / 2, pays.y});
    }

    m_size = {width, isScreen ? window.y : std::max(m_room.y, start + 2 * margin - theme::kGap - flow.top)};
    for (std::size_t i = 0; i < ending.size(); ++i) {
        ending[i]->SetSize(theme::kButton);
        const float x = flow.left + flow.width + theme::kGap + theme::kButton.x / 2 +
                        static_cast<float>(i) * (theme::kButton.x + theme::kGap);
        Put(ending[i]->GetObject(), {x, -m_size.y / 2});
    }
    const Vec2 up{0, isScreen ? 0 : m_size.y / 2}; // everything except screens is centred vertically
    for (const auto& [object, place] : std::exchange(m_placed, {})) object->SetLocalPosition(Vec3(place + up, 0));
    if (isDialog) DimBehind(GetObject());
    if (m_form != UIForm::Panel && !m_seeThrough) {
        UIWidget& background = Own("background", TypeOf<UISurface>(), -100);
        static_cast<UISurface&>(background).surface = isScreen   ? theme::Surface::Backdrop
                                                      : isDialog ? theme::Surface::Panel
                                                      : isTip    ? theme::Surface::Tip
                                                                 : theme::Surface::Card;
        background.SetTouchable(isScreen || isDialog);
        background.SetSize(isScreen ? m_size + Vec2(2 * theme::kMargin) : m_size);
        background.GetObject().SetLocalPosition(Vec3(0));
    }
    m_look = Look();
}

Object& MakeArranged(const TypeInfo& type, Object* parent, UIForm form)
{
    Object& object = Object::MakeInactive(std::string(type.name), parent);
    Component& component = object.Add(type);
    if (form == UIForm::Screen || form == UIForm::Dialog) object.GetOrAdd<UIPanel>();
    for (Component* part : object.GetAllBelow<Component>(true)) {
        if (part->GetType().parts.empty() || part->GetObject().Get<UIArrangement>()) continue;
        part->GetObject().Add<UIArrangement>().Arrange(*part, part == &component ? form : UIForm::Panel);
    }
    return object;
}

Object* MakeUI(const std::string& templateName, const TypeInfo& type, Object& parent, UIForm form)
{
    const TemplatePtr source = FindTemplate(templateName.empty() ? fmt::format("ui/{}", type.name) : templateName);
    if (source && source->File()) return &source->CopyInactive(&parent);
    return templateName.empty() ? &MakeArranged(type, &parent, form) : nullptr;
}

} // namespace kelmor
