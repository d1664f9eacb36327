#include "ui/hud/HudBar.h"

#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/NodeTable.h"
#include "core/ScreenHost.h"
#include "engine/Preferences.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "player/PlayerMgr.h"
#include "ui/ButtonEffect.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Press.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"

#include <array>

namespace kelmor
{
namespace
{
const Setting<bool> kTv{"TVEnable", true};
const Setting<std::string> kLocalOverride{"LocalOverride", ""}, kDailyBuffIcon{"DailyBuffIcon", "icon_daily_buff"};
constexpr const char* kTvScreen = "ScreenTV";
constexpr const char* kTvNews = "EnableTVNotification"; // a preference

constexpr Lock kOpen, kEvents{.nodeSetting = "ShowEventButton"},
    kDailyLogin{.on = "DailyRewardEnable", .nodeSetting = "DailyLoginRewardUnlock"}, kDailyBuff{.on = "DailyBuffEnable"},
    kDailyBuffStart{.nodeSetting = "DailyBuffUnlock"}, kTvUnlock{.nodeIfSet = "TVUnlock"},
    kQuorvane{.unlessOff = "LoginQuorvaneEnabled"};

struct Row
{
    HudButton button;
    const char* screen; // where it is shown; nothing: everywhere
    const char* icon;
    const char* caption;
    ContextNodeType node = ContextNodeType::None; // the place that it leads to by itself
    const char* bi = "";                          // under what that is counted
    const char* name = "";                        // for the tutorial's gate
    const Lock& lock = kOpen;
};
using enum HudButton;
constexpr std::array kRows = std::to_array<Row>({
    {Settings, "Manor", "icon_player_01", "HUD/MY_PAGE", ContextNodeType::PlayerCenter, "btn_player_setting"},
    {Options, "Manor, Campaign", "icon_setting", "HUD/SETTINGS"},
    {Package, "Manor", "icon_shop", "HUD/PACKAGES"},
    {Event, "Manor", "icon_flag", "HUD/EVENTS", ContextNodeType::SyntheticalEvent, "screen_manor_contextmenu", "EventBox",
     kEvents},
    {DailyLogin, "Manor", "icon_reward", "HUD/DAILY_LOGIN", ContextNodeType::None, "", "", kDailyLogin},
    {DailyBuff, "Manor, Campaign", "", "HUD/DAILY_BUFF", ContextNodeType::None, "", "", kDailyBuff},
    {Tv, "Manor", "icon_pvp", "HUD/TV", ContextNodeType::None, "", "", kTvUnlock},
    {PowerRank, "Manor", "icon_rank", "HUD/POWER_RANK", ContextNodeType::PowerRank, "screen_powerrank_btn"},
    {Questionnaire, "Manor", "icon_check", "HUD/QUESTIONNAIRE"},
    {Quorvane, "Manor", "icon_friend", "HUD/ACCOUNT", ContextNodeType::None, "", "", kQuorvane},
    {Promotion, "", "icon_shop", "HUD/PROMOTION"},
    {Quest, "", "icon_quest", "HUD/QUESTS", ContextNodeType::Quest, "screen_manor_contextmenu", "QuestBox"},
    {Mail, "", "icon_mail", "HUD/MAIL", ContextNodeType::Mail, "screen_manor_contextmenu", "MailBox"},
    {Help, "", "icon_help", "HUD/HELP"},
    {Forum, "", "icon_people", "HUD/FORUM"},
});
const Row& RowOf(HudButton button) { return kRows[static_cast<std::size_t>(button)]; }
bool IsInMenu(HudButton button) { return button <= Options || button >= Promotion; }

bool HasPlace(ContextNodeType node)
{
    const NodeRow* row = node == ContextNodeType::None ? nullptr : FindNode(node);
    return row && (HandoverOf(*row).open || ScreenHost::Current().HasScreen(ScreenOf(*row)));
}

bool IsPromotionOpen() { return GameUI::IsDialogOpened("PromotionHero") || GameUI::IsDialogOpened("PromotionNew"); }
float SecondsLeft(const HudEntry& entry) { return entry.secondsLeft ? entry.secondsLeft() : 0; }

bool ShowEventBtn()
{
    const auto& forPlayer = PlayerMgr::Instance().syntheticEvents;
    return HudButtons::s_events && std::ranges::any_of(HudButtons::s_events(), [&](const HudEvent& event) {
               return event.isOn && forPlayer.contains(event.id);
           });
}

bool IsShown(const Row& row, const std::string& screen)
{
    const HudEntry& entry = HudButtons::Of(row.button);
    const bool isHere =
        !*row.screen || (!screen.empty() && std::string_view(row.screen).find(screen) != std::string_view::npos);
    if (!isHere || !row.lock.IsOpen() || SecondsLeft(entry) < 0) return false;
    const bool isMasked = TutorialOverlay::IsOpMasked();
    if (isMasked && (row.button == Options || row.button == Settings)) return false;
    if (row.button == Event && !ShowEventBtn()) return false;
    // A buff from the shop can run before the player can start one.
    if (row.button == DailyBuff && SecondsLeft(entry) == 0 && !kDailyBuffStart.IsOpen()) return false;
    if (row.button == Quorvane && (!isMasked || !kLocalOverride->empty())) return false;
    return (entry.press || HasPlace(row.node)) && (!entry.isShown || entry.isShown());
}

void WatchTv()
{
    if (!kTv) return Toast(Text::Ready("Coming soon..."), MessageType::Warning);
    if (Preferences::GetInt(kTvNews, 1) > 0) {
        Preferences::SetInt(kTvNews, 0);
        Preferences::Save();
        Notices::Touch("Tv");
    }
    GameUI::SwitchScreen(kTvScreen, false);
}

} // namespace

void HudButtons::Begin(Notices& notices)
{
    notices.Add("Tv", [] { return Preferences::GetInt(kTvNews, 1) > 0; });
    Of(Tv) = {.press = &WatchTv, .isShown = [] { return Screens::Has(kTvScreen); }, .notice = "Tv"};
    Of(Options) = {.press = [] { GameUI::OpenDialog("Options", PlayerMgr::Instance()); },
                   .isShown = [] { return Dialogs::Has("Options") && !IsPromotionOpen(); }};
}

HudEntry& HudButtons::Of(HudButton button)
{
    static std::array<HudEntry, kRows.size()> entries;
    return entries.at(static_cast<std::size_t>(button));
}

// ---- button

static const TextLook kBelow{.size = theme::kSmallSize,
                             .bold = true,
                             .effect = TextEffect::Outline,
                             .effectColor = theme::kNight,
                             .align = Align::Center};

void UIHudButton::Describe(Type<Self>& type) { type.Fields<&Self::icon, &Self::caption>(); }

void UIHudButton::Begin(HudButton button)
{
    const Row& row = RowOf(button);
    m_button = button;
    icon = button == DailyBuff ? *kDailyBuffIcon : row.icon;
    caption = row.caption;
    if (*row.name) SetName(row.name);
    const HudEntry& entry = HudButtons::Of(button);
    if (!entry.notice.empty()) ShowsNotice::On(*this, entry.notice);
    OnPressed(*this, &Self::Press);
    if (entry.explain)
        GetObject().GetOrAdd<UITipTrigger>().Set(
            [explain = entry.explain] { return Tip(UIResTipsInfo{Text::Ready(explain())}, Vec2(0, -260)); }, kLongPress);
}

void UIHudButton::Begin(const std::string& entrance)
{
    const Entrance& what = Entrances::Of(entrance);
    m_entrance = entrance;
    caption = what.caption;
    SetName(entrance);
    if (*what.notice) ShowsNotice::On(*this, what.notice);
    OnPressed(*this, &Self::Press);
    MakeTime();
}

bool UIHudButton::CanBeUsedOn(const std::string& screen) const { return IsShown(RowOf(m_button), screen); }

void UIHudButton::MakeTime()
{
    m_timeLeft = Object::Make("time", &GetObject()).Add<UITimeLeft>();
    m_timeLeft->SetSize({104, 30});
    m_timeLeft->GetObject().SetLocalPosition({0, -70, 0});
    m_timeLeft->SetLook(kBelow);
}

void UIHudButton::SetIcon(std::string name)
{
    if (name == icon) return;
    icon = std::move(name);
    Changed();
}

void UIHudButton::ShowEntrance()
{
    const Entrance& what = Entrances::Of(m_entrance);
    SetIcon(what.icon());
    const Deadline end = what.until ? what.until() : Deadline();
    m_timeLeft->Show(end.HasPassed() ? Deadline() : end, {}, &Self::Ended);
}

void UIHudButton::Ended()
{
    Entrances::End(m_entrance);
    if (UIHudBar* bar = GetObject().GetAbove<UIHudBar>()) bar->Renewed();
}

void UIHudButton::Press() { AfterButtonEffect(*this, &Self::Open); }

void UIHudButton::Open()
{
    if (!m_entrance.empty()) {
        const Entrance& what = Entrances::Of(m_entrance);
        return what.IsOn() ? what.open(m_entrance) : void();
    }
    const Row& row = RowOf(m_button);
    if (const auto press = HudButtons::Of(m_button).press) return press();
    if (m_button == Quest) Lessons::Add(TutorialEventCondition::In_Quest);
    SwitchIn(row.node, {key::BI = std::string(row.bi)});
}

void UIHudButton::SetRunning(float seconds)
{
    const bool isRunning = seconds > 0;
    SetClickable(!isRunning);
    if (isRunning && !m_timeLeft) MakeTime();
    if (m_timeLeft) m_timeLeft->Show(Deadline::After(seconds));
    if (std::exchange(m_isRunning, isRunning) != isRunning) Changed();
}

void UIHudButton::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect tile{area.x + (area.width - 76) / 2, area.y, 76, 76};
    const auto* bar = GetObject().GetAbove<UIHudBar>();
    if (bar && bar->isMenu) // it opens over the names of the city's buildings
        canvas.Fill(Shape::Box({area.x - 10, area.y - 6, area.width + 20, area.height + 12}), theme::kNight);
    if (m_isRunning)
        canvas.Shadow(Shape::Oval(tile), theme::kGold, 8);
    else
        canvas.Shadow(Shape::Oval(tile.Moved({0, 3})), kBlack.WithAlpha(0.45f), 5);
    canvas.Fill(Shape::Oval(tile), Paint::Down({theme::kPanelTop, theme::kInset}));
    static const Entrance s_none;
    const Entrance& entrance = m_entrance.empty() ? s_none : Entrances::Of(m_entrance);
    const std::string picture = entrance.frameIcon ? entrance.frameIcon() : std::string();
    const TexturePtr border = Atlas::Default()->Has(picture) ? Atlas::Default()->Find(picture) : nullptr;
    if (border && border->GetPicture())
        canvas.Draw(border->GetPicture()->Tinted(entrance.frame ? entrance.frame() : kWhite), tile.Grown(8));
    else
        canvas.Outline(Shape::Oval(tile.Grown(-1.5f)),
                       entrance.frame ? Paint(entrance.frame()) : Paint::Down({theme::kGold, theme::kGoldDeep}), 3);
    if (const TexturePtr texture = icon.empty() ? nullptr : Atlas::Default()->Find(icon)) {
        if (icon.starts_with("icon_")) {
            texture->Paint(canvas, tile.Grown(-14));
        } else { // a portrait fills the disc
            const Rect face = tile.Grown(-3);
            const auto kept = canvas.Keep();
            canvas.Clip(Shape::Oval(face));
            texture->Paint(canvas, face);
        }
    } else {
        const TextBlock sign(GetText(), {.size = 36, .color = theme::kGold}, {});
        sign.Draw(canvas, tile.Center() - sign.Size() / 2.0f);
    }
    if (caption.empty()) return;
    const TextBlock words(UIUtility::GetLocal(caption), kBelow, {{area.width + 8, 34}, Overflow::Shrink, 1});
    words.Draw(canvas, {area.x - 4, area.Bottom() - 34});
}

