#include "ui/hud/HeroPromo.h"

#include "config/Configurations.h"
#include "engine/Preferences.h"
#include "engine/TextFormat.h"
#include "ui/Dialog.h"

namespace kelmor
{
namespace
{
constexpr const char* kDialog = "HeroesPromoDialog";
constexpr const char* kSeen = "PromoEvent";
const Setting<bool> kEnabled{"PromoEventEnable", false}, kIsBound{"MiniEventBindingEnable", false};
const Setting<std::string> kTheme{"PromoEventTheme", ""}, kTitle{"PromoEventDialogTitle", ""}, kBrief{"PromoEventTitle", ""},
    kDetail{"PromoEventText", ""};
} // namespace

void HeroPromo::Check()
{
    if (!kEnabled || !Dialogs::Has(kDialog)) return;
    const MiniEvent event = s_miniEvent ? s_miniEvent() : MiniEvent();
    if (kIsBound && !event.isActive) return;
    const std::string theme = Format(*kTheme, event.startTime, event.currentPhase);
    if (GetNotifyFromPlayerPrefs(kSeen, theme)) return;
    const std::string icon = Configuration().Get("PromoEventIcon_" + std::to_string(event.currentPhase), "Wind_4");
    GameUI::Objects()->OpenInPlay(
        kDialog, std::make_shared<DialogPassby<HeroPromoBaseData>>(HeroPromoBaseData{kTitle, icon, kBrief, kDetail}));
    SetNotify2PlayerPrefs(kSeen, theme, "true");
}

bool HeroPromo::GetNotifyFromPlayerPrefs(std::string_view key, std::string_view theme)
{
    if (key.empty()) return true;
    const std::string kept = Preferences::GetText(key);
    const std::size_t colon = kept.find(':');
    const bool isKnown = colon != kept.npos && colon == kept.rfind(':') && colon + 1 < kept.size();
    if (isKnown && std::string_view(kept).substr(0, colon) == theme) return kept.substr(colon + 1) != "false";
    SetNotify2PlayerPrefs(key, theme, "false");
    return false;
}

void HeroPromo::SetNotify2PlayerPrefs(std::string_view key, std::string_view theme, std::string_view flag)
{
    Preferences::SetText(key, Format("{0}:{1}", theme, flag));
    Preferences::Save();
}

} // namespace kelmor
