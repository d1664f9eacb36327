#include "battle/ui/CombatArmyHUD.h"

#include "battle/Battle.h"
#include "battle/CombatCalculator.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/abilities/BuffManager.h"
#include "battle/army/Army.h"
#include "battle/army/Commander.h"
#include "battle/flow/CombatMgr.h"
#include "collection/abilities/AbilityFXPacks.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Template.h"
#include "engine/TextFormat.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIRoot.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kPhysicalSign{"PhysicalDamageSymbol", "[FFFF80]✘"}, kMagicalSign{"MagicalDamageSymbol", "[4DCCFF]❂"},
    kTrueSign{"TrueDamageSymbol", "[9B30FF]✘"};
// {0} the symbol, {1} the number, {2} the colour of the damage.
const Setting<std::string> kOnPlayer{"PlayerDotStyleDamageTextFormat", "{0}[FF0000]{1}"},
    kOnEnemy{"EnemyDotStyleDamageTextFormatNormal", "{0}[FFFFFF]{1}"},
    kOnEnemyByAbility{"EnemyDotStyleDamageTextFormatActive", "{0}[{2}]{1}"};
const Setting<float> kTextSize{"DamageTextSize", 0.75f}, kStay{"DamageTextDuration", 0};
const Setting<int> kBossDivide{"BossHpDivide", 10000};

constexpr int kBossLayers = 5;                  // few enough to see them go
constexpr double kBuffDelay = 0.75;             // many last but a moment
constexpr float kBuffIcon = 32, kBuffRow = 140; // more icons than fit into the row overlap
constexpr float kThreatStays = 1.3f;            // until the blow falls
constexpr float kHeight = 4.1f, kOverHead = 1.3f, kOverBoss = 1;
std::vector<Ref<CombatArmyHUD>> s_all; // in order of their making

const std::string& SymbolOf(int damageType)
{
    const auto type = static_cast<AbilityDamageType>(damageType);
    return CombatCalculator::IsPhysicalDamage(type)  ? kPhysicalSign
           : CombatCalculator::IsMagicalDamage(type) ? kMagicalSign
                                                     : kTrueSign;
}

bool IsMode(std::initializer_list<BattleMode> modes)
{
    const BattleModeRow* row = Battle::Current().mode;
    return row && Contains(modes, row->mode);
}

bool SharesBar(const Army& army)
{
    const BattleModeRow* row = Battle::Current().mode;
    return army.IsBoss && row && row->sharesBar;
}
// The boss of an awakening has the usual bar, because the battle's progress is shown, too.
bool HasBossBar(const Army& army) { return army.IsBoss && !IsMode({BATTLE_MODE_AWAKENING}); }
} // namespace

void CombatArmyHUD::Describe(Type<Self>& type)
{
    type.Parts<&Self::Numbers, &Self::Bar, &Self::DefaultDamageNumber, &Self::CritNumber, &Self::FlankNumber,
               &Self::ActiveDamageNumber, &Self::BuffIndicatorUP, &Self::BuffIndicatorDOWN, &Self::DeployIndicator, &Self::HP,
               &Self::percent, &Self::icon_role, &Self::icon_commander, &Self::heroIcon, &Self::stars>();
}

void CombatArmyHUD::Create(Army& army)
{
    Object* root = UIHudRoot::Current();
    const bool isOurs = army.ICO_Team == TEAM_FRIEND;
    const TemplatePtr source = root ? FindTemplate(isOurs             ? "Game/hud_hero_player"
                                                   : HasBossBar(army) ? "Game/hud_hero_boss"
                                                                      : "Game/hud_hero_opponent")
                                    : nullptr;
    if (!source) return;
    Object& object = source->CopyInactive(root);
    auto& hud = *object.Get<CombatArmyHUD>();
    hud.m_army = army;
    hud.m_id = army.ICO_Id;
    if (HasBossBar(army)) {
        hud.m_isFine = IsMode({BATTLE_MODE_WORLDBOSS, BATTLE_MODE_TEN_HERO, BATTLE_MODE_ALLIANCE_MINIBOSS});
        hud.m_divide = hud.m_isFine && kBossDivide >= 1 ? kBossDivide : kBossLayers;
    }
    object.SetActive(true);
}

CombatArmyHUD* CombatArmyHUD::Of(const Army& army)
{
    Object* root = UIHudRoot::Current();
    for (CombatArmyHUD* hud : root ? root->GetAllBelow<CombatArmyHUD>(true) : std::vector<CombatArmyHUD*>())
        if (hud->m_army.Get() == &army) return hud;
    return nullptr;
}