// ---- bar

void UIHudBar::Describe(Type<Self>& type) { type.Fields<&Self::isMenu, &Self::isTimed>(); }

void UIHudBar::Refresh(const std::string& screen)
{
    m_isEmpty = true;
    for (const Row& row : kRows) {
        if (isTimed || IsInMenu(row.button) != isMenu) continue;
        const bool isShown = IsShown(row, screen);
        m_isEmpty &= !isShown;
        Ref<UIHudButton>& button = m_buttons[row.button];
        if (isShown && !button) {
            button = Object::Make(EnumName(row.button), &GetObject()).Add<UIHudButton>();
            button->Begin(row.button);
            LayoutLater();
        }
        if (button && button->GetObject().IsActiveSelf() != isShown) {
            button->GetObject().SetActive(isShown);
            LayoutLater();
        }
        if (!isShown) continue;
        if (row.button == Settings) button->SetIcon(Me().Portrait());
        button->SetRunning(SecondsLeft(HudButtons::Of(row.button)));
    }
    if (!isMenu) ShowEntrances(screen);
}

// The table's order, whenever the buttons were unlocked. Temporary events come last.
static bool ComesBefore(const Object& a, const Object& b)
{
    const auto place = [](const Object& button) {
        return std::ranges::find(kRows, button.Name(), [](const Row& row) { return EnumName(row.button); });
    };
    return place(a) < place(b);
}

