#include "collection/abilities/AbilityLocalizationParser.h"

#include "collection/abilities/AbilityData.h"
#include "config/Session.h"
#include "config/TextMap.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "ui/UIUtility.h"

#include <functional>
#include <span>

namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char* k_invalidArg = "InvalidArgument";

// The level and stats for which the values in a text are calculated.
struct Case
{
    int level;
    const IAbilityStats* stats;
    float troopFactor;
    int times = 1;
    std::size_t index = 0;

    const IAbilityStats& Stats() const
    {
        return stats ? *stats : throw std::invalid_argument("this depends on an army's stats, and there are none");
    }
};

// ---- words and colours

template <class E>
struct Word
{
    E value;
    const char* key;
};
constexpr Word<AbilityDeployTargetLoc> kLocations[]{{ADTL_Forward, "ABILITIES/DEPLOY_LOC_FORWARD"},
                                                    {ADTL_Right, "ABILITIES/DEPLOY_LOC_RIGHT"},
                                                    {ADTL_Back, "ABILITIES/DEPLOY_LOC_BACK"},
                                                    {ADTL_Left, "ABILITIES/DEPLOY_LOC_LEFT"}};
constexpr Word<AbilityDamageType> kDamageTypes[]{{ADT_Physical, "ABILITIES/DAMAGE_TYPE_PHYSICAL"},
                                                 {ADT_PhysPenetrate, "ABILITIES/DAMAGE_TYPE_PHYSICAL_PEN"},
                                                 {ADT_PhysDefense, "ABILITIES/DAMAGE_TYPE_PHYSICAL_DEFENSE"},
                                                 {ADT_Magical, "ABILITIES/DAMAGE_TYPE_MAGICAL"},
                                                 {ADT_MagPenetrate, "ABILITIES/DAMAGE_TYPE_MAGICAL_PEN"},
                                                 {ADT_MagDefense, "ABILITIES/DAMAGE_TYPE_MAGICAL_DEFENSE"},
                                                 {ADT_True, "ABILITIES/DAMAGE_TYPE_TRUE"},
                                                 {ADT_Heal, "ABILITIES/DAMAGE_TYPE_HEAL"}};
