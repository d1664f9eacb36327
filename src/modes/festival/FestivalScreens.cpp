#include "modes/festival/FestivalScreens.h"

#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/life/Decoration.h"
#include "modes/festival/EventBoss.h"
#include "modes/festival/EventRows.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResEventEnding> s_endings{"EndingEvent", &DescribeEventEnding, {.repeated = Repeated::First}};
const Setting<std::string> kHero{"SpecialEventHero", "Hero_054"};
constexpr const char* kStore = "EventStore";

bool HasBosses() { return SpecialEventMgr::Instance().HasBosses(); }
bool HasStore() { return ClientContext::CanEnter(ContextNodeType::Store); }
} // namespace

// ---- what is on

void UIFestivalBuilding::Show(EventAreaBuildingState state)
{
    const char* look = state == EventAreaBuildingState::Start     ? "open"
                       : state == EventAreaBuildingState::Prepare ? "preparing"
                                                                  : nullptr;
    GetObject().SetActive(look);
    Object* ground = look ? Put("city/FestivalGround", 15) : nullptr;
    if (!ground) return;
    if (auto* inCity = ground->Get<BuildingCtrl>()) inCity->DestroyNow(); // this one can't be entered
    for (Object* part : ground->Children()) part->SetActive(part->Name() == look);
    for (const EventAreaControl* tents : ground->GetAllBelow<EventAreaControl>(true)) // they stand outside the picture
        for (const Ref<Object>& tent : tents->eventAreas) tent->SetActive(false);
}

void GameDialogSpecialEvent::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::content, &Self::building, &Self::previewTexture>();
    type.Button<&Self::buttonEvent>(&Self::Go, "SpecialEventGo");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogSpecialEvent::Created() { On(SpecialEventMgr::Instance().OnEventAreaChanged, &Self::AreaChanged); }

void GameDialogSpecialEvent::AreaChanged()
{
    if (!IsActive()) return;
    const SpecialEventMgr& festival = SpecialEventMgr::Instance();
    if (festival.CurrentEvent() && festival.EndingId() == Info().ending)
        Fill(Info());
    else
        Leave();
}

void GameDialogSpecialEvent::Fill(const UISpecialEventInfo& info)
{
    const ResEventEnding* ending = info.ending.empty() ? nullptr : s_endings.Find(info.ending);
    const SpecialEvent* event = SpecialEventMgr::Instance().CurrentEvent();
    const std::string url = event && !ending ? std::string(event->url) : std::string();
    labelTitle->SetText(Text(ending ? ending->title : "EVENT_THANKSGIVING_TITLE" + url));
    const std::string end = event ? KUtility::DateTimeToMinute(SpecialEventMgr::Instance().FestivalEnd()) : std::string();
    content->SetText(Text(ending ? ending->desc : "EVENT_THANKSGIVING_CONTENT" + url, {end, end}));
    const HeroDef* hero = HeroTables::GetDef(ending && !ending->hero.empty() ? ending->hero : kHero.Get());
    building->Show(static_cast<EventAreaBuildingState>(SpecialEventMgr::CurrentBuildingIndex()));
    previewTexture->GetObject().SetActive(hero);
    if (hero) previewTexture->Show({.name = HeroTables::GetModel(*hero, hero->defaultStarRating, 0)});
    const bool leadsToBosses = !ending && HasBosses();
    buttonEvent->GetObject().SetActive(leadsToBosses || HasStore());
    buttonEvent->SetText(Text(leadsToBosses ? "EVENT/BOSSES" : "STORE/TITLE_EVENTSTORE"));
}

void GameDialogSpecialEvent::Go()
{
    const std::string id = Info().ending;
    const ResEventEnding* ending = id.empty() ? nullptr : s_endings.Find(id);
    const bool leadsToBosses = !ending && HasBosses();
    Leave();
    if (leadsToBosses)
        SwitchIn(ContextNodeType::EventArea, {key::IgnoreIdle = true});
    else
        SwitchIn(ContextNodeType::Store, {key::Store = ending && !ending->store.empty() ? ending->store : std::string(kStore),
                                          key::BI = std::string("screen_event_area"), key::IgnoreIdle = true});
}

// ---- its place

void UIEventBossItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelDesc, &Self::labelTier>();
    type.Button<&Self::btnAttack>(&Self::Attack);
    type.Text<&Self::btnAttack>("EVENT/ATTACK");
}

bool UIEventBossItem::Show(const UIEventBossInfo& boss)
{
    const ResEventBossInfo* row = MgrResEventBoss::GetInfo(boss.name);
    if (!row) return false;
    m_name = boss.name;
    icon->Show(row->icon);
    labelName->SetText(Text(row->displayName));
    labelDesc->SetText(Text(row->description));
    labelTier->SetText(Text("EVENT/TIER", {std::to_string(boss.tier)}));
    btnAttack->SetName("EventBoss_" + boss.name);
    return true;
}

void UIEventBossItem::Attack() { SpecialEventBossProvider::Attack(m_name); }
void UIEventBossItem::Draw(Canvas& canvas, const Rect& area) const { theme::PaintSurface(canvas, theme::Surface::Card, area); }

void GameScreenEvent::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::panelEventCurrency, &Self::bosses>();
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGemCurrency}));
    type.Text<&Self::labelTitle>("EVENT/BOSSES_TITLE");
    type.Button<&Self::buttonClose>(&Self::Back, "EventBack");
    type.Button<&Self::buttonShop>(&Self::OpenShop, "EventShop");
    type.Text<&Self::buttonShop>("STORE/TITLE_EVENTSTORE");
}

void GameScreenEvent::Attach(SpecialEventMgr& event)
{
    Follow(event.OnEventAreaChanged, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
}

void GameScreenEvent::Fill(SpecialEventMgr& event)
{
    if (!HasBosses()) {
        Toast("TIME_IS_UP", MessageType::Warning);
        return Back();
    }
    const SpecialEvent* now = event.CurrentEvent();
    const ItemDef* money = event.CurrentEventCurrencyDef();
    panelEventCurrency->GetObject().SetActive(now->eventState == START && money);
    if (money) panelEventCurrency->Show(money->icon, Me().ItemCount(money->id));
    std::vector<UIEventBossInfo> there;
    for (const EventBossCampaign& boss : now->bosses) there.push_back({boss.tier, std::string(boss.bossName)});
    bosses->SetRoom({1360, 820});
    bosses->perLine = 1;
    bosses.Show(std::move(there));
    buttonShop->GetObject().SetActive(HasStore());
}

void GameScreenEvent::OpenShop() { SwitchIn(ContextNodeType::Store, {key::Store = std::string(kStore)}); }

} // namespace kelmor
