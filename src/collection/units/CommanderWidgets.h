#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

// Lists the candidates for an office, by profession.
//     ShowDialog("MiniEventHeroDisplay", UICommanderHeroList{{{.profession = key, .heroes = ids}}});
namespace kelmor
{

struct UICommanderHeroes
{
    std::string profession; // a key
    std::vector<std::string> heroes;
};

class UICommanderHero : public UIThingCell
{
    PLAIN_COMPONENT(UICommanderHero)
    UICommanderHero() { SetSize({118, 118}); }
    bool Show(const std::string& heroId);
};

// A grid of portraits that is as high as needed.
class UICommanderHeroGrid : public UIWidget
{
    PLAIN_COMPONENT(UICommanderHeroGrid)
    void Show(const std::vector<std::string>& heroes);
};

class UICommanderHeroRoot : public Component
{
    COMPONENT(UICommanderHeroRoot)
    Ref<UISprite> texture;
    Ref<UILabel> label;
    Ref<UICommanderHeroGrid> grid;
    bool Show(const UICommanderHeroes& info);
};

struct UICommanderHeroList
{
    std::vector<UICommanderHeroes> professions;
};

class DialogMiniEventHeroDisplay : public Dialog<UICommanderHeroList>
{
    COMPONENT(DialogMiniEventHeroDisplay)
    Ref<UILabel> title, desc1;
    Rows<UICommanderHeroRoot> grid;
    Ref<UIButton> btnClose;

protected:
    void Created() override { grid->SetRoom({860, 620}); }
    void Fill(const UICommanderHeroList& list) override;

private:
    void Leave() { Close(); }
};

} // namespace kelmor
