#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "battle/preview/AbilityPreview.h"
#include "collection/heroes/HeroMgr.h"
#include "engine/Log.h"
#include "ui/GameUI.h"
#include "ui/stage/ChestOpenViewer.h"
#include "ui/stage/UI3DHeroGroup.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{
namespace
{
// A page of pictures in rows, each with its name.
class Page
{
public:
    Page(int perLine, Vec2 cell) : m_perLine(perLine), m_cell(cell)
    {
        UIRoot& root = *UIRoot::All().back();
        m_page = Object::Make("Viewers", &root.GetObject());
        m_page->SetLayerOfTree(root.GetObject().Layer());
        m_page->Add<UIPanel>().SetDepth(1000000);
        auto& back = Object::Make("back", m_page.Get()).Add<UISurface>();
        back.surface = theme::Surface::Backdrop;
        back.SetSize({root.ActiveWidth(), root.ActiveHeight()});
    }
    ~Page() { m_page->DestroyNow(); }

    template <class View>
    View& Add(const std::string& name, float width = 1)
    {
        Object& cell = Object::Make(name, m_page.Get());
        const Vec2 place((static_cast<float>(m_count % m_perLine) + (width - static_cast<float>(m_perLine)) / 2) * m_cell.x,
                         500 - m_cell.y * (static_cast<float>(m_count / m_perLine) + 0.5f));
        cell.SetLocalPosition(Vec3(place, 0));
        auto& caption = Object::Make("caption", &cell).Add<UILabel>();
        caption.SetSize({m_cell.x - 10, 30});
        caption.SetDepth(5);
        caption.SetAlign(Align::Center);
        caption.SetText(name);
        caption.GetObject().SetLocalPosition({0, 22 - m_cell.y / 2, 0});
        m_count += static_cast<int>(width);
        auto& view = Object::MakeInactive("view", &cell).Add<View>();
        view.SetSize(Vec2(m_cell.x * width - 20, m_cell.y - 50));
        view.GetObject().SetActive(true);
        return view;
    }

private:
    const int m_perLine;
    const Vec2 m_cell;
    int m_count = 0;
    Ref<Object> m_page;
};

bool DrawAllViewers(const std::filesystem::path& folder)
{
    Page page(5, {370, 330});
    std::vector<UIStage*> stages;
    const auto show = [&](const std::string& viewer, StageWish wish) {
        auto& stage = page.Add<UIStage>(viewer);
        stage.viewer = viewer;
        stage.Show(std::move(wish));
        stages.push_back(&stage);
    };
    constexpr const char* kWho[]{"Maren", "Gisla", "Jorun", "Tilo", "Vigga", "Borek", "Sael", "Torge"};
    for (const std::string& viewer : Stages::Names())
        show(viewer, {.name = std::string("RIG_HC101_") + kWho[stages.size() % std::size(kWho)], .greets = true});
    show("HeroSummonedViewer", {.name = "RIG_INF_Footman", .left = "RIG_INF_Footman", .right = "RIG_RNG_Archer"});
    show("HeroViewer", {.name = "RIG_HC101_Runa", .as = LoadType::Statue});
    auto& group = page.Add<UI3DHeroGroup>("UI3DHeroGroup", 2);
    page.Add<ChestOpenViewer>("ChestOpenViewer").PlayChest();
    group.SetModel({{.model = "RIG_HC101_Harl", .row = 0},
                    {.model = "RIG_HC101_Borek", .row = 2},
                    {.model = "RIG_HC101_Sael", .row = 1, .column = 1},
                    {.model = "RIG_MC001_Wolf", .row = 4, .isEnemy = true},
                    {.model = "RIG_HC101_Maren", .row = 3, .column = 1}});
    Run(1.6);
    bool isWhole = SaveShot(folder, "Viewers") && group.Count() == 5;
    for (const UIStage* stage : stages) isWhole &= stage->Model() != nullptr;
    return isWhole;
}

bool DrawAbilities(const std::filesystem::path& folder)
{
    Page page(4, {460, 330});
    std::vector<AbilityPreview*> previews;
    for (const HeroDef& def : HeroTables::AllHeroDef()) {
        if (previews.size() == 12 || !def.id.starts_with("HC0")) continue;
        const std::string ability = HeroMgr::GetAbility(def, 1, 0);
        auto& preview = page.Add<AbilityPreview>(ability);
        preview.CreateHero(HeroMgr::GetModel(def, 1, 0), "", ability);
        preview.FireAbility();
        previews.push_back(&preview);
    }
    Run(1.45); // until the blow hits
    bool isWhole = SaveShot(folder, "Abilities");
    Run(0.5);
    isWhole &= SaveShot(folder, "Abilities2");
    for (const AbilityPreview* preview : previews) isWhole &= preview->Struck() > 0;
    return isWhole;
}
} // namespace

bool DrawViewers(const std::filesystem::path& folder)
{
    SetScreen(1920, 1080);
    Run(0.1);
    const bool areViewersThere = DrawAllViewers(folder), areAbilitiesThere = DrawAbilities(folder);
    if (!areViewersThere || !areAbilitiesThere) LogError("a viewer stays empty");
    return areViewersThere && areAbilitiesThere;
}

} // namespace kelmor
