#include "modes/device/Outside.h"

#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Restart.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "net/Send.h"
#include "platform/KAccount.h"
#include "platform/Services.h"
#include "player/Player.h"
#include "proto/shop.pb.h"

namespace kelmor
{

static const Setting<bool> kEnabled{"SocialServicesEnabled", false};
static const Setting<std::string> kAchievements{"HeroAchievements", ""}; // for 5 heroes, 10, 15, 20, 25; with commas
static const Setting<std::string> kAward{"PromoAwardEventKey", "PROMO_AWARD"};
static constexpr int kStep = 5, kMost = 25; // heroes

// ---- heroes

void SocialServices::Created()
{
    On(HeroMgr::onUnlockedHeroAdd, &Self::HandleAcquireHero);
    On(ClientContext::Instance().onContextInto, &Self::Entered);
}

int SocialServices::GetAchievementHerosCount(std::string_view achievement)
{
    int heroes = 0;
    for (const std::string& id : Split(kAchievements.Get(), ',')) {
        heroes += kStep;
        if (Trim(id) == achievement && heroes <= kMost) return heroes;
    }
    return 0;
}

static int ReadyHeroes() { return static_cast<int>(Me().Get<HeroMgr>().ReadyHeroes().size()); }

void SocialServices::HandleAcquireHero() { Later(0.0, &Self::CountHeroes); }

// Reports new heroes, but not those loaded at log-in.
void SocialServices::CountHeroes()
{
    const int heroes = ReadyHeroes(), before = std::exchange(m_heroes, heroes);
    for (int count = before + 1; before > 0 && count <= heroes; ++count) Unlock(count);
}

Process SocialServices::Unlock(int heroes)
{
    const auto ids = Split(kAchievements.Get(), ',');
    const auto place = static_cast<std::size_t>(heroes / kStep) - 1;
    if (!kEnabled || heroes < kStep || heroes > kMost || heroes % kStep != 0 || place >= ids.size()) co_return;
    const std::string id(Trim(ids[place]));
    if (!GameServices::Current().IsThere()) co_return Log("Social not active when hero acquired for achievement \"{}\".", id);
    if (co_await GameServices::Current().Unlock(id))
        Log("Social reported achievement \"{}\" unlocked.", id);
    else
        LogWarning("Social failed to report achievement \"{}\" unlocked.", id);
}

void SocialServices::Entered(const ContextNodeType& place)
{
    const bool isTemple = place == ContextNodeType::HeroTemple || place == ContextNodeType::HeroTempleSelect;
    if (isTemple && !m_isRestored && KAccount::IsSocialConnected()) RestoreAchievements();
}

Process SocialServices::RestoreAchievements()
{
    m_isRestored = true;
    for (const Achievement& known : co_await GameServices::Current().Load()) {
        const int heroes = GetAchievementHerosCount(known.id);
        if (heroes > 0 && heroes <= ReadyHeroes() && !known.isDone) Unlock(heroes);
    }
}

// ---- the publisher's window

void KQuorvane::Created()
{
    On(OfPublisher().onUserChanged, &Self::OnUserChanged);
    On(OfPublisher().onPanel, &Self::OnPanel);
    On(OfPublisher().onAward, &Self::HandleOnPromoAwards);
}

// A guest has no account with the publisher, but can sign in while the window is open.
void KQuorvane::OnUserChanged()
{
    m_mayHaveLeft = !SignInOf(SignInKind::Publisher).User();
    if (m_mayHaveLeft) return LeaveWithWindow();
    KAccount::BindAccount(KAccount::Type::Quorvane, [](bool isBound) {
        Log("Quorvane bind account success={}", isBound);
        Toast(Text::Plain(isBound ? "Quorvane account bound." : "Quorvane account not bound."),
              isBound ? MessageType::Success : MessageType::Error);
    });
}

void KQuorvane::OnPanel(const bool& isOpen)
{
    m_isOpen = isOpen;
    LeaveWithWindow();
}

void KQuorvane::LeaveWithWindow()
{
    if (!m_isOpen && std::exchange(m_mayHaveLeft, false) && KAccount::Logout()) Restart("the publisher's user has left");
}

void KQuorvane::HandleOnPromoAwards(const std::string& kind, const std::string& json)
{
    if (kind != kAward.Get() || json.empty()) return;
    constexpr std::string_view kMark = "quorvane_promo_award";
    std::string context = json;
    for (std::size_t at = context.find(kMark); at != std::string::npos; at = context.find(kMark))
        context.erase(at, kMark.size());
    Send<proto::MSG_PROMO_AWARD_REQ>({.context = std::string(Trim(context))});
}

} // namespace kelmor