void CombatArmyHUD::Created()
{
    Army* army = m_army.Get();
    if (!army) return;
    std::erase_if(s_all, [](const auto& hud) { return !hud; });
    s_all.emplace_back(*this);
    const Hero& hero = army->GetHero();
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const BattleModeRow* mode = Battle::Current().mode;
    const float height = Commander::SizeOf(*army).y, scale = mode ? mode->heroScale : 1;
    const float over = army->IsBoss ? height + kOverBoss : std::min(height + kOverHead * scale, kHeight * scale); // of beasts
    for (UIFollow* follow : {Numbers.Get(), Bar.Get()}) {
        follow->offset = {0, over, 0};
        follow->diesWithTarget = false;
        follow->Follow(army->GetObject());
    }
    for (const auto& printer : {DefaultDamageNumber, CritNumber, FlankNumber, ActiveDamageNumber, BuffIndicatorUP,
                                BuffIndicatorDOWN, DeployIndicator}) {
        printer->look.size = std::nearbyint(printer->look.size * kTextSize);
        m_printers.emplace_back(printer, printer->GetObject().LocalPosition());
    }
    m_hasRole = def && !def->RoleIcon.empty() && !army->ICO_IsTower();
    m_iconsAside = icon_role->GetObject().LocalPosition().x;
    if (m_hasRole) {
        const bool isOurs = army->ICO_Team == TEAM_FRIEND;
        UIUtility::SetColorImage(*icon_role, def->RoleIcon, isOurs ? theme::kGood : theme::kBad);
        icon_role->SetGrey(!isOurs); // the sign's own colour would be mixed with the red
    }
    icon_commander->GetObject().SetActive(static_cast<bool>(army->abilities[AS_TeamCmd]));
    ShowStarInfo(IsMode({BATTLE_MODE_AUTOCHESS}) ? army->GetHero().info.star : 0);
    heroIcon->GetObject().SetActive(false);
    Bar->GetObject().SetActive(false);
    On(CombatObjMgr::onNews(), &CombatArmyHUD::OnNews);
    On(Ability::OnPresentation(), &CombatArmyHUD::OnPresentation);
}

void CombatArmyHUD::SetParent(Object& row)
{
    constexpr float kScale = 1.5f;
    GetObject().SetParent(&row, Keep::Nothing);
    GetObject().SetLocalScale(Vec3(kScale));
    Bar->MakeStatic();
    Bar->ShowChildren(true);
}

void CombatArmyHUD::SetBossIcon(const std::string& icon)
{
    if (icon.empty()) return;
    UIUtility::SetImage(*heroIcon, icon);
    heroIcon->GetObject().SetActive(true);
}

void CombatArmyHUD::ShowStarInfo(int count)
{
    stars->GetObject().SetActive(count > 0);
    stars->SetStars(count);
}

void CombatArmyHUD::ShowStarUp(int count)
{
    constexpr float kStays = 1; // seconds, before it rises
    DeployIndicator->Enqueue(Text("STAR/PROMOTION", {std::to_string(count)}).Shown(), theme::kGold, kStays);
}

// The player sees an empty bar for a moment. Those of some bosses also stand for their partners, who fight on.
bool CombatArmyHUD::HasFighters()
{
    constexpr double kStays = 0.5; // seconds
    if (m_army->IsAlive() || SharesBar(*m_army)) {
        m_fellAt = -1;
        return true;
    }
    if (m_fellAt < 0) m_fellAt = Clock::Real();
    return Clock::Real() - m_fellAt < kStays;
}

