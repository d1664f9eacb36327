#pragma once

#include "engine/ui/UIRows.h"
#include "proto/account.pb.h"
#include "ui/Dialog.h"
#include "ui/SmallWidgets.h"

// The themes of the player's city. Each theme is an item, and has a light in the city's scene with further objects.
namespace kelmor
{

struct MgrResCityTheme
{
    static std::string GetCityMusic(const std::string& city); // empty: none of its own
    static std::string GetItemNameByCityThemeName(std::string_view city);
    static std::string GetCityName(std::string_view item);
    static std::string InUse();   // the city's name
    static std::string Holiday(); // likewise, while the server celebrates one; else empty
    // The player's themes, and that of today's holiday, which is available to all players.
    static std::vector<std::string> Owned();
    static void HandleChanegeThemeRsp(const proto::MsgChangeThemeRsp& answer);
};

struct UICityTheme
{
    std::string cityTheme, name, icon; // the item
    const std::string& Key() const { return cityTheme; }
};

inline Message<std::string> OnCityThemeClick_{"OnCityThemeClick"}; // the item

class UICityThemeSelectHelper : public UIChoiceCard
{
    COMPONENT(UICityThemeSelectHelper)
    Ref<UISprite> cityThemeIcon;
    Ref<UILabel> cityThemeName;
    UICityThemeSelectHelper();
    bool Show(const UICityTheme& theme);

private:
    void Click() { SendUp(OnCityThemeClick_, m_cityTheme); }
    std::string m_cityTheme;
};

struct UICityThemeList
{
    std::vector<std::string> items;
};

// Selects a theme. After the player's confirmation and the server's answer the game restarts to apply it.
class DialogSelectCityTheme : public Dialog<UICityThemeList>
{
    COMPONENT(DialogSelectCityTheme)
    Rows<UICityThemeSelectHelper> grid;
    Ref<UIButton> btnClose;
    void Created() override { grid->SetRoom({980, 330}); }

private:
    void Fill(const UICityThemeList& list) override;
    Process HandleSelectCityTheme(std::string item);
    void SelectCityTheme(const std::string& item) { HandleSelectCityTheme(item); }
    void ResetCityThemeTarget();
};

} // namespace kelmor