constexpr Word<AbilityBuffStat> kBuffStats[]{{ABU_PhysPwr, "ABILITIES/BUFF_STAT_PHYSICAL_POWER"},
                                             {ABU_PhysPen, "ABILITIES/BUFF_STAT_PHYSICAL_PEN"},
                                             {ABU_PhysDef, "ABILITIES/BUFF_STAT_PHYSICAL_DEFENSE"},
                                             {ABU_MagPwr, "ABILITIES/BUFF_STAT_MAGICAL_POWER"},
                                             {ABU_MagPen, "ABILITIES/BUFF_STAT_MAGICAL_PEN"},
                                             {ABU_MagDef, "ABILITIES/BUFF_STAT_MAGICAL_DEFENSE"},
                                             {ABU_MaxHp, "ABILITIES/BUFF_STAT_MAX_HP"},
                                             {ABU_Speed, "ABILITIES/BUFF_STAT_SPEED"},
                                             {ABU_EnergyGenRate, "ABILITIES/BUFF_STAT_ENERGY_TICK_TIME"},
                                             {ABU_CriticalChance, "ABILITIES/BUFF_STAT_CRIT_CHANCE"},
                                             {ABU_CriticalBonus, "ABILITIES/BUFF_STAT_CRIT_BONUS"},
                                             {ABU_BasicAttackDamage, "ABILITIES/BUFF_STAT_BASIC_ATTACK_DAMAGE"},
                                             {ABU_BasicAttackCycleTime, "ABILITIES/BUFF_STAT_BASIC_ATTACK_CYCLE_TIME"},
                                             {ABU_Stun, "ABILITIES/BUFF_STAT_STUN"},
                                             {ABU_FirstHitStun, "ABILITIES/BUFF_STAT_STUN"},
                                             {ABU_Turtle, "ABILITIES/BUFF_STAT_TURTLE"},
                                             {ABU_DamageShield, "ABILITIES/BUFF_STAT_DAMAGE_SHIELD"},
                                             {ABU_LifeSteal, "ABILITIES/BUFF_STAT_LIFESTEAL"},
                                             {ABU_ReflectionShieldMelee, "ABILITIES/BUFF_STAT_REFLECTION_MELEE"},
                                             {ABU_ReflectionShieldRanged, "ABILITIES/BUFF_STAT_REFLECTION_RANGED"},
                                             {ABU_ReflectionShieldAll, "ABILITIES/BUFF_STAT_REFLECTION_ALL"},
                                             {ABU_CooldownReduction, "ABILITIES/BUFF_STAT_COOLDOWN_REDUCTION"},
                                             {ABU_ImmuneToStun, "ABILITIES/BUFF_IMMUNE_STAT_STUN"},
                                             {ABU_Resilience, "ABILITIES/BUFF_STAT_RESILIENCE"},
                                             {ABU_BasicDamageScale, "ABILITIES/BUFF_STAT_BASICDAMAGESCALE"},
                                             {ABU_AbilityDamageScale, "ABILITIES/BUFF_STAT_ABILITYDAMAGESCALE"},
                                             {ABU_ShieldDamagePenetrate, "ABILITIES/BUFF_STAT_DAMAGE_SHIELD_PENETRATION"},
                                             {ABU_DamageShieldUnpenetrate, "ABILITIES/BUFF_STAT_DAMAGE_SHIELD_UNPENETRATION"},
                                             {ABU_Silence, "ABILITIES/BUFF_STAT_SILENCE"},
                                             {ABU_ImmuneToSilence, "ABILITIES/BUFF_IMMUNE_STAT_SILENCE"}};
constexpr Word<AbilityBaseStat> kBaseStats[]{{ABS_PhysPwr, "ABILITIES/BASE_STAT_PHYSICAL_POWER"},
                                             {ABS_PhysPen, "ABILITIES/BASE_STAT_PHYSICAL_PEN"},
                                             {ABS_PhysDef, "ABILITIES/BASE_STAT_PHYSICAL_DEFENSE"},
                                             {ABS_MagPwr, "ABILITIES/BASE_STAT_MAGICAL_POWER"},
                                             {ABS_MagPen, "ABILITIES/BASE_STAT_MAGICAL_PEN"},
                                             {ABS_MagDef, "ABILITIES/BASE_STAT_MAGICAL_DEFENSE"},
                                             {ABS_AttackDamage, "ABILITIES/BASE_STAT_BASIC_ATTACK_DAMAGE"},
                                             {ABS_CritChance, "ABILITIES/BASE_STAT_CRIT_CHANCE"},
                                             {ABS_CritBonus, "ABILITIES/BASE_STAT_CRIT_BONUS"},
                                             {ABS_Hp, "ABILITIES/BASE_STAT_HP"},
                                             {ABS_MaxHp, "ABILITIES/BASE_STAT_MAXHP"},
                                             {ABS_LifeSteal, "ABILITIES/BASE_STAT_LIFESTEAL"},
                                             {ABS_EnergyGenRate, "ABILITIES/BASE_STAT_ENERGYRATE"},
                                             {ABS_Resilience, "ABILITIES/BASE_STAT_RESILIENCE"}};

template <class E, std::size_t N>
std::string Say(const Word<E> (&words)[N], E value)
{
    const auto* word = FindIn(words, value, &Word<E>::value);
    return word ? UIUtility::GetLocal(word->key) : k_invalidArg;
}

constexpr const char *kGrey = "[CCCCCC]", *kWhiteText = "[FFFFFF]", *kSteel = "[FFFF80]", *kMagic = "[4DCCFF]";

