#include "ui/hud/GameUICommon.h"

#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/UIBackButton.h"
#include "player/PlayerBuffs.h"
#include "player/PlayerMgr.h"
#include "proto/system.pb.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/HeroPromo.h"

#include <algorithm>
#include <array>

namespace kelmor
{
namespace
{
constexpr const char* kTemplate = "Game/GameUICommon";
constexpr const char* kMenuNotice = "Menu";
constexpr std::array kPromotions{"Options", "PromotionHero", "PromotionNew"}; // dialogs beside the city and the map
constexpr std::array kKeepChat{"RemoteUserMenu", "Connecting", "ChatOptions", "CityNotice", "Empty"};

Ref<GameUICommon> s_hud;

bool HasCard(const std::string& screen) { return screen == "Manor" || screen == "Campaign"; }
} // namespace

void GameUICommon::Describe(Type<Self>& type)
{
    type.Fields<&Self::topLeft, &Self::topRight, &Self::left>();
    type.Parts<&Self::panelPlayer, &Self::commonBuffPanel, &Self::commonPromotionPanel, &Self::buttons, &Self::events,
               &Self::menu, &Self::buttonOptions, &Self::topRightTween>();
    type.Part<&Self::resPanel>(ShowsResources({proto::GameFoodCurrency, proto::GameGoldCurrency, proto::GameGemCurrency}));
    type.Button<&Self::buttonTopRightMenu>(&Self::ToggleMenu);
    type.Part<&Self::buttonTopRightMenu>(ShowsNotice(kMenuNotice)); // marked if any of its buttons is
    type.Button<&Self::buttonChat>(&Self::ToggleChat);
}

GameUICommon* GameUICommon::Current() { return s_hud.Get(); }

void GameUICommon::Begin()
{
    UIRoot* root = GameUI::PrimaryUI();
    if (!root || s_hud) return;
    const TemplatePtr source = FindTemplate(kTemplate);
    if (!source || !source->File()) return LogError("There is no HUD: {} is missing", kTemplate);
    source->Copy(&root->GetObject());
    if (!s_hud) return;
    s_hud->SetPlayerInfoProvider(&PlayerSnapshot::Instance());
    s_hud->SetCommonBuff(&PlayerBuffsSnapshot::Instance());
}

void GameUICommon::Created()
{
    s_hud = *this;
    On(GameUI::OnScreenSwitchBegin, &Self::ScreenSwitchBegins);
    On(GameUI::OnScreenSwitchEnd, &Self::ScreenSwitchEnds);
    On(GameUI::OnDialogOpened, &Self::RefreshButtons);
    On(GameUI::OnDialogClosed, &Self::RefreshButtons);
    On(GameUI::OnScreenAsked, &Self::Asked);
    On(GameUI::OnDialogAsked, &Self::Asked);
    On(topRightTween->onFinished, &Self::MenuMoved);
    On(commonPromotionPanel->onCount, &Self::PlaceBoosts);
    topRightTween->SetEnabled(false); // until the menu is opened
    menu->GetObject().SetActive(false);
    buttonOptions->Begin(HudButton::Options);
    panelPlayer->SetTouchable(true);
    On(panelPlayer->onTapped, &Self::OpenMyPage);
    RefreshButtons();
}

// Boosts follow the offers in the same row.
void GameUICommon::PlaceBoosts()
{
    const Vec3 offers = commonPromotionPanel->GetObject().LocalPosition();
    const float taken = UICommonBuffPanel::kStep * static_cast<float>(commonPromotionPanel->Items().size());
    commonBuffPanel->GetObject().SetLocalPosition(offers + Vec3(taken, 0, 0));
}

void GameUICommon::OpenMyPage()
{
    if (HasCard(GameUI::CurrentScreen()) && ClientContext::CanEnter(ContextNodeType::PlayerCenter))
        SwitchIn(ContextNodeType::PlayerCenter, {key::BI = std::string("player_panel")});
}

void GameUICommon::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const Box screen = root->ScreenBox();
    for (const auto& [object, place] : {std::pair{&topLeft, Vec2(screen.left, screen.top)},
                                        {&topRight, Vec2(screen.right, screen.top)},
                                        {&left, Vec2(screen.left, 0)}})
        if (*object) (*object)->SetLocalPosition(Vec3(place, 0));
}

// ---- the player

void GameUICommon::SetPlayerInfoProvider(IPlayerInfoProvider* provider)
{
    if (m_playerInfoProvider) Off(m_playerInfoProvider->onPlayerInfoChanged, &Self::PlayerInfoChanged);
    m_playerInfoProvider = provider;
    if (provider) On(provider->onPlayerInfoChanged, &Self::PlayerInfoChanged);
    UpdatePlayerInfo();
}

// A load changes the player's record dozens of times in one frame.
void GameUICommon::PlayerInfoChanged()
{
    if (!IsPending(&Self::UpdatePlayerInfo)) Later(0, &Self::UpdatePlayerInfo);
}

void GameUICommon::UpdatePlayerInfo()
{
    if (!m_playerInfoProvider) return;
    panelPlayer->SetInfo(m_playerInfoProvider->PlayerInfo());
    RefreshButtons();
}

// ---- buttons