void CombatArmyHUD::LateUpdate()
{
    if (!m_army) return GetObject().Destroy();
    ShowHitPoints();
    // Before the fight, there are the armies' roles, and bars only of wounded armies and at fixed places of the screen. After
    // it, bars would lie behind the report.
    const bool hasBar = !m_army->PartnerType || Battle::Current().mode->partnersHaveBars;
    const CombatMgr& battle = CombatMgr::Instance();
    m_isOver = battle.IsEnding() || CommandRunner::IsReplayDone() || (m_isOver && battle.IsIdle());
    const bool isBefore = battle.IsInDeploy() || (Battle::Current().isReplay && !CommandRunner::IsReplaying());
    const bool hasHP = !isBefore || !Bar->target || m_army->Health() < m_army->ICO_Stats.MaxHp();
    icon_role->GetObject().SetActive(m_hasRole && isBefore);
    HP->GetObject().SetActive(hasHP);
    percent->GetObject().SetActive(hasHP);
    if (const float aside = hasHP ? m_iconsAside : 0; icon_role->GetObject().LocalPosition().x != aside)
        for (const Ref<UISprite>& icon : {icon_role, icon_commander})
            icon->GetObject().SetLocalPosition({aside, icon->GetObject().LocalPosition().y, 0});
    const bool isShown = hasBar && m_hpBarEnabled && HasFighters() && !m_army->IsHidden() && !m_isOver && (hasHP || m_hasRole);
    if (Bar->GetObject().IsActiveSelf() != isShown) {
        Bar->GetObject().SetActive(isShown);
        if (isShown) Bar->Refresh(true);
    }
    if (isShown) Stagger();
    if (std::exchange(m_buffsChanged, false)) ShowBuffs();
}

// Bars don't overlap: those of armies that were created later are raised.
constexpr float kGap = 8, kRole = 28, kHaste = 8; // between two bars; the icon before a bar; speed per second

void CombatArmyHUD::Stagger()
{
    Object* root = HP->GetObject().Parent();
    if (!root) return;
    if (!Bar->target) return PlaceNumbers(); // this bar has a fixed place on the screen
    const Vec2 own(Bar->GetObject().LocalPosition());
    float lift = 0;
    for (const Ref<CombatArmyHUD>& other : s_all) {
        if (other.Get() == this) break;
        if (!other || !other->Bar->GetObject().IsActive() || !other->Bar->IsVisible()) continue;
        const float height = other->Bar->GetObject().LocalPosition().y + other->m_lift;
        const float wide = (HP->Width() + other->HP->Width()) / 2 + kRole,
                    high = (HP->Height() + other->HP->Height()) / 2 + kGap;
        if (std::abs(other->Bar->GetObject().LocalPosition().x - own.x) < wide && std::abs(own.y + lift - height) < high)
            lift = height + high - own.y;
    }
    m_lift += (lift - m_lift) * std::min(static_cast<float>(Clock::Frame()) * kHaste, 1.0f);
    root->SetLocalPosition({0, m_lift, 0});
    PlaceNumbers();
}

// Keeps the numbers on the screen and away from other armies' bars, the clock and the parts below it.
void CombatArmyHUD::PlaceNumbers()
{
    constexpr float kClockWide = 190, kProgressWide = 460; // with the number beside the progress bar
    constexpr float kClockLow = 400, kBossWide = 640, kBossLow = 300, kTop = 530, kRise = 150;
    constexpr float kNameFoot = 40, kSwells = 1.2f; // above the army's own bar; scale while the text appears
    const UIRoot* screen = UIRoot::Above(GetObject());
    if (!screen) return;
    const BattleModeRow* mode = Battle::Current().mode;
    const bool isOnScreen = !Bar->target; // its bar
    const float scale = GetObject().LocalScale().y;
    const Vec2 place(glm::inverse(screen->GetObject().ToWorld()) * Vec4(Numbers->GetObject().Position(), 1));
    const float wide = isOnScreen ? kBossWide : mode && mode->hasBar ? kProgressWide : kClockWide;
    const float low = isOnScreen ? kBossLow : kClockLow;
    const float highest = std::abs(place.x) < wide ? low : kTop;
    const float over = std::max((place.y - highest) / scale + m_lift + kRise, 0.0f);
    const float ease = std::min(static_cast<float>(Clock::Frame()) * kHaste, 1.0f);
    const Vec2 name = CritNumber->Size() * scale * kSwells;
    for (const auto& [printer, own] : m_printers) {
        Vec3 where = own + Vec3(0, m_lift - over, 0);
        if (printer.Get() == CritNumber.Get()) {
            if (!isOnScreen) where.y = std::max(where.y, m_lift + kNameFoot);
            const float free = name.x > 0 ? LiftOf(place + Vec2(where) * scale, name) / scale : 0;
            m_nameLift = std::max(std::lerp(m_nameLift, free, ease), free);              // up at once, down with care
            where.y = std::min(where.y + m_nameLift, (kTop - name.y - place.y) / scale); // read before all
        }
        printer->GetObject().SetLocalPosition(where);
    }
}

