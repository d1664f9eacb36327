#include "battle/flow/UsedAssets.h"

#include "assets/characters/CharacterDef.h"
#include "collection/abilities/AbilityData.h"
#include "collection/heroes/HeroTables.h"
#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"
#include "config/Version.h"
#include "engine/Find.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kAllAbilities{"PreAllocateAbilityFX", false}, kSounds{"PreloadAbilitySound", true};
constexpr int kDefault = 0, kActive = 1, kAbilities = 5; // of a hero's own

int TargetsOf(const AbilityDataPayload& payload)
{
    switch (payload.TargetShape) {
    case ATS_Single:
        return 1;
    case ATS_Team:
        return 5;
    case ATS_Random:
    case ATS_Nearest:
        return payload.MaxTargets;
    default:
        return 3;
    }
}
} // namespace

void UsedAssets::GatherUsedAssets(const Battle& battle)
{
    *this = {};
    for (const auto* heroes : {&battle.playerHeroes, &battle.enemyHeroes})
        for (const BattleHero& hero : *heroes)
            if (hero.memHero.Has()) AddBattleUsedCommander(*hero.memHero, hero.troopOverrideData);
}

void UsedAssets::AddModel(std::string_view model)
{
    if (model.empty() || CharacterDef::IsPrefabCached(model)) return;
    const auto bundle = KUtility::GetCharacterAssetBundleName(model);
    if (bundle && !Contains(bundles, *bundle)) bundles.push_back(*bundle);
}

void UsedAssets::AddBattleUsedCommander(const MemHero& hero, std::string_view troop)
{
    const HeroDef* def = HeroTables::GetDef(hero.id);
    if (!def) return;
    const std::string basic = HeroTables::GetAbility(*def, kDefault, hero.skinSlot);
    const bool isRanged = !basic.empty() && AbilityData::GetAbilityData(basic).BehaviorType == ABT_Ranged;
    const TroopOverrideData none, &chosen = troop.empty() ? none : GetTroopOverrideData(troop);
    const bool isFallback = CharacterDef::UseGiaFallback();
    const std::string& soldier = chosen.GetCombatModel(isRanged, isFallback);
    const std::string& attack = isRanged ? chosen.SoldierRangedAbility : chosen.SoldierMeleeAbility;
    AddModel(soldier.empty() && !isFallback ? def->SoldierPrefab : soldier);
    AddModel(HeroTables::GetModel(*def, hero.star, hero.skinSlot));
    AddUsedFX(hero, *def, attack.empty() ? def->soldierAbility : attack);
}

void UsedAssets::AddUsedFX(const MemHero& info, const HeroDef& hero, const std::string& soldierAbility)
{
    const auto ability = [&](int slot) -> const AbilityData* {
        const std::string name = HeroTables::GetAbility(hero, slot, info.skinSlot);
        return name.empty() ? nullptr : &AbilityData::GetAbilityData(name);
    };
    if (const AbilityData* usual = ability(kDefault)) AddUsedFX(*usual, 1, true);
    for (int slot = kActive; kAllAbilities && slot < kAbilities; ++slot) {
        const bool isOpen = slot == kActive || slot <= HeroTables::GetUnlockAbilityCount(info.colorRank);
        if (const AbilityData* other = isOpen ? ability(slot) : nullptr) AddUsedFX(*other, 1, true);
    }
    if (const AbilityData* active = ability(kActive); active && kSounds) AddUsedSound(*active);
    if (!soldierAbility.empty())
        AddUsedFX(AbilityData::GetAbilityData(soldierAbility), HeroTables::GetTroopCapacity(info.colorRank, hero.type), false);
}

void UsedAssets::AddUsedFX(const AbilityData& ability, int count, bool isCommander)
{
    if (isCommander)
        for (const std::string* effect : {&ability.FXPack->CoreCastFX, &ability.FXPack->HandCastFX}) AddUsedFX(*effect, count);
    for (const AbilityDataPayload* payload : ability.Payloads) AddUsedFX(*payload, count, isCommander);
}

// A soldier's attack only lets something fly.
void UsedAssets::AddUsedFX(const AbilityDataPayload& payload, int count, bool isCommander)
{
    if (Contains(m_within, &payload)) return; // it would release itself
    m_within.push_back(&payload);
    const int each = count * TargetsOf(payload);
    for (const AbilityDataBehavior* behavior : payload.Behaviors) {
        const AbilityDataPayload* released = behavior->IsBuffType() ? behavior->ProcPayload() : nullptr;
        if (released) AddUsedFX(*released, each, isCommander);
        if (isCommander && !behavior->BuffFxName.empty())
            AddUsedFX(AbilityDataBehaviorFXPack::GetBuffFxData(behavior->BuffFxName).BuffFxName, each);
    }
    m_within.pop_back();
    const AbilityDataPayloadFXPack& look = *payload.FXPack;
    AddUsedFX(look.Projectile, count);
    if (!isCommander) return;
    AddUsedFX(look.ExecuteFX, count);
    for (const std::string* effect : {&look.ProjectileHitFX, &look.TargetFX, &look.SoldierHitFX}) AddUsedFX(*effect, each);
}

void UsedAssets::AddUsedFX(std::string_view effect, int count)
{
    if (!effect.empty()) effects[std::string(effect)] += count;
}

void UsedAssets::AddUsedSound(const AbilityData& ability)
{
    sounds.insert({ability.FXPack->CastSound, ability.FXPack->ExecuteSound});
    for (const AbilityDataPayload* payload : ability.Payloads)
        sounds.insert({payload->FXPack->ProjLaunchSound, payload->FXPack->ProjHitSound});
    sounds.erase("");
}

} // namespace kelmor