void GameUICommon::RefreshButtons()
{
    const std::string screen = GameUI::CurrentScreen();
    const bool hasCard = HasCard(screen);
    if (topLeft) topLeft->SetActive(hasCard);
    if (topRight) topRight->SetActive(hasCard);
    if (!hasCard) return;
    buttons->GetObject().SetActive(m_areButtonsShown);
    buttons->Refresh(screen);
    events->GetObject().SetActive(m_areButtonsShown);
    events->Refresh(screen);
    menu->Refresh(screen);
    buttonTopRightMenu->GetObject().SetActive(m_areButtonsShown && !menu->IsEmpty());
    buttonOptions->GetObject().SetActive(!m_areButtonsShown && buttonOptions->CanBeUsedOn(screen));
    menu->GetObject().SetActive(m_areButtonsShown && !menu->IsEmpty() && (m_isMenuOpen || m_isMenuMoving));
}

void GameUICommon::SetTopRightMenu(bool shown)
{
    m_areButtonsShown = shown;
    RefreshButtons();
}

void GameUICommon::ToggleMenu()
{
    if (std::exchange(m_isMenuMoving, true)) return;
    menu->GetObject().SetActive(true);
    topRightTween->Play(!m_isMenuOpen);
}

// Closes the menu without its animation, which would stand still while a screen hides the menu.
void GameUICommon::CloseMenu()
{
    if (!m_isMenuOpen && !m_isMenuMoving) return;
    topRightTween->ToStart().SetEnabled(false);
    m_isMenuOpen = true;
    MenuMoved();
}

void GameUICommon::MenuMoved()
{
    m_isMenuMoving = false;
    m_isMenuOpen = !m_isMenuOpen;
    buttonTopRightMenu->SetText(m_isMenuOpen ? "×" : "☰");
    buttonTopRightMenu->GetObject().GetOrAdd<UIBackButton>().SetEnabled(m_isMenuOpen);
    if (Object* mark = buttonTopRightMenu->GetObject().Child("notice")) mark->SetActive(!m_isMenuOpen);
    RefreshButtons();
}

void GameUICommon::HideOptions()
{
    if (UIHudButton* options = menu->Button(HudButton::Options)) options->GetObject().SetActive(false);
    buttonOptions->GetObject().SetActive(false);
}

void GameUICommon::OpMaskEnds(double seconds)
{
    RefreshButtons();
    Later(seconds, &Self::RefreshButtons);
}

Event<>& GameUICommon::OnFirstArrival()
{
    static Event<> s_event;
    return s_event;
}

bool GameUICommon::IsManorDialogShow() { return std::ranges::any_of(kPromotions, &GameUI::IsDialogOpened); }

// ---- screens and dialogs

void GameUICommon::ScreenSwitchBegins(const std::string& from, const std::string&)
{
    if (!HasCard(from)) return;
    for (const char* dialog : kPromotions)
        if (GameUI::IsDialogOpened(dialog)) GameUI::CloseDialog(dialog);
    CloseMenu(); // it would cover the next screen
}

void GameUICommon::ScreenSwitchEnds(const std::string&, const std::string& to)
{
    if (to == "Manor") {
        HeroPromo::Check();
        if (std::exchange(m_isFirstTime, false)) OnFirstArrival()();
    }
    RefreshButtons();
    const auto* screen = GameUI::Objects() ? GameUI::Objects()->GetScreen(to) : nullptr;
    if (!screen) return;
    // Indoors its place belongs to what the screen shows.
    m_hasRoomForChat = screen->entry->chatButton && screen->entry->seeThrough;
    constexpr float kBelowEvents = -300; // which the city shows on the left
    constexpr float kAboveChest = 130;   // with idle rewards, in some chapters
    Object& chat = buttonChat->GetObject();
    chat.SetLocalPosition({chat.LocalPosition().x, to == "Manor" ? kBelowEvents : to == "Campaign" ? kAboveChest : 0, 0});
    if (GameUI::s_manorInit) SetChatToggle(m_hasRoomForChat && !ChatPanelActive());
    SetChatInfoBar(screen->entry->chatPos);
}

void GameUICommon::Asked(const std::string& name)
{
    Tips::Hide();
    if (GameUI::s_manorInit && !Contains(kKeepChat, name) && ChatPanelActive()) SetChatPanel(false);
}

// ---- chat

void GameUICommon::SetChat(IHudChat* chat)
{
    m_chat = chat;
    SetChatToggle(GameUI::CurrentScreen() != "Loading"); // after loading, the next screen sets it
}

void GameUICommon::SetChatPanel(bool shown)
{
    if (!m_chat || (shown && m_forbidToShowChatPanel)) return;
    m_chat->Show(shown);
    SetChatToggle(!shown && m_hasRoomForChat);
    RefreshButtons();
}

void GameUICommon::SetChatToggle(bool shown) { buttonChat->GetObject().SetActive(shown && m_chat && !m_forbidToShowChatPanel); }

void GameUICommon::SetChatInfoBar(ChatPosition position)
{
    if (m_chat) m_chat->SetInfoBar(position);
}

void GameUICommon::ChatToSomeone(const proto::IdNameMapping& somebody)
{
    if (PlayerMgr::Instance().HasBlocked(somebody.userId)) return Toast("CHAT_BLOCKED_PLAYER", MessageType::Warning);
    SetChatPanel(true);
    if (!ChatPanelActive()) return;
    for (const auto& dialog : Dialogs::All()) // they would cover the chat
        if (dialog->ofScreen && GameUI::IsDialogOpened(dialog->name)) GameUI::CloseDialog(dialog->name);
    m_chat->ChatTo(somebody);
}

void GameUICommon::OpenChannel(bool isAlliance)
{
    if (!ChatPanelActive() && !buttonChat->GetObject().IsActiveSelf()) return;
    SetChatPanel(true);
    if (ChatPanelActive()) m_chat->ShowChannel(isAlliance);
}

} // namespace kelmor