// How far a text has to be raised to avoid all bars and the parts above them.
float CombatArmyHUD::LiftOf(const Vec2& place, const Vec2& size) const
{
    float lift = 0;
    for (bool isInTheWay = true; std::exchange(isInTheWay, false);)
        for (const Ref<CombatArmyHUD>& other : s_all) {
            if (!other || other.Get() == this || !other->Bar->target || !other->Bar->IsVisible()) continue;
            const Vec2 bar(other->Bar->GetObject().LocalPosition());
            const bool hasIcons = std::ranges::any_of(other->m_icons, [](const auto& icon) { return icon->IsActive(); });
            const float foot = bar.y + other->m_lift - other->HP->Height() / 2,
                        top = foot + other->HP->Height() + (hasIcons ? kBuffIcon : 0) + kGap;
            const float low = place.y + lift - size.y / 2;
            if (std::abs(bar.x - place.x) >= (other->HP->Width() + size.x) / 2 + kRole || low >= top || low + size.y <= foot)
                continue;
            lift = top + size.y / 2 - place.y + 0.5f; // else rounding would lift it for ever
            isInTheWay = true;
        }
    return lift;
}

// ---- hit points

CombatArmyHUD::Segment CombatArmyHUD::SegmentOf(int current, int max, int layers)
{
    const std::int64_t left = std::max(current, 0), whole = std::max(max, 1);
    const std::int64_t number = std::min<std::int64_t>((left * layers + whole - 1) / whole, layers);
    if (number == 0) return {};
    const std::int64_t begin = (number - 1) * whole / layers, end = number * whole / layers;
    return {static_cast<int>(left - begin), static_cast<int>(std::max<std::int64_t>(end - begin, 1)), static_cast<int>(number)};
}

void CombatArmyHUD::ShowHitPoints()
{
    const auto [current, max, extend] = m_army->ShownHitPoints();
    if (m_divide == 1) {
        HP->SetHP(current, max, extend);
        return;
    }
    const Segment segment = SegmentOf(current, max, m_divide);
    HP->SetHP(segment.left, segment.size, extend);
    if (std::exchange(m_segment, segment.number) == segment.number) return;
    const float share = std::min(static_cast<float>(segment.number) * 100 / static_cast<float>(m_divide), 100.0f);
    percent->SetText(m_isFine ? fmt::format("{}%", share) : fmt::format("×{}", segment.number)); // the number of remaining bars
    static constexpr Color kLayers[]{theme::kBadDeep, Color::Hex(0xF08A24), Color::Hex(0xC93A6B)};
    HP->SetLayer(kLayers[segment.number % 3], segment.number > 1 ? kLayers[(segment.number - 1) % 3] : kClear);
}

void CombatArmyHUD::OnPresentation(bool begins)
{
    if (!begins)
        m_hpBarEnabled = true;
    else if (!CombatMgr::UseEnemyAnimationCamera()) // it would cover the hero in the close-up
        m_hpBarEnabled = false;
}

// ---- what happens to it

bool CombatArmyHUD::IsPartner(int id) const
{
    if (!m_army || m_army->ICO_Team == TEAM_FRIEND || !SharesBar(*m_army)) return false;
    const Army* army = CombatObjMgr::GetArmy(id);
    return army && army != m_army.Get() && army->PartnerType != 0;
}

void CombatArmyHUD::OnNews(const CombatNews& news)
{
    const bool isOwn = news.army == m_id;
    if (!isOwn && !IsPartner(news.army)) return;
    if (isOwn && !Battle::Current().catchingUp) ShowTexts(news);
    if (news.what == CombatNews::Buff) AddBuff(news.amount, !isOwn);
    if (news.what == CombatNews::BuffEnded)
        m_buffsChanged |= std::erase_if(m_buffs, [&](const auto& buff) { return buff.id == news.amount; }) > 0;
}

KHUDText& CombatArmyHUD::PrinterFor(ArmyTexts::Printer printer) const
{
    switch (printer) {
    case ArmyTexts::Printer::Default:
        return *DefaultDamageNumber;
    case ArmyTexts::Printer::Active:
        return *ActiveDamageNumber;
    case ArmyTexts::Printer::Critical:
        return *CritNumber;
    case ArmyTexts::Printer::Flank:
        return *FlankNumber;
    case ArmyTexts::Printer::Debuff:
        return *BuffIndicatorDOWN;
    default:
        return *BuffIndicatorUP;
    }
}

