#include "social/quests/Ways.h"

#include "collection/heroscreen/HeroSnapshot.h"
#include "config/Configurations.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/ui/UIButton.h"
#include "modes/city/BuildingBehavior.h"
#include "player/Lock.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char* kContext = "screen_quest_btn_showme";
constexpr const char* kCampaignButton = "ManorEnterCampaign";
constexpr double kPointSeconds = 5;
constexpr int kSkillTab = 1; // of a hero
const Setting<std::string> kLink{"FaceBookDailyQuestLink", ""};

class CampaignHint : public Singleton<CampaignHint>
{
    PLAIN_COMPONENT(CampaignHint)
public:
    Process Show()
    {
        co_await Until([] { return GameUI::IsIdle(); });
        UIButton* button = ButtonMgr::GetButton(kCampaignButton);
        if (m_arrow || GameModes::Current() != GAMEMODE_MANOR || !button || !button->IsActive()) co_return;
        m_arrow = TutorialOverlay::Current().CreateArrow(*button, TutorialOverlay::ArrowType::Down,
                                                         (button->Width() + button->Height()) / 4);
        On(ButtonMgr::OnActivated(), &Self::Pressed);
        Later(kPointSeconds, &Self::Hide);
    }

private:
    void Pressed(const std::string& button)
    {
        if (button == kCampaignButton) Hide();
    }
    void Hide()
    {
        Cancel(&Self::Hide);
        Off(ButtonMgr::OnActivated(), &Self::Pressed);
        if (m_arrow) m_arrow->Destroy();
        m_arrow = nullptr;
    }
    Ref<Object> m_arrow;
};

bool Open(BuildingType type, int tab = 0)
{
    BuildingBehavior& city = BuildingBehavior::Instance();
    const BuildingInst* building = city.GetInst(type);
    const bool isLocked = building && building->IsClosed() && building->StaticInfo();
    city.OpenBuildingScreen(type, kContext, false, false, tab); // which says what would unlock it
    return !isLocked;
}
template <BuildingType type, int tab = 0>
bool Into(const Goal&)
{
    return Open(type, tab);
}

bool ToRivals(const Goal& goal)
{
    static const Lock kSiege{.nodeSetting = "SiegeUnlockNode", .levelSetting = "SiegeUnlockLevel"};
    if (goal.id != "siege") return Open(BUILDING_FORTRESS);
    kSiege.Explain();
    return kSiege.IsOpen() && SwitchIn(ContextNodeType::SiegeSetup);
}
bool IntoItsBuilding(const Goal& goal) { return Open(GlobalConfig::ParseContainEnum<BuildingType>(goal.id)); }
bool WhereItIsUsed(const Goal& goal)
{
    const bool opensChests = goals::Holds(goal.id, "chest") || goals::Holds(goal.id, "key");
    return Open(opensChests ? BUILDING_TREASURE : BUILDING_HEROTEMPLE);
}
bool ToCampaign(const Goal&)
{
    SwitchOut();
    PointAtCampaign();
    return true;
}
bool ToGems(const Goal&)
{
    SwitchOut();
    OnMoreWanted()({GameGemCurrency}, "");
    return true;
}
bool Back(const Goal&)
{
    SwitchOut();
    return true;
}
bool OpenLink(const Goal&)
{
    const bool isOpen = !kLink->empty() && Device::OpenAddress(kLink);
    if (!isOpen) Toast("QUEST/FACEBOOK_DAILY_QUEST_LINK_FAIL", MessageType::Warning);
    return isOpen;
}
bool ToAlliances(const Goal&)
{
    SwitchIn(ContextNodeType::AllianceJoin, {key::BI = std::string(kContext)});
    return true;
}

struct Way
{
    GameEventType kind;
    bool (*go)(const Goal& goal);
};
constexpr Way kWays[] = {
    {GAME_EVENT_TYPE_UPGRADEBUILDING, &IntoItsBuilding},
    {GAME_EVENT_TYPE_USEITEM, &WhereItIsUsed},
    {GAME_EVENT_TYPE_UPGRADERUNE, &Into<BUILDING_HEROTEMPLE, HeroSnapshot::kRunesTab>},
    {GAME_EVENT_TYPE_EQUIPRUNE, &Into<BUILDING_HEROTEMPLE, HeroSnapshot::kRunesTab>},
    {GAME_EVENT_TYPE_GETRUNE, &Into<BUILDING_DUNGEON>},
    {GAME_EVENT_TYPE_DUNGEON_END_BATTLE, &Into<BUILDING_DUNGEON>},
    {GAME_EVENT_TYPE_FORTUNETELLER, &Into<BUILDING_FORTUNETELLER>},
    {GAME_EVENT_TYPE_PVPMATCH, &ToRivals},
    {GAME_EVENT_TYPE_HEROSKILL, &Into<BUILDING_HEROTEMPLE, kSkillTab>},
    {GAME_EVENT_TYPE_PROMOTETROOP, &Into<BUILDING_HEROTEMPLE, HeroSnapshot::kTroopTab>},
    {GAME_EVENT_TYPE_EVOLVETROOPS, &Into<BUILDING_HEROTEMPLE, HeroSnapshot::kTroopTab>},
    {GAME_EVENT_TYPE_EVOLVEHEROES, &Into<BUILDING_HEROTEMPLE>},
    {GAME_EVENT_TYPE_ACQUIREHEROES, &Into<BUILDING_HEROTEMPLE>},
    {GAME_EVENT_TYPE_PROMOTEHEROES, &Into<BUILDING_HEROTEMPLE>},
    {GAME_EVENT_TYPE_EQUIPHEROITEM, &Into<BUILDING_HEROTEMPLE>},
    {GAME_EVENT_TYPE_AWAKENINGHEROS, &Into<BUILDING_HEROTEMPLE>},
    {GAME_EVENT_TYPE_TRAIN, &Into<BUILDING_GEMMINE>},
    {GAME_EVENT_TYPE_TOC, &Into<BUILDING_TOC>},
    {GAME_EVENT_TYPE_CAMPAIGN, &ToCampaign},
    {GAME_EVENT_TYPE_CAMPAIGN_RAID, &ToCampaign},
    {GAME_EVENT_TYPE_BUYRESOURCE, &ToGems},
    {GAME_EVENT_TYPE_BUYPACKAGE, &ToGems},
    {GAME_EVENT_TYPE_DAILYCHALLENGE, &Back},
    {GAME_EVENT_TYPE_FACEBOOKLINK, &OpenLink},
    {GAME_EVENT_TYPE_INALLIANCE, &ToAlliances},
};
} // namespace

bool GoToGoal(const Goal& goal)
{
    const auto* way = FindIn(kWays, goal.kind, &Way::kind);
    return way && way->go(goal);
}

void PointAtCampaign() { CampaignHint::Instance().Show(); }

} // namespace kelmor