// Leaves room between captions, unless there are so many buttons that they would cover the player's card.
void UIHudBar::Layout()
{
    order = Order::Custom;
    before = &ComesBefore;
    constexpr float kCard = 470, kEdge = 70, kClosest = 104, kUsual = 124;
    const UIRoot* root = UIRoot::Above(GetObject());
    const auto count = std::ranges::count_if(GetObject().Children(), [](const auto& child) { return child->IsActiveSelf(); });
    if (root && count > 1 && !isTimed) {
        const float room = (root->ActiveWidth() - kCard - kEdge) / static_cast<float>(count - 1);
        cell.x = -std::clamp(room, kClosest, kUsual);
    }
    UIGrid::Layout();
}

void UIHudBar::ShowEntrances(const std::string& screen)
{
    Entrances::Watch();
    for (const auto& [name, entrance] : Entrances::All()) {
        if (!entrance.icon) continue;
        const bool runsOut = entrance.until && (entrance.staysWithoutEnd || entrance.until());
        const bool isShown = screen == "Manor" && runsOut == isTimed && entrance.IsOn();
        m_isEmpty &= !isShown;
        const auto [place, isNew] = m_entrances.try_emplace(name);
        if (isNew && entrance.onUpdate) On(entrance.onUpdate(), &Self::Renewed);
        Ref<UIHudButton>& button = place->second;
        if (isShown && !button) {
            button = Object::Make(name, &GetObject()).Add<UIHudButton>();
            button->Begin(name);
            LayoutLater();
        }
        if (isShown) button->ShowEntrance();
        if (button && button->GetObject().IsActiveSelf() != isShown) {
            button->GetObject().SetActive(isShown);
            LayoutLater();
        }
    }
}
void UIHudBar::Renewed() { ShowEntrances(GameUI::CurrentScreen()); }

UIHudButton* UIHudBar::Button(HudButton button) const
{
    const auto found = m_buttons.find(button);
    UIHudButton* made = found == m_buttons.end() ? nullptr : found->second.Get();
    return made && made->GetObject().IsActiveSelf() ? made : nullptr;
}

} // namespace kelmor