const char* GetDamageColor(AbilityDamageType type)
{
    switch (type) {
    case ADT_Physical:
    case ADT_PhysPenetrate:
    case ADT_PhysDefense:
        return kSteel;
    case ADT_Magical:
    case ADT_MagPenetrate:
    case ADT_MagDefense:
        return kMagic;
    case ADT_True:
        return "[9B30FF]";
    case ADT_Heal:
        return "[00FF00]";
    default:
        return kWhiteText;
    }
}
const char* GetStatColor(AbilityBaseStat stat)
{
    if (stat >= ABS_PhysPwr && stat <= ABS_PhysDef) return kSteel;
    if (stat >= ABS_MagPwr && stat <= ABS_MagDef) return kMagic;
    if (stat == ABS_LifeSteal) return "[00FF00]";
    return stat == ABS_EnergyGenRate ? "[99FFFF]" : kWhiteText;
}

std::string Bold(const char* color, double value, bool isAbility)
{
    return std::string(color).append("[b]").append(UIUtility::StatsFormat(value, isAbility)).append("[/b]").append(kGrey);
}
std::string White(double value) { return Bold(kWhiteText, value, false); }
std::string DamageNumber(const AbilityDataBehavior& row, double value)
{
    return Bold(GetDamageColor(row.DamageType), value, true);
}

// ---- the fields

template <class Row>
struct Field
{
    std::string_view name;
    std::string (*write)(const Row& row, const Case& of);
};

constexpr Field<AbilityData> kAbilityFields[]{
    {"Energy Cost", [](const AbilityData& row, const Case&) { return std::to_string(row.EnergyCost); }},
    {"Health Cost (%)", [](const AbilityData& row, const Case&) { return UIUtility::StatsFormat(row.HealthCostPercent); }},
    {"Cooldown", [](const AbilityData& row, const Case&) { return UIUtility::StatsFormat(row.Cooldown); }}};

constexpr Field<AbilityDataPayload> kPayloadFields[]{
    {"Target Radius",
     [](const AbilityDataPayload& row, const Case& of) { return UIUtility::StatsFormat(row.GetTargetRadius(of.level)); }},
    {"Max Targets", [](const AbilityDataPayload& row, const Case&) { return std::to_string(row.MaxTargets); }},
    {"Deploy Target Loc 1",
     [](const AbilityDataPayload& row, const Case&) {
         if (!row.DeployTargetLocations.empty()) return Say(kLocations, row.DeployTargetLocations.front());
         LogError("Attempt to parse empty deploy location");
         return std::string(k_invalidArg);
     }},
    {"Payload Persist Time",
     [](const AbilityDataPayload& row, const Case& of) { return White(row.GetPersistTime(of.level, of.stats)); }},
    {"Tick Time", // ticks a minute
     [](const AbilityDataPayload& row, const Case& of) {
         return UIUtility::StatsFormat(60 / row.GetTickTime(of.level, of.stats));
     }},
    {"Tick Time Raw", [](const AbilityDataPayload& row, const Case& of) {
         return UIUtility::StatsFormat(row.GetTickTime(of.level, of.stats));
     }}};

// A cycle shorter by a fifth is a quarter more attacks.
double AttackSpeed(double percent) { return std::nearbyint(percent / (percent + 100) * 1000) / 10; }

