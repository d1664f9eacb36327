#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include "app/Features.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/runes/RuneSnapshot.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Resources.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

using namespace kelmor;
using namespace proto;

// A bag with a thousand runes.
namespace
{

std::vector<Rune> ManyRunes()
{
    constexpr int kStats[] = {4, 5, 8, 14, 16, 19};
    std::vector<Rune> runes;
    for (int i = 1; i <= 1000; ++i) {
        Rune rune{.id = i,
                  .setSerial = i % 8 + 1,
                  .slot = static_cast<RuneSlot>(i % 6 + 1),
                  .colorRank = i * 7 % 9 + 1,
                  .star = i * 5 % 3 + 3,
                  .attach = 3};
        for (int k = 0; k <= 3; ++k)
            rune.attrs.push_back({.index = k, .attrSerial = kStats[(i + k) % 6], .qty = 4 + k, .isPercent = false});
        rune.initialAttribute = rune.attrs;
        runes.push_back(std::move(rune));
    }
    return runes;
}

} // namespace

int main()
{
    Engine::Begin();
    SetResourceFolder(SourceFolder("data"));
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    TheGame();
    auto& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    PlayerMgr::Instance().UpdatePlayer("me");
    PlayerMgr::GetLocalPlayer()->SetRunes(ManyRunes());
    GameUI::SwitchScreen("Inventory", false, ItemsSnapshot::Instance());
    Frames(60);
    TabManager& tabs = *Object::Find("screen_inventory")->Get<TabManager>();

    const auto [open, filtered] = Fastest(
        [&] {
            tabs.SwitchToTab("runes");
            Frames(1);
            tabs.SwitchToTab("all");
            Frames(1);
        },
        [] { Use(RuneSnapshot::Mine().GetRuneItemsByMainAttribute({"Health"}, {}, RUNE_SLOT_LEFT, "HC001")); });
    Show("opening a bag of 1,000 runes, and leaving it", open * 1e3, "ms", AtMost(10));
    Show("those for one place, by their main attribute, in order", filtered * 1e3, "ms", AtMost(1));
    return Verdict();
}
