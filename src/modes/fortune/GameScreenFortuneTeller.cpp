#include "modes/fortune/GameScreenFortuneTeller.h"

#include "assets/Effects.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/PayWhile.h"
#include "proto/event.pb.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kTeller{"FortuneTeller", "RIG_HC101_Sael"}, kAmbience{"AmbienceFortuneTeller", ""};
constexpr int kCards = 8, kColumns = 4;
constexpr Vec2 kCard{226, 300}, kStep{246, 320};
constexpr double kWayIn = 1.6, kNextCard = 0.09, kFlight = 0.45, kDeal = 2;
constexpr double kCardsASecond = 14; // the light, until the server has said what falls
constexpr int kLaps = 3;             // while it slows down

Vec3 PlaceOf(int card)
{
    return {kStep.x * (static_cast<float>(card % kColumns) - (kColumns - 1) / 2.0f),
            -kStep.y * (static_cast<float>(card / kColumns) - 0.5f), 0};
}

void PlayMagic(const char* effect, Object& place)
{
    PlayEffect(effect, place);
    PlayUISound("fx_ability_hc028_cast_oracle");
}
} // namespace

// ---- a card

void UIFortuneTellerLootItem::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::valueCount>(); }

void UIFortuneTellerLootItem::Created()
{
    SetSize(kCard);
    icon->GetObject().SetLocalPosition({0, 16, 0});
    icon->GetObject().SetLocalScale(Vec3(1.25f));
    icon->SetDepth(2);
    valueCount->SetSize({kCard.x, 40});
    valueCount->SetDepth(3);
    valueCount->SetLook({.size = theme::kSmallSize, .bold = true, .effect = TextEffect::Outline, .align = Align::Center});
    valueCount->GetObject().SetLocalPosition({0, -kCard.y / 2 + 30, 0});
}

void UIFortuneTellerLootItem::SetContent(const UIFortuneTellerLootItemInfo& info)
{
    Thing thing = info.thing;
    if (info.countMin < 2 || info.countMax > info.countMin) thing.count = 0; // the label shows a range
    icon->Show(thing);
    valueCount->GetObject().SetActive(info.countMax > info.countMin);
    valueCount->SetText(fmt::format("{} ~ {}", info.countMin, info.countMax));
    m_isWon = info.isChecked;
    icon->SetAlpha(m_isWon ? 0.3f : 1);
    SetSelect(false);
    Changed();
}

void UIFortuneTellerLootItem::SetSelect(bool selected)
{
    if (std::exchange(m_isSelected, selected) != selected) Changed();
}

void UIFortuneTellerLootItem::Draw(Canvas& canvas, const Rect& area) const
{
    const Shape card = Shape::Box(area.Grown(-6), 18);
    if (m_isSelected) canvas.Shadow(card, theme::kGold, 16);
    canvas.Fill(card, Paint::Down({Color::Hex(0x4A2F73), Color::Hex(0x231741)}));
    canvas.Outline(card, m_isSelected ? theme::kGold : Color::Hex(0x9A7BD0), m_isSelected ? 8 : 3);
    if (!m_isWon) return;
    const Vec2 middle = area.Center(); // a seal on won cards
    canvas.Fill(Shape::Star(middle, 46, 12, 0.82f), Color::Hex(0xB4472E));
    canvas.Fill(Shape::Star(middle, 20, 4, 0.4f), theme::kGold);
}

// ---- the screen

void GameScreenFortuneTeller::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::platform, &Self::board, &Self::labelCost, &Self::remainTimeValue>();
    type.Part<&Self::resPanel>(ShowsResources({GameGoldCurrency, GameGemCurrency}));
    type.Button<&Self::btnBack>(&Self::Return);
    type.Button<&Self::btnLoot>(&Self::PlayPaid, "FortuneTellerLoot");
    type.Button<&Self::btnFree>(&Self::PlayFree, "FortuneTellerFree");
    type.Button<&Self::mask>(&Self::Skip);
    type.Text<&Self::title>("BUILDING/FORTUNETELLER");
}

void GameScreenFortuneTeller::Created()
{
    btnBack->TakeBackKey();
    heroTips = Object::Make("heroTips", &platform->GetObject()).Add<UIFortuneTellerLootItem>();
    heroTips->GetObject().SetLocalPosition({0, -300, 0}); // below the face
    heroTips->GetObject().SetActive(false);
    for (int i = 0; i < kCards; ++i) {
        auto& card = Object::Make("card" + std::to_string(i), &board->GetObject()).Add<UIFortuneTellerLootItem>();
        card.GetObject().SetLocalPosition(PlaceOf(i));
        m_cards.push_back(card);
    }
}