constexpr Field<AbilityDataBehavior> kBehaviorFields[]{
    {"Damage Type", [](const AbilityDataBehavior& row, const Case&) { return Say(kDamageTypes, row.DamageType); }},
    {"Basic Attack DPS",
     [](const AbilityDataBehavior& row, const Case& of) {
         const float damage = of.Stats().GetStatValue(ABS_AttackDamage), cycle = of.Stats().BasicAttackCycleTime();
         return DamageNumber(row, damage > 0 && cycle > 0 ? Truncate(damage / cycle) : 0);
     }},
    {"Add Value",
     [](const AbilityDataBehavior& row, const Case& of) {
         const bool isDamage = row.IsDamageType() && row.DamageType != proto::ADT_Heal;
         return DamageNumber(row,
                             row.GetAddValue(of.level, of.stats, isDamage ? 1 : of.troopFactor) * static_cast<float>(of.times));
     }},
    {"Buff Duration",
     [](const AbilityDataBehavior& row, const Case& of) { return White(row.GetBuffDuration(of.level, of.stats)); }},
    {"Buff Percent Add Value",
     [](const AbilityDataBehavior& row, const Case& of) {
         const double percent = row.GetBuffPercentAddValue(of.level, of.stats);
         return White(row.BuffStat == ABU_BasicAttackCycleTime ? AttackSpeed(percent) : percent);
     }},
    {"Buff Stat", [](const AbilityDataBehavior& row, const Case&) { return Say(kBuffStats, row.BuffStat); }},
    {"Buff Trigger Param",
     [](const AbilityDataBehavior& row, const Case& of) { return White(row.GetBuffTriggerParamFloat(of.level, of.stats)); }},
    {"Proc Trigger Param",
     [](const AbilityDataBehavior& row, const Case& of) { return White(row.GetProcTriggerParam(of.level, of.stats)); }}};

constexpr Field<AbilityDataStatMod> kStatModFields[]{
    {"Input Stat", [](const AbilityDataStatMod& mod,
                      const Case&) { return GetStatColor(mod.BaseStat) + Say(kBaseStats, mod.BaseStat) + kGrey; }},
    {"Output Type",
     [](const AbilityDataStatMod& mod, const Case&) {
         if (mod.OutputType == ASM_BaseDamage) return UIUtility::GetLocal("ABILITIES/STAT_MOD_TYPE_BASE_DAMAGE");
         if (mod.OutputType != ASM_BuffStat) return std::string(k_invalidArg);
         return Say(kBuffStats, AbilityDataBehavior::GetAbilityDataBehavior(mod.BaseObjectName).BuffStat);
     }},
    {"Output Value", [](const AbilityDataStatMod& mod, const Case& of) {
         const float value = mod.BaseStat == ABS_Invalid ? 0 : of.Stats().GetStatValue(mod.BaseStat) * mod.Multiplier;
         return UIUtility::StatsFormat(value, true);
     }}};

// ---- templates

using Value = std::function<std::string(const Case&)>;
using Modifier = std::function<void(Case&)>;

std::string Invalid(const Case&) { return k_invalidArg; }

template <class Row, std::size_t N>
const Field<Row>* FindField(const Field<Row> (&fields)[N], std::string_view name, std::string_view kind)
{
    const auto field = std::ranges::find(fields, name, &Field<Row>::name);
    if (field != std::end(fields)) return field;
    LogError("Error: Ability {} variable {} not found.", kind, name);
    return nullptr;
}
template <class Row, std::size_t N>
Value Of(const Row& row, const Field<Row> (&fields)[N], std::string_view name, std::string_view kind)
{
    const Field<Row>* field = FindField(fields, name, kind);
    if (!field) return Invalid;
    return [&row, write = field->write](const Case& of) { return write(row, of); };
}

Value CompileValue(const std::vector<std::string>& parts, std::string_view argument)
{
    const std::string &kind = parts[0], &name = parts[1], &field = parts[2];
    if (kind == "Ability") return Of(AbilityData::GetAbilityData(name), kAbilityFields, field, "Data");
    if (kind == "Payload") return Of(AbilityDataPayload::GetAbilityDataPayload(name), kPayloadFields, field, kind);
    if (kind == "Behavior") return Of(AbilityDataBehavior::GetAbilityDataBehavior(name), kBehaviorFields, field, kind);
    if (kind != "StatMod") {
        LogError("Invalid Argument {}", argument);
        return Invalid;
    }
    const Field<AbilityDataStatMod>* found = FindField(kStatModFields, field, kind);
    if (!found) return Invalid;
    return [mods = AbilityDataStatMod::GetStatMods(name), write = found->write](const Case& of) {
        return of.index < mods.size() ? write(*mods[of.index], of) : k_invalidArg;
    };
}

