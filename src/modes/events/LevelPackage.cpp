#include "modes/events/LevelPackage.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResLevelPackage> s_steps{"LevelPackage", &DescribeLevelPackage, {.repeated = Repeated::First}};
const Setting<std::string> kPackage{"LevelPackageItemName", "LevelPackage"};
} // namespace

void UILevelPackageItem::Describe(Type<Self>& type) { type.Parts<&Self::claimDesc, &Self::claimLabel, &Self::rewardGrid>(); }

bool UILevelPackageItem::Show(const ItemLevelPackageInfo& step)
{
    m_isClaimed = step.claimed;
    claimDesc->SetText(Text(step.claimDesc, {std::to_string(step.level)}));
    claimLabel->SetText(m_isClaimed ? Text("LEVEL_PACKAGE_CLAIMED")
                                    : Text("LEVEL_PACKAGE_CAN_CLAIM", {std::to_string(step.level)}));
    rewardGrid.Show(ThingsOf(step.rewards));
    Changed();
    return true;
}

void UILevelPackageItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, m_isClaimed ? theme::Surface::Inset : theme::Surface::Card, area);
}

void GameDialogLevelPackage::Describe(Type<Self>& type)
{
    type.Text<&Self::titleLabel>("LEVEL_PACKAGE_TITLE");
    type.Text<&Self::packDesc>("LEVEL_PACKAGE_DESC");
    type.Parts<&Self::grid>();
    type.Button<&Self::btnClose>(&Self::Leave);
}

void GameDialogLevelPackage::Created()
{
    grid->SetRoom({880, 520});
    grid->perLine = 1;
}

std::vector<ItemLevelPackageInfo> GameDialogLevelPackage::Steps()
{
    const bool isOwner = Me().Items().contains(*kPackage);
    std::vector<ItemLevelPackageInfo> steps;
    for (const ResLevelPackage& row : s_steps.Rows()) {
        ItemLevelPackageInfo& step =
            steps.emplace_back(ItemLevelPackageInfo{.id = row.id, .level = row.level, .claimDesc = row.claimDesc});
        step.rewards = InfosOf(row.rewards);
        // The list of claimed packages only changes at log-in.
        step.claimed = isOwner && (Me().levelPackages.contains(row.id) || Me().Level() >= row.level);
    }
    std::ranges::sort(steps, {}, &ItemLevelPackageInfo::id);
    return steps;
}

bool GameDialogLevelPackage::RedDot()
{
    return Me().Items().contains(*kPackage) &&
           std::ranges::any_of(Steps(), [](const ItemLevelPackageInfo& step) { return !step.claimed; });
}

void GameDialogLevelPackage::SetInfo() { grid.Show(Steps()); }

} // namespace kelmor
