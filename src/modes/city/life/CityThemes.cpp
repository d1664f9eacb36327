#include "modes/city/life/CityThemes.h"

#include "collection/items/ItemDef.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Restart.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/life/CityThemeRows.h"
#include "modes/city/life/Holiday.h"
#include "modes/events/SalePromotion.h"
#include "net/Send.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

namespace
{
SheetTable<ResCityThemeItem> s_themes{"CityTheme", &DescribeCityTheme};

const ResCityThemeItem* FindCity(std::string_view city)
{
    const auto row = std::ranges::find(s_themes.Rows(), city, &ResCityThemeItem::cityName);
    return row != s_themes.end() && !city.empty() ? &*row : nullptr;
}
} // namespace

std::string MgrResCityTheme::GetCityMusic(const std::string& city)
{
    const ResCityThemeItem* theme = FindCity(city);
    return theme ? theme->cityMusic : "";
}

std::string MgrResCityTheme::GetItemNameByCityThemeName(std::string_view city)
{
    const ResCityThemeItem* theme = FindCity(city);
    return theme ? theme->itemId : "";
}

std::string MgrResCityTheme::GetCityName(std::string_view item) { return s_themes.Get(item).cityName; }

std::string MgrResCityTheme::InUse()
{
    if (!Me().cityData.Has()) return {};
    return Me().cityData->useHoilday ? Holiday() : std::string(Me().cityData->myCurrentCity);
}

static std::string NamedHoliday() { return Me().cityData.Has() ? std::string(Me().cityData->hoilday) : ""; }
std::string MgrResCityTheme::Holiday()
{
    const std::string named = NamedHoliday();
    return named.empty() ? SalePromotionMgr::Theme() : named;
}

std::vector<std::string> MgrResCityTheme::Owned()
{
    std::vector<std::string> themes;
    for (const auto& [name, item] : Me().Items()) {
        const ItemDef* def = ItemMgr::GetInfo(name);
        if (def && def->IsTheme() && def->categoryUI != UIInventoryItemCategory::Hide) themes.push_back(name);
    }
    // During a holiday or sale its theme is available to all players; if both run, only the holiday's.
    const Deadline& end = HolidayMgr::End() ? HolidayMgr::End() : SalePromotionMgr::End();
    const std::string item = GetItemNameByCityThemeName(end.HasPassed() ? SalePromotionMgr::Theme() : Holiday());
    if (!item.empty() && !Contains(themes, item)) themes.push_back(item);
    return themes;
}

void MgrResCityTheme::HandleChanegeThemeRsp(const MsgChangeThemeRsp& answer)
{
    if (!Me().cityData.Has()) return;
    const CityData &before = *Me().cityData, &now = *answer.data;
    if (now.myCurrentCity != before.myCurrentCity || now.useHoilday != before.useHoilday)
        Restart("city theme");
    else
        Toast("THEME_SAME_CITY", MessageType::Warning);
}

// ---- one of them

void UICityThemeSelectHelper::Describe(Type<Self>& type)
{
    type.Parts<&Self::cityThemeIcon, &Self::cityThemeName>();
    type.On(OnClick_, &Self::Click);
}

UICityThemeSelectHelper::UICityThemeSelectHelper()
{
    SetSize({300, 300});
    SetTouchable(true);
}

bool UICityThemeSelectHelper::Show(const UICityTheme& theme)
{
    m_cityTheme = theme.cityTheme;
    GetObject().SetName(theme.cityTheme);
    UIUtility::SetImage(*cityThemeIcon, theme.icon);
    cityThemeName->SetText(Text(theme.name));
    return true;
}

// ---- all of them

void DialogSelectCityTheme::Describe(Type<Self>& type)
{
    type.Parts<&Self::grid>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.On(OnTapOutside_, &Self::Close);
    type.On(OnCityThemeClick_, &Self::SelectCityTheme);
}

// The look in use comes first.
void DialogSelectCityTheme::Fill(const UICityThemeList& list)
{
    const std::string used = MgrResCityTheme::InUse();
    std::vector<UICityTheme> themes;
    for (const std::string& item : list.items) {
        const ItemDef* def = ItemMgr::GetInfo(item);
        if (!def) continue;
        const bool isUsed = MgrResCityTheme::GetCityName(item) == used;
        themes.insert(isUsed ? themes.begin() : themes.end(), {item, def->name, def->icon});
    }
    grid.Show(std::move(themes));
    ResetCityThemeTarget();
}

Process DialogSelectCityTheme::HandleSelectCityTheme(std::string item)
{
    if (MgrResCityTheme::GetCityName(item) == MgrResCityTheme::InUse()) co_return;
    grid->Choose(item);
    const Guard back = [this] { ResetCityThemeTarget(); };
    if (co_await Ask("THEME_USE_TITLE", "THEME_USE_CONTENT")) co_await Send<MSG_CHANGE_THEME_REQ>({.type = item});
}

void DialogSelectCityTheme::ResetCityThemeTarget()
{
    grid->Choose(MgrResCityTheme::GetItemNameByCityThemeName(MgrResCityTheme::InUse()));
}

} // namespace kelmor