void GameScreenFortuneTeller::Fill(FortuneTellerMgr& teller)
{
    const bool isOver = teller.IsLootRunOut(), isFree = teller.isFreePlay(), isReady = !IsInPlay();
    mask->GetObject().SetActive(!isReady);
    resPanel->GetObject().SetActive(!teller.IsDrawing()); // it would tell the prize before the card does
    btnFree->GetObject().SetActive(isReady && isFree);
    btnLoot->GetObject().SetActive(isReady && !isFree);
    btnFree->SetText(Text(isOver ? "RESET" : "FORTUNETELLER/FREE_SPIN"));
    btnLoot->SetText(Text(isOver ? "RESET" : "FORTUNETELLER/SPIN"));
    labelCost->GetObject().SetActive(isReady && !isFree);
    labelCost->Show(isOver ? FortuneTellerMgr::resetCost() : teller.cost());
    remainTimeValue->Show(isReady && !isFree ? teller.NextFree() : Deadline(), "FORTUNETELLER/FREE_IN_TIME",
                          {.singleNum = true});
    if (!isReady) return;
    const auto& cards = teller.GetLootList();
    for (std::size_t i = 0; i < m_cards.size(); ++i) {
        m_cards[i]->GetObject().SetActive(i < cards.size());
        if (i < cards.size()) m_cards[i]->SetContent(cards[i]);
    }
}

void GameScreenFortuneTeller::Disabled()
{
    ProviderScreen::Disabled();
    if (FortuneTellerMgr::Exists()) FortuneTellerMgr::Instance().FinishDraw();
}

void GameScreenFortuneTeller::Enter()
{
    if (!GetProvider() || IsInPlay()) return;
    PlayUISound("fortune_teller_enter");
    SetAmbience(true, *kAmbience);
    m_playing = Arrive();
}

void GameScreenFortuneTeller::Start(bool free)
{
    if (GetProvider() && !IsInPlay()) m_playing = Play(free);
}

void GameScreenFortuneTeller::Return()
{
    if (IsInPlay()) return;
    SetAmbience(false);
    SwitchBack("screen_fortuneteller_btn_back");
}

void GameScreenFortuneTeller::Select(int card)
{
    for (std::size_t i = 0; i < m_cards.size(); ++i) m_cards[i]->SetSelect(static_cast<int>(i) == card);
}

// The opening animation: the fortune teller is in the middle first, then the cards appear.
Process GameScreenFortuneTeller::Arrive()
{
    m_isSkipped = false;
    platform->Show({.name = *kTeller, .greets = true});
    Object& stage = platform->GetObject();
    const Vec3 home = stage.LocalPosition(), before(0, home.y, 0);
    Changed();
    board->SetAlpha(0);
    stage.SetLocalPosition(before);
    const double end = Clock::Game() + kWayIn;
    co_await Until([this, end] { return m_isSkipped || Clock::Game() >= end; });
    Tweens::Move(stage, home, {.seconds = m_isSkipped ? 0.1 : 0.5, .ease = Ease::InOutQuad, .name = "Teller"});
    board->SetAlpha(1);
    co_await Deal();
}

Process GameScreenFortuneTeller::Deal()
{
    const auto& cards = GetProvider()->GetLootList();
    PlayUISound("fortune_teller_items_fly");
    const Vec3 hand = platform->GetObject().LocalPosition() - board->GetObject().LocalPosition();
    for (std::size_t i = 0; i < m_cards.size(); ++i) {
        Object& card = m_cards[i]->GetObject();
        card.SetActive(i < cards.size());
        if (i >= cards.size()) continue;
        m_cards[i]->SetContent(cards[i]);
        m_cards[i]->SetAlpha(1);
        if (m_isSkipped) continue;
        card.SetLocalPosition(hand);
        card.SetLocalScale(Vec3(0.2f));
        const TweenPlan plan{
            .seconds = kFlight, .delay = static_cast<double>(i) * kNextCard, .ease = Ease::OutCubic, .name = "Deal"};
        Tweens::Move(card, PlaceOf(static_cast<int>(i)), plan);
        Tweens::Scale(card, Vec3(1), {.seconds = kFlight, .delay = plan.delay, .ease = Ease::OutBack, .name = "Grow"});
    }
    if (!m_isSkipped) {
        platform->Cheer();
        PlayMagic("fx_ui_fortune_fireburst", platform->GetObject());
        const auto stone = std::find_if(cards.rbegin(), cards.rend(), [](const auto& card) { return card.isStone; });
        heroTips->GetObject().SetActive(stone != cards.rend());
        if (stone != cards.rend()) heroTips->SetContent(*stone);
        heroTips->GetObject().SetLocalScale(Vec3(0.2f));
        Tweens::Scale(heroTips->GetObject(), Vec3(1.1f), {.seconds = kFlight, .ease = Ease::OutBack});
        const double end = Clock::Game() + kDeal;
        co_await Until([this, end] { return m_isSkipped || Clock::Game() >= end; });
    }
    if (m_isSkipped) PlaceCards();
    heroTips->GetObject().SetActive(false);
    UIView::BeforeDrawing(*this, &Self::Changed); // once this process is over, the buttons are there again
}