// Damage has a style for each side. An ability's shows its icon in place of the symbol.
void CombatArmyHUD::ShowTexts(const CombatNews& news)
{
    if (!m_army || !Numbers->IsVisible()) return; // texts for a hidden HUD are dropped
    // At the beginning of the fight, the texts of passive buffs would cover the field.
    constexpr float kBeginning = 1; // seconds
    if (news.what == CombatNews::Buff && CommandRunner::GetTime() < kBeginning &&
        AbilityData::GetAbilityData(news.ability).BehaviorType == ABT_Passive)
        return;
    ArmyTexts::Tell(*m_army, news, [&](const ArmyTexts::Line& line) {
        KHUDText& printer = PrinterFor(line.printer);
        const bool isActive = line.printer == ArmyTexts::Printer::Active;
        const std::string& style = m_army->ICO_Team == TEAM_FRIEND ? kOnPlayer : isActive ? kOnEnemyByAbility : kOnEnemy;
        const float stay = news.what == CombatNews::Ability ? kThreatStays : news.what == CombatNews::Buff ? 0 : *kStay;
        if (news.what != CombatNews::Damage || style.empty()) return printer.Enqueue(line.text, line.color, stay, line.icon);
        const std::string symbol = line.icon.empty() ? SymbolOf(news.damageType) : std::string();
        printer.Enqueue(Format(style, symbol, line.text, ColorText(line.color)), kWhite, kStay, line.icon);
    });
}

void CombatArmyHUD::AddDeployText(std::string text, const Color& color)
{
    if (Numbers->IsVisible()) DeployIndicator->Enqueue(std::move(text), color);
}

// ---- buffs

void CombatArmyHUD::AddBuff(int id, bool isPartners)
{
    const Buff* buff = BuffManager::GetBuff(id);
    if (!buff) return;
    const std::string& icon = AbilityDataBehaviorFXPack::GetBuffFxData(buff->row.BuffFxName).BuffIndicatorIcon;
    if (icon.empty()) return;
    m_buffs.push_back({.buffStat = buff->row.BuffStat,
                       .icon = icon,
                       .id = id,
                       .isDebuff = buff->row.IsDeBuff(),
                       .isPartners = isPartners,
                       .time = buff->duration,
                       .shownFrom = Clock::Game() + kBuffDelay});
    Later(kBuffDelay, &CombatArmyHUD::BuffsChanged);
}

void CombatArmyHUD::ShowBuffs()
{
    std::vector<const UICombatBuffInfo*> active;
    for (const UICombatBuffInfo& info : m_buffs) {
        const Buff* buff = BuffManager::GetBuff(info.id);
        const bool counts = buff && buff->target && buff->target->ICO_Stats.IsBuffActive(info.id, info.buffStat);
        if (counts && info.shownFrom <= Clock::Game()) active.push_back(&info);
    }
    std::size_t shown = 0;
    for (const bool isPartners : {false, true}) {
        std::vector<UICombatBuffHUD::Stack> stacks = UICombatBuffHUD::StacksOf(active);
        std::erase_if(stacks, [=](const auto& stack) { return stack.buff->isPartners != isPartners; });
        const std::size_t count = stacks.size();
        const float step = std::min(kBuffIcon + 3, kBuffRow / static_cast<float>(std::max<std::size_t>(count, 1)));
        for (std::size_t i = 0; i < count; ++i, ++shown) {
            if (m_icons.size() <= shown) {
                m_icons.emplace_back(Object::Make("buff", &HP->GetObject()).Add<UICombatBuffHUD>());
                m_icons.back()->SetSize(Vec2(kBuffIcon));
                m_icons.back()->SetDepth(HP->Depth() + 1);
            }
            UICombatBuffHUD& icon = *m_icons[shown];
            icon.GetObject().SetActive(true);
            icon.SetBuff(*stacks[i].buff, stacks[i].count);
            const float left = -static_cast<float>(count - 1) / 2;
            const float away = (HP->Height() + kBuffIcon) / 2 + 3 + (isPartners ? kBuffIcon + 2 : 0);
            const float height = Bar->target ? away : -away; // the clock is above a bar at the top of the screen
            icon.GetObject().SetLocalPosition({(left + static_cast<float>(i)) * step, height, 0});
        }
    }
    for (std::size_t i = shown; i < m_icons.size(); ++i) m_icons[i]->GetObject().SetActive(false);
}

} // namespace kelmor
