#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include "app/Features.h"
#include "collection/items/GameScreenInventory.h"
#include "config/Configurations.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/Spreadsheet.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Resources.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

using namespace kelmor;

// A bag with two thousand kinds of things.
namespace
{

constexpr int kKinds = 2000;

class ManyItems final : public SheetSource
{
public:
    ManyItems()
    {
        std::string lines = "Tab,Identifier,ColorRank,Sell Value,Category,Tag,LocTagName,Icon\n";
        for (int i = 0; i < kKinds; ++i)
            lines += fmt::format("a,Thing{:04},{},20,Relics,{},ITEM/BLADE_1,icon_sword\n", i * 7 % kKinds, i % 7,
                                 i % 3 ? "" : "Stone");
        m_items = std::make_shared<const std::string>(PackSheet(lines, "ItemDef"));
    }
    std::shared_ptr<const std::string> Read(std::string_view asset) override
    {
        return asset == Spreadsheet::Txt2Bin("ItemDef") ? m_items : m_folder.Read(asset);
    }
    std::vector<std::string> Names() override { return m_folder.Names(); }

private:
    FolderSheets m_folder{SourceFolder("data/sheets")};
    std::shared_ptr<const std::string> m_items;
};

} // namespace

int main()
{
    Engine::Begin();
    SetResourceFolder(SourceFolder("data"));
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<ManyItems>());
    TheGame();
    auto& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    PlayerMgr::Instance().UpdatePlayer("me");
    Player& player = *PlayerMgr::GetLocalPlayer();
    std::vector<proto::PropertyItem> items;
    for (int i = 0; i < kKinds; ++i) items.push_back({.name = fmt::format("Thing{:04}", i), .number = 5});
    player.SetItems(std::move(items));
    ItemsSnapshot& bag = ItemsSnapshot::Instance();
    GameUI::SwitchScreen("Inventory", false, bag);
    Frames(60);
    GameUI::SwitchScreen("Init", false);
    Frames(60);

    const auto [open] = Fastest([&] {
        bag.Renew();
        GameUI::SwitchScreen("Inventory", false, bag);
        Frames(2);
        GameUI::SwitchScreen("Init", false);
        Frames(1);
    });
    Show("opening a bag with 2,000 kinds of things", open * 1e3, "ms", AtMost(10));

    GameUI::SwitchScreen("Inventory", false, bag);
    Frames(60);
    const auto [idle, changed] = Fastest([] { Frames(1); },
                                         [&] {
                                             player.ModItem("Thing0007", 1);
                                             Frames(1);
                                         });
    Show("one of them changes", (changed - idle) * 1e3, "ms", AtMost(0.1));
    const int verdict = Verdict();
    Engine::Quit();
    return verdict;
}