void GameScreenFortuneTeller::PlaceCards()
{
    for (std::size_t i = 0; i < m_cards.size(); ++i) {
        Object& card = m_cards[i]->GetObject();
        for (const char* tween : {"Deal", "Grow"}) Tweens::Stop(card, tween);
        card.SetLocalPosition(PlaceOf(static_cast<int>(i)));
        card.SetLocalScale(Vec3(1));
    }
}

Process GameScreenFortuneTeller::Play(bool free)
{
    FortuneTellerMgr& teller = *GetProvider();
    Changed();
    const Guard areThere = [this] { Later(0, &Self::Changed); };                             // the buttons, however it ends
    const auto isCurrent = [nextFree = teller.NextFree()] { return !nextFree.HasPassed(); }; // then a card is free
    if (teller.IsLootRunOut()) {
        const bool isFree = teller.isFreePlay();
        if (!isFree && !co_await AskToPayWhile(isCurrent, FortuneTellerMgr::resetCost(), "FORTUNETELLER/COST_GEM_RESET_TITLE",
                                               "FORTUNETELLER/COST_GEM_RESET_CONTENT"))
            co_return;
        if (!co_await teller.DoReset()) co_return;
        m_isSkipped = false; // earlier taps were no wish to skip the deal
        co_await Deal();
        co_return;
    }
    if (!free &&
        !co_await AskToPayWhile(isCurrent, teller.cost(), "FORTUNETELLER/COST_GEM_TITLE", "FORTUNETELLER/COST_GEM_CONTENT"))
        co_return;
    platform->Cheer();
    PlayMagic("fx_ui_fortune_smokepurple", platform->GetObject());
    const Outcome<Answer> drawn = teller.DoReward(free);
    Changed();
    co_await Spin(drawn);
    teller.EndDraw(static_cast<bool>(drawn.Get()));
    Select(-1);
    if (!drawn.Get()) co_return;
    m_isSkipped = false;
    co_await Deal();
}

// Round the cards that are still there, at an even pace until the answer is known; then slower and slower, and at rest on it.
Process GameScreenFortuneTeller::Spin(Outcome<Answer> answer)
{
    std::vector<int> open;
    for (const UIFortuneTellerLootItemInfo& card : GetProvider()->GetLootList())
        if (!card.isChecked) open.push_back(card.index);
    const auto count = static_cast<int>(open.size());
    const auto light = [&](double place) { Select(open[static_cast<std::size_t>(place) % open.size()]); };
    if (count > 1) PlayUISound("fortune_teller_spin_around");
    double place = 0;
    for (const double begun = Clock::Game(); !answer.IsDone();) {
        place = (Clock::Game() - begun) * kCardsASecond;
        if (count > 1) light(place);
        co_await NextFrame();
    }
    if (!answer.Get()) co_return;
    const GameThingInfo prize = *answer.Get().Get<MSG_FORTUNE_TELLER_DOREWARD_RSP>().reward;
    const int card = GetProvider()->GetRewardIndex(prize);
    const auto target = static_cast<int>(std::ranges::find(open, card) - open.begin());
    if (count > 1 && target < count) {
        const int from = static_cast<int>(place), steps = kLaps * count + ((target - from) % count + count) % count;
        const double begun = Clock::Game(), seconds = 2 * steps / kCardsASecond;
        double share = 0;
        while (share < 1) {
            share = std::min((Clock::Game() - begun) / seconds, 1.0);
            light(from + std::floor(steps * (1 - (1 - share) * (1 - share)) + 1e-6));
            co_await NextFrame();
        }
    }
    Select(card);
    co_await Seconds(0.5);
    co_await Win(card);
}

// Moves the won card to the middle and fades the others.
Process GameScreenFortuneTeller::Win(int card)
{
    for (std::size_t i = 0; i < m_cards.size(); ++i) {
        Object& object = m_cards[i]->GetObject();
        if (static_cast<int>(i) != card) {
            Tweens::Fade(object, 0.15f, {.seconds = 0.4});
            continue;
        }
        m_cards[i]->SetDepth(20);
        Tweens::Move(object, Vec3(0), {.seconds = 0.5, .ease = Ease::InOutQuad, .name = "Deal"});
        Tweens::Scale(object, Vec3(1.25f), {.seconds = 0.5, .ease = Ease::OutBack, .name = "Grow"});
        PlayMagic("fx_ui_fortune_fireburst", object);
    }
    platform->Cheer();
    PlayUISound("fortune_teller_item_appears");
    co_await Seconds(0.9);
    co_await GetProvider()->ShowPrize();
    if (const auto index = static_cast<std::size_t>(card); index < m_cards.size()) m_cards[index]->SetDepth(0);
}

} // namespace kelmor
