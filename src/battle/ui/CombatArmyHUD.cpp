#include "battle/ui/CombatArmyHUD.h"

#include "battle/Battle.h"
#include "battle/abilities/BuffManager.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Template.h"
#include "engine/ui/UIPictures.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
namespace
{
const Setting<float> kStay{"DamageTextDuration", 0};
constexpr float kIcon = 26; // of a buff
constexpr int kMostIcons = 5;
} // namespace

// ---- floating texts

void KHUDText::Enqueue(std::string text, const Color& color, float stayDuration, std::string icon)
{
    m_queuedEntries.push_back({std::move(text), color, stayDuration, std::move(icon)});
}

void KHUDText::Update()
{
    HUDText::Update();
    constexpr float kQueueTime = 0.2f;
    m_timeSinceLastPrint += static_cast<float>(Clock::Frame());
    if (m_queuedEntries.empty() || m_timeSinceLastPrint < kQueueTime) return;
    TextEntry next = std::move(m_queuedEntries.front());
    m_queuedEntries.pop_front();
    Add(std::move(next.text), next.color, next.stayDuration, next.icon);
    m_timeSinceLastPrint = 0;
}

// ---- what stands over an army

void CombatArmyHUD::Describe(Type<Self>& type)
{
    type.Parts<&Self::HP, &Self::DefaultDamageNumber, &Self::CritNumber, &Self::ActiveDamageNumber, &Self::BuffText>();
}

void CombatArmyHUD::Create(Army& army)
{
    Object* root = UIHudRoot::Current();
    const bool isOurs = army.ICO_Team == proto::TEAM_FRIEND;
    const TemplatePtr source = root ? FindTemplate(isOurs        ? "Game/hud_hero_player"
                                                   : army.IsBoss ? "Game/hud_hero_boss"
                                                                 : "Game/hud_hero_opponent")
                                    : nullptr;
    if (!source) return;
    Object& object = source->CopyInactive(root);
    auto& hud = *object.Get<CombatArmyHUD>();
    hud.m_army = army;
    hud.m_id = army.ICO_Id;
    auto& follow = object.GetOrAdd<UIFollow>();
    follow.offset = {0, army.IsBoss ? 7.0f : 4.1f, 0};
    follow.Follow(army.GetObject());
    hud.On(CombatObjMgr::onNews(), &CombatArmyHUD::OnNews);
    object.SetActive(true);
}

void CombatArmyHUD::LateUpdate()
{
    if (!m_army) return;
    const auto [current, max, extend] = m_army->ShownHitPoints();
    HP->SetHP(current, max, extend);
    // Before the fight nobody has lost anything, and places matter more.
    const bool isShown = m_army->IsAlive() && !CombatMgr::Instance().IsInDeploy();
    if (HP->GetObject().IsActiveSelf() == isShown) return;
    HP->GetObject().SetActive(isShown);
    if (!isShown) m_buffs.clear();
    ShowBuffs();
}

void CombatArmyHUD::OnNews(const CombatNews& news)
{
    if (news.army != m_id || Battle::Current().catchingUp) return;
    const auto* follow = GetObject().Get<UIFollow>();
    if (m_army && follow && follow->IsVisible()) // a text that nobody can see isn't shown later
        ArmyTexts::Tell(*m_army, news, [this](const ArmyTexts::Line& line) {
            PrinterFor(line.printer).Enqueue(line.text, line.color, kStay, line.icon);
        });
    if (news.what == CombatNews::Buff) {
        if (const Buff* buff = BuffManager::GetBuff(news.amount)) {
            m_buffs.emplace_back(news.amount, static_cast<int>(buff->row.BuffStat));
            ShowBuffs();
        }
    } else if (news.what == CombatNews::BuffEnded) {
        if (std::erase_if(m_buffs, [&](const auto& buff) { return buff.first == news.amount; })) ShowBuffs();
    }
}

KHUDText& CombatArmyHUD::PrinterFor(ArmyTexts::Printer printer) const
{
    switch (printer) {
    case ArmyTexts::Printer::Default:
        return *DefaultDamageNumber;
    case ArmyTexts::Printer::Active:
        return *ActiveDamageNumber;
    case ArmyTexts::Printer::Critical:
    case ArmyTexts::Printer::Flank:
        return *CritNumber;
    default:
        return *BuffText;
    }
}

// One icon for all that change the same.
void CombatArmyHUD::ShowBuffs()
{
    std::vector<const Buff*> seen;
    for (const auto& [id, stat] : m_buffs) {
        const Buff* buff = BuffManager::GetBuff(id);
        const auto isSame = [stat](const Buff* other) { return static_cast<int>(other->row.BuffStat) == stat; };
        if (buff && std::ranges::none_of(seen, isSame)) seen.push_back(buff);
    }
    // What helps him first, then what ends soonest.
    std::ranges::stable_sort(seen, {}, [](const Buff* buff) { return std::pair(buff->row.IsDeBuff(), buff->duration); });
    std::size_t shown = 0;
    for (const Buff* buff : seen) {
        const std::string& picture = AbilityDataBehaviorFXPack::GetBuffFxData(buff->row.BuffFxName).BuffIndicatorIcon;
        if (picture.empty() || shown == kMostIcons) continue;
        if (m_icons.size() <= shown) {
            m_icons.emplace_back(Object::Make("buff", &GetObject()).Add<UISprite>());
            m_icons.back()->SetSize(Vec2(kIcon));
        }
        m_icons[shown]->SetName(picture);
        ++shown;
    }
    for (std::size_t i = 0; i < m_icons.size(); ++i) {
        Object& icon = m_icons[i]->GetObject();
        icon.SetActive(i < shown);
        icon.SetLocalPosition({(static_cast<float>(i) - static_cast<float>(shown - 1) / 2) * (kIcon + 2), 24, 0});
    }
}

} // namespace kelmor
