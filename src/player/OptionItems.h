#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "player/PlayerTables.h"

namespace kelmor
{

// Rows of the options page for choosing a time zone or a language.
inline Message<ResTimeZoneInfo> HandleTimeZoneSelect_{"HandleTimeZoneSelect"};
inline Message<std::string> HandleLanguageSelect_{"HandleLanguageSelect"}; // the language's key

struct UITimeZoneInfo : ResTimeZoneInfo
{
    bool isChosen = false;
};

class UITimeZoneItem : public Component
{
    COMPONENT(UITimeZoneItem)
public:
    bool Show(const UITimeZoneInfo& info);

private:
    void Choose() { SendUp(HandleTimeZoneSelect_, m_info); }
    Ref<UILabel> labelName;
    Ref<UIButton> btnTarget;
    ResTimeZoneInfo m_info;
};

class UILanguageItem : public Component
{
    COMPONENT(UILanguageItem)
public:
    bool Show(const ResLanguage& language);

private:
    void Choose() { SendUp(HandleLanguageSelect_, m_language); }
    Ref<UILabel> labelName;
    Ref<UIButton> btnTarget;
    std::string m_language;
};

} // namespace kelmor
