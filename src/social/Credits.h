#pragma once

#include "config/SheetColumns.h"
#include "engine/ui/UIPictures.h"
#include "ui/Screens.h"

// The credits: the lines of the sheet "CreditInfo" scroll over the screen.
namespace kelmor
{

struct ResCreditInfo
{
    std::string itemTitle;                                 // a key
    std::string itemTeam;                                  // shown unchanged
    bool isBegin = false, isEnd = false, isNormal = false; // the first line, the last one, or a task with names
};

class UICreditItem : public Component
{
    COMPONENT(UICreditItem)
    Ref<UILabel> beginLabel, titleLabel, teamLabel, endLanbel;
    float maginY = 20; // below it
    void SetContent(const ResCreditInfo& line);
    float GetHeight() const;
};

class CreditMoveAuto : public Component, public IGameScreen
{
    COMPONENT(CreditMoveAuto)
    Ref<UIWidget> grid;
    float spaceY = 20; // between lines

    // Puts them one below the other; answers how high they are together.
    int CreateCreditItems(const std::vector<ResCreditInfo>& lines);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void PlayEnd() { Back(); }
};

} // namespace kelmor