// Reads a modifier's argument. Without one, the modifier has no effect. If it isn't a number, `none` is used.
std::optional<int> CompileNumber(const std::vector<std::string>& parts, std::string_view argument, const char* missing,
                                 const char* malformed, int none)
{
    if (parts.size() < 5) {
        LogError("\"{}\" modifier missing {}", parts[3], missing);
        LogError("Bad arg: {}", argument);
        return {};
    }
    const auto number = Parse<int>(parts[4]);
    if (!number) {
        LogError("Unable to parse {} value.", malformed);
        LogError("Bad arg: {}", argument);
    }
    return number.value_or(none);
}

Modifier CompileModifier(const std::vector<std::string>& parts, std::string_view argument)
{
    if (parts.size() < 4) return {};
    if (parts[3] == "Next Level") return [](Case& of) { ++of.level; };
    if (parts[3] == "Index") {
        const auto index = CompileNumber(parts, argument, "index.  Format: !Index!<index number>", "index", 0);
        if (index) return [index](Case& of) { of.index = static_cast<std::size_t>(*index); };
    } else if (parts[3] == "Multiply") {
        const auto times = CompileNumber(parts, argument, "value.  Format: !Multiply!<value>", "multiplier", 1);
        if (times) return [times](Case& of) { of.times = *times; };
    }
    return {};
}

struct Template
{
    struct Argument
    {
        std::string before; // the text in front of it
        Modifier modify;
        Value write;
    };
    std::string source;
    std::vector<Argument> arguments;
    std::string end;

    explicit Template(const std::string& text) : source(text)
    {
        std::size_t start = 0;
        for (std::size_t open; (open = text.find_first_of("{}", start)) != text.npos;) {
            const std::size_t close = text.find_first_of("{}", open + 1);
            if (text[open] != '{' || close == text.npos || text[close] != '}')
                throw std::invalid_argument("braces without their partner in \"" + text + "\"");
            end.append(text, start, open - start);
            Add(text.substr(open + 1, close - open - 1));
            start = close + 1;
        }
        end.append(text, start);
    }

    std::string Fill(Case of) const
    {
        std::string filled;
        for (const Argument& argument : arguments) {
            if (argument.modify) argument.modify(of);
            filled.append(argument.before).append(argument.write(of));
        }
        return filled.append(end);
    }

private:
    void Add(const std::string& argument)
    {
        if (argument.empty()) return LogError("AbilityParser: Parse error, empty argument ignored.");
        const std::vector<std::string> parts = Split(argument, '!');
        Argument added{std::move(end), {}, Invalid};
        end.clear();
        if (parts.size() < 3) {
            LogError("Parse error in ability description argument {}", argument);
        } else {
            added.modify = CompileModifier(parts, argument);
            added.write = CompileValue(parts, argument);
        }
        arguments.push_back(std::move(added));
    }
};
Session<TextMap<Template>> s_templates;

const Template& Compiled(std::string_view key, const std::string& text)
{
    const auto known = s_templates->find(key);
    if (known == s_templates->end()) return s_templates->emplace(key, Template(text)).first->second;
    if (known->second.source != text) known->second = Template(text); // another language
    return known->second;
}
} // namespace

std::string AbilityLocalizationParser::LocalizeAbilityData(std::string_view key, int level, const IAbilityStats* stats,
                                                           float troopFactor)
{
    if (key.empty()) return {};
    const std::string* text = Localisation::Find(key);
    if (!text || text->empty()) return UIUtility::GetLocal(std::string(key));
    try {
        return Compiled(key, *text).Fill({level, stats, troopFactor});
    } catch (const std::exception& failure) {
        LogError("LocalizeAbilityData exception: {}", failure.what());
        return {};
    }
}

} // namespace kelmor
